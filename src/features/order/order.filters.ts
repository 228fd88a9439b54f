import { area, customerLevel, customerName } from '@/features/customer/customer.filters'
import { orderPopupDefaultSettingList } from '@/features/filters/defaultPeriod'
import type { DrawerFilter, TopFilter } from '@/features/filters/filters'
import { regions } from '@/features/organiser/offers'
import { department, salesman } from '@/features/organiser/organiser.filters'
import { deliveryStyle } from './order.api'

const deliveryStyles = async () => (await deliveryStyle({})).data.delivery_style.map(({ text, id }) => ({ label: text, value: id }))

export const orderFilterList: TopFilter[] = [
  {
    title: '付款状态',
    field: 'finance_status',
    options: [
      { label: '全部', value: 0 },
      { label: '未收款', value: 1 },
      { label: '部分收款', value: 2 },
      { label: '已收款', value: 3 },
    ],
  },
  {
    title: '时间',
    range: ['start', 'end'],
    kinds: {
      field: 'time_type',
      options: [
        { label: '下单时间', value: 1 },
        { label: '记账日期', value: 2, days: true },
      ],
    },
    starts: orderPopupDefaultSettingList,
    withTime: true,
    maxDays: 366,
  },
  {
    title: '状态',
    field: 'status',
    options: [
      { label: '全部', value: 0 },
      { label: '已作废', value: -20 },
      { label: '已取消', value: -10 },
      { label: '待审核', value: 10 },
      { label: '待财务审核', value: 20 },
      { label: '待出库', value: 30 },
      { label: '待发货', value: 35 },
      { label: '已发货', value: 40 },
      { label: '已完成', value: 50 },
    ],
  },
]

export const orderPopupFilterList: DrawerFilter[] = [
  department,
  { ...area, also: 'area_id' },
  { name: '收货地址', field: 'area_code', also: 'pca', tree: regions },
  customerName,
  customerLevel,
  salesman,
  { ...salesman, name: '下单人', field: 'create_manage_id' },
  {
    name: '订单类型',
    field: 'order_type',
    options: [
      { label: '正常订单', value: 1 },
      { label: '组合套餐', value: 2 },
      { label: '秒杀活动', value: 3 },
      { label: '预售活动', value: 4 },
      { label: '社区团购', value: 5 },
      { label: '积分订单', value: 6 },
    ],
  },
  {
    name: '有无退货单',
    field: 'return_order_status',
    options: [
      { label: '全部', value: 0 },
      { label: '有', value: 1 },
      { label: '无', value: 2 },
    ],
  },
  {
    name: '下单方式',
    field: 'type',
    multiple: true,
    options: [
      { label: '代下单', value: 1 },
      { label: '小程序', value: 2 },
      { label: '手机端', value: 3 },
    ],
  },
  {
    name: '配送类型',
    field: 'ship_mode',
    options: [
      { label: '全部', value: 0 },
      { label: '配送模式', value: 1 },
      { label: '自提模式', value: 2 },
    ],
  },
  { name: '配送方式', field: 'ship_style', of: 'ship_mode', when: 1, options: deliveryStyles, multiple: true },
  {
    name: '配送方式',
    field: 'ship_style',
    of: 'ship_mode',
    when: 2,
    multiple: true,
    options: [
      { label: '自提方式', value: '1' },
      { label: '送货上门', value: '4' },
    ],
  },
  { name: '订单商品', field: 'order_item', input: 'text', placeholder: '商品名称/编码' },
]

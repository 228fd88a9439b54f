import { choices, timeOrDay } from '@/common/choices'
import { area, customerLevel, customerName } from '@/features/customer/customer.filters'
import { regions } from '@/features/place/options'
import { department, salesman } from '@/features/staff/staff.filters'
import type { DefaultPeriod } from '@/ui/filters/defaultPeriod'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'
import { deliveryStyle } from './order.api'

const deliveryStyles = async () => (await deliveryStyle({})).data.delivery_style.map(({ text, id }) => ({ label: text, value: id }))

export const orderPopupDefaultSettingList: DefaultPeriod = {
  field: 'order_default_search_time',
  describe: '点击确定立即生效，之后进入订单列表，日期按照默认设置项筛选',
}

export const orderFilterList: TopFilter[] = [
  {
    title: '付款状态',
    field: 'finance_status',
    options: choices({ 全部: 0, 未收款: 1, 部分收款: 2, 已收款: 3 }),
  },
  {
    title: '时间',
    range: ['start', 'end'],
    kinds: timeOrDay('下单时间', '记账日期'),
    starts: orderPopupDefaultSettingList,
    withTime: true,
    maxDays: 366,
  },
  {
    title: '状态',
    field: 'status',
    options: choices({ 全部: 0, 已作废: -20, 已取消: -10, 待审核: 10, 待财务审核: 20, 待出库: 30, 待发货: 35, 已发货: 40, 已完成: 50 }),
  },
]

export const orderPopupFilterList: DrawerFilter[] = [
  department,
  { ...area, alsoField: 'area_id' },
  { name: '收货地址', field: 'area_code', alsoField: 'pca', tree: regions },
  customerName,
  customerLevel,
  salesman,
  { ...salesman, name: '下单人', field: 'create_manage_id' },
  {
    name: '订单类型',
    field: 'order_type',
    options: choices({ 正常订单: 1, 组合套餐: 2, 秒杀活动: 3, 预售活动: 4, 社区团购: 5, 积分订单: 6 }),
  },
  { name: '有无退货单', field: 'return_order_status', options: choices({ 全部: 0, 有: 1, 无: 2 }) },
  {
    name: '下单方式',
    field: 'type',
    multiple: true,
    options: choices({ 代下单: 1, 小程序: 2, 手机端: 3 }),
  },
  { name: '配送类型', field: 'ship_mode', options: choices({ 全部: 0, 配送模式: 1, 自提模式: 2 }) },
  { name: '配送方式', field: 'ship_style', dependsOn: 'ship_mode', when: 1, options: deliveryStyles, multiple: true },
  {
    name: '配送方式',
    field: 'ship_style',
    dependsOn: 'ship_mode',
    when: 2,
    multiple: true,
    options: choices({ 自提方式: '1', 送货上门: '4' }),
  },
  { name: '订单商品', field: 'order_item', input: 'text', placeholder: '商品名称/编码' },
]

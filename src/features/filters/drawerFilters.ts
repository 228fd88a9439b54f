import { reactive } from 'vue'
import {
  brands,
  businessAreas,
  customerLevels,
  customerMarks,
  deliveryStyles,
  departments,
  goodsLabels,
  regions,
  splitTypes,
} from './offers'
import { sharedChoices, type DrawerFilter } from './useDrawer'

declare module '@/kit/pages' {
  interface PageEvents {
    selectOrderSplitValue: { label: string; value: number }
  }
}

const department: DrawerFilter = { name: '所属部门', field: 'department_id', tree: departments }
const area: DrawerFilter = { name: '业务区域', field: 'business_area_id', tree: businessAreas, inner: true }
const salesman: DrawerFilter = {
  name: '业务员',
  field: 'manage_id',
  picker: 'pages/commonPage/selectManage/index',
  answer: 'selectManageSuccess',
}

export const goodsPopupFilterList: DrawerFilter[] = [
  { name: '商品品牌', field: 'brand_id', options: brands },
  { name: '商品标签', field: 'labes', options: goodsLabels, multiple: true },
  {
    name: '关联供应商',
    field: 'is_supplier',
    options: [
      { label: '全部', value: 0 },
      { label: '有', value: 1 },
      { label: '无', value: 2 },
    ],
  },
]

/** Follows the goods' own entries where the shop splits its orders. */
export const orderSplitFilterList: DrawerFilter[] = [
  { name: '拆单类型', field: 'split_type', options: splitTypes },
  {
    name: '拆单标记',
    field: 'split_value',
    of: 'split_type',
    picker: 'pages/commonPage/selectOrderSplit/index',
    answer: 'selectOrderSplitValue',
  },
]

export const customerPopupFilterList: DrawerFilter[] = [
  {
    name: '客户状态',
    field: 'status',
    options: [
      { label: '全部', value: 0 },
      { label: '开通', value: 1 },
      { label: '冻结', value: -1 },
    ],
  },
  area,
  {
    name: '结算方式',
    field: 'pay_status',
    options: [
      { label: '现付', value: '1' },
      { label: '预付', value: '2' },
      { label: '后付', value: '3' },
    ],
  },
  { name: '客户标签', field: 'mark', options: customerMarks, multiple: true },
  department,
  salesman,
  {
    name: '推荐人',
    field: 'recommend_type',
    options: [
      { label: '无', value: 0 },
      { label: '客户', value: 1 },
      { label: '员工', value: 2 },
    ],
  },
  {
    name: '推荐客户',
    field: 'recommend_id',
    of: 'recommend_type',
    when: 1,
    picker: 'pages/customer/select-customer/index',
    answer: 'selectRecommendSuccess',
  },
  {
    name: '推荐员工',
    field: 'recommend_id',
    of: 'recommend_type',
    when: 2,
    picker: 'pages/commonPage/selectManage/index',
    query: { type: 'salesman', isCustomer: true },
    answer: 'selectSalesmanSuccess',
  },
  {
    name: '客户账期',
    field: 'payment_days',
    options: [
      { label: '全部', value: 0 },
      { label: '无', value: 1 },
      { label: '时间账期', value: 2 },
      { label: '授信额度', value: 3 },
    ],
  },
  {
    name: '授信额度',
    field: 'credit_money',
    options: [
      { label: '全部', value: 0 },
      { label: '正常', value: 1 },
      { label: '授信额度提醒', value: 2 },
      { label: '授信额度超出', value: 3 },
    ],
  },
  {
    name: '时间账期',
    field: 'finance_period_order',
    options: [
      { label: '全部', value: 0 },
      { label: '正常', value: 1 },
      { label: '时间账期提醒', value: 2 },
      { label: '时间账期逾期', value: 3 },
    ],
  },
  {
    name: '子账号',
    field: 'wholesaler_account_id',
    picker: 'pages/commonPage/selectAccount/index',
    answer: 'selectAccountSuccess',
  },
  {
    name: '激活状态',
    field: 'active_status',
    options: [
      { label: '全部', value: 0 },
      { label: '未激活', value: -1 },
      { label: '已激活', value: 1 },
    ],
  },
]

// The customer list and the customer pickers look for the same people, one after the other.
sharedChoices.set(customerPopupFilterList, reactive({ status: { label: '全部', value: 0 } }))

export const orderPopupFilterList: DrawerFilter[] = [
  department,
  { ...area, also: 'area_id' },
  { name: '收货地址', field: 'area_code', also: 'pca', tree: regions },
  {
    name: '客户名称',
    field: 'wholesaler_id',
    picker: 'pages/commonPage/selectCustomer/index',
    answer: 'selectManageSuccess',
  },
  { name: '客户等级', field: 'level_id', options: customerLevels },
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

import { customerTypes } from '@/features/customer/customer'
import { orderPopupDefaultSettingList } from './defaultPeriod'
import type { TopFilter } from './filters'
import { categories, customerLevels, withAll } from './offers'

const category: TopFilter = { title: '商品分类', field: 'category_id', tree: withAll(categories) }

const shelf: TopFilter = {
  title: '上下架',
  field: 'status',
  options: [
    { label: '全部', value: 0 },
    { label: '上架', value: 1 },
    { label: '下架', value: 2 },
  ],
}

export const goodsFilterList: TopFilter[] = [category, shelf]

export const customerFilterList: TopFilter[] = [
  { title: '客户等级', field: 'level_id', options: withAll(customerLevels) },
  { title: '客户类型', field: 'type', options: [{ label: '全部', value: 0 }, ...customerTypes] },
]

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
  { title: '时间', range: ['start', 'end'], starts: orderPopupDefaultSettingList, withTime: true, maxDays: 366 },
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

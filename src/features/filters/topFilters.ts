import type { TopFilter } from './filters'
import { brands, categories, customerLevels, goodsLabels, withAll } from './offers'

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
  {
    title: '客户类型',
    field: 'type',
    options: [
      { label: '全部', value: 0 },
      { label: '会员', value: 1 },
      { label: '批发商', value: 2 },
    ],
  },
]

export const quotationOrderFilterList: TopFilter[] = [
  category,
  { title: '商品品牌', field: 'brand_id', options: withAll(brands) },
  { title: '商品标签', field: 'item_label_id', options: withAll(goodsLabels) },
]

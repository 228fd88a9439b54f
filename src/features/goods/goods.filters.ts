import type { DrawerFilter, TopFilter } from '@/features/filters/filters'
import { withAll } from '@/ui/options'
import { brands, categories, goodsLabels } from './offers'

export const category: TopFilter = { title: '商品分类', field: 'category_id', tree: withAll(categories) }
export const brand: DrawerFilter = { name: '商品品牌', field: 'brand_id', options: brands }
export const goodsLabel: DrawerFilter = { name: '商品标签', field: 'labes', options: goodsLabels, multiple: true }

export const shelf: TopFilter = {
  title: '上下架',
  field: 'status',
  options: [
    { label: '全部', value: 0 },
    { label: '上架', value: 1 },
    { label: '下架', value: 2 },
  ],
}

export const goodsFilterList: TopFilter[] = [category, shelf]

export const goodsPopupFilterList: DrawerFilter[] = [
  brand,
  goodsLabel,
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

import { choices } from '@/common/choices'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'
import { withAll } from '@/ui/options'
import { brands, categories, goodsLabels } from './options'

export const category: TopFilter = { title: '商品分类', field: 'category_id', tree: withAll(categories) }
export const brandOnTop: TopFilter = { title: '商品品牌', field: 'brand_id', options: withAll(brands) }
export const brand: DrawerFilter = { name: '商品品牌', field: 'brand_id', options: brands }
export const goodsLabel: DrawerFilter = { name: '商品标签', field: 'labes', options: goodsLabels, multiple: true }

const shelf: TopFilter = {
  title: '上下架',
  field: 'status',
  options: choices({ 全部: 0, 上架: 1, 下架: 2 }),
}

export const goodsFilterList: TopFilter[] = [category, shelf]

export const goodsPopupFilterList: DrawerFilter[] = [
  brand,
  goodsLabel,
  { name: '关联供应商', field: 'is_supplier', options: choices({ 全部: 0, 有: 1, 无: 2 }) },
]

export const goodsShieldPopupFilterList: DrawerFilter[] = [
  brand,
  goodsLabel,
  { name: '创建时间', field: 'searchDate', range: ['start', 'end'] },
]

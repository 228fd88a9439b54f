import { category } from '@/features/goods/goods.filters'
import { brands } from '@/features/goods/options'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'
import { fetchOptions, withAll } from '@/ui/options'
import { suppliers } from '@/features/supplier/options'
import { warehouses } from '../options'
import { warehouseList } from '../stock.api'

const everyWarehouse = withAll(warehouses, '')
export const levels = [
  ['全部', ''],
  ['高于上限', 'U'],
  ['低于下限', 'L'],
  ['低于安全库存', 'S'],
  ['缺货', 'F'],
  ['有货', 'H'],
].map(([label, value]) => ({ label, value }))

export const stockInventoryFilterList: TopFilter[] = [
  category,
  { title: '仓库', field: 'warehouse_id', options: everyWarehouse, search: '输入仓库名称' },
]
export const stockInventoryPopupFilterList: DrawerFilter[] = [
  { name: '实际库存', field: 'inventory', options: levels },
  { name: '可售库存', field: 'available_inventory', options: levels },
  { name: '品牌', field: 'brand_id', options: brands },
  { name: '供应商', field: 'supplier_id', options: suppliers },
  {
    name: '上下架',
    field: 'status',
    options: [
      ['全部', '0'],
      ['上架', '1'],
      ['下架', '2'],
    ].map(([label, value]) => ({ label, value })),
  },
  { name: '只查看实际库存大于0的商品', field: 'stock', switch: [1, 0] },
]

export const inventoryBatchFilterList: TopFilter[] = [
  category,
  { title: '仓库', field: 'warehouse_id', options: warehouses, search: '输入仓库名称' },
]
export const inventoryBatchPopupFilterList: DrawerFilter[] = [
  { name: '生产日期', field: 'production_time', range: ['production_time_start', 'production_time_end'] },
  { name: '到期日期', field: 'maturity_time', range: ['maturity_time_start', 'maturity_time_end'] },
  { name: '保质期', field: 'shelf_life', input: 'number', unit: '天', placeholder: '请输入保质期' },
]

/**
 * Starts a stock list with the `wanted` warehouse, or else with the shop's default one. The options are loaded first, so that
 * the filter bar can show its name.
 */
export async function beginInWarehouse(
  filters: { setDefaults: (query: { warehouse_id: number | '' }) => void },
  wanted?: number,
): Promise<void> {
  try {
    const [{ data }] = await Promise.all([warehouseList({ is_disable: 0 }), fetchOptions(warehouses), fetchOptions(everyWarehouse)])
    filters.setDefaults({ warehouse_id: wanted ?? data.find((row) => row.is_default === 1)?.warehouse_id ?? '' })
  } catch {
    filters.setDefaults({ warehouse_id: wanted ?? '' })
  }
}

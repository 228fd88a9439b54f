import { areaList, customerLevelList, markList } from '@/features/customer/customer.api'
import { brandList, categoryList, itemLabelList } from '@/features/goods/goods.api'
import { deliveryStyle } from '@/features/order/order.api'
import { useOrderSplitSettingsStore } from '@/features/order/orderSplitSettings.store'
import { departmentList, roleList } from '@/features/organiser/organisation.api'
import { getAreaList } from '@/features/session/base.api'
import type { Option } from '@/ui/options'

/** What the server offers to filter by, asked when a chooser opens. */

type Named<K extends string> = { name: string; children?: Named<K>[] } & Record<K, number>

const named = <K extends string>(rows: Named<K>[], key: K): Option[] =>
  rows.map((row) => ({ label: row.name, value: row[key], ...(row.children?.length && { children: named(row.children, key) }) }))

/** The same choices for a filter bar, which lifts a filter with "全部". */
export function withAll(ask: () => Promise<Option[]>, value: 0 | '' = 0) {
  return async (): Promise<Option[]> => [{ label: '全部', value }, ...(await ask())]
}

export const customerLevels = async () => named((await customerLevelList()).data, 'level_id')
export const customerMarks = async () => named((await markList()).data, 'wholesaler_mark_id')
export const businessAreas = async () => named((await areaList()).data, 'business_area_id')
export const departments = async () => named((await departmentList()).data, 'department_id')
export const roles = async () => named((await roleList()).data, 'role_id')
export const regions = async () => named((await getAreaList()).data, 'area_code')
export const categories = async () => named((await categoryList()).data, 'category_id')
export const brands = async () => named((await brandList()).data.list, 'brand_id')
export const goodsLabels = async () => named((await itemLabelList()).data, 'item_label_id')
export const splitTypes = () => Object.values(useOrderSplitSettingsStore().order_split_static_type)
export const deliveryStyles = async () =>
  (await deliveryStyle({})).data.delivery_style.map(({ text, id }) => ({ label: text, value: id }))

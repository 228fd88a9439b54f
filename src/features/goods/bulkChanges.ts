import type { Option } from '@/ui/options'
import type { GoodsLabel } from './goods'
import {
  batchOrderUnit,
  setItemsBrand,
  setItemsCategory,
  setItemsFreeShip,
  setItemsGift,
  setItemsLabel,
  setItemsMultiple,
  setItemsQuantity,
  setItemsSort,
  setItemsSplit,
  setItemsStatus,
} from './goods.api'

/** The initial form for changing many goods at once. */
export const blankChange = () => ({
  brand_id: '' as number | '',
  brand_name: '',
  labels: [] as GoodsLabel[],
  supply_type: '' as 1 | 2 | '',
  split_type: 1,
  /** the chosen split value, or the chosen category after its parent categories */
  path: [] as Option[],
  is_gift: 1 as 1 | 0,
  is_fee_ship_status: 0 as 1 | 0,
  sort: '',
  status: 1 as 1 | 2,
  quantity: '',
  total_multiple: '',
  unit1_total_multiple: '',
  unit2_total_multiple: '',
  order_unit: -1 as 1 | -1,
  order_unit1: -1 as 1 | -1,
  order_unit2: -1 as 1 | -1,
})

type Change = ReturnType<typeof blankChange>

const idOf = (path: Option[]) => Number(path.at(-1)?.value)

/** The changes that can be made to many goods at once, each in one request. Some endpoints call the list of ids `item_id`. */
export const BULK_CHANGES = {
  brand: { name: '品牌', title: '批量设置品牌', send: (item_ids: number[], { brand_id }: Change) => setItemsBrand({ item_ids, brand_id }) },
  label: {
    name: '标签',
    title: '批量设置标签',
    send: (item_ids: number[], { labels }: Change) => setItemsLabel({ item_ids, item_label: labels.map((label) => label.item_label_id) }),
  },
  split: {
    name: '拆单标记',
    title: '批量设置拆单标记',
    send: (item_id: number[], { supply_type, split_type, path }: Change) =>
      setItemsSplit({ item_id, supply_type, split_type, split_value: idOf(path) }),
  },
  gift: { name: '赠品', title: '批量设置赠品', send: (item_id: number[], { is_gift }: Change) => setItemsGift({ item_id, is_gift }) },
  ship: {
    name: '包邮',
    title: '批量运费设置',
    send: (item_id: number[], { is_fee_ship_status }: Change) => setItemsFreeShip({ item_id, is_fee_ship_status }),
  },
  quantity: {
    name: '起订量',
    title: '批量设置商品起订量',
    send: (item_ids: number[], { quantity }: Change) => setItemsQuantity({ item_ids, quantity }),
  },
  unit: {
    name: '订货单位',
    title: '批量设置商品订货单位',
    send: (item_ids: number[], { order_unit, order_unit1, order_unit2 }: Change) =>
      batchOrderUnit({ item_ids, order_unit, order_unit1, order_unit2 }),
  },
  multiple: {
    name: '订货倍数',
    title: '批量设置商品订货倍数',
    send: (item_ids: number[], { total_multiple, unit1_total_multiple, unit2_total_multiple }: Change) =>
      setItemsMultiple({ item_ids, total_multiple, unit1_total_multiple, unit2_total_multiple }),
  },
  sort: { name: '排序', title: '批量设置排序', send: (item_id: number[], { sort }: Change) => setItemsSort({ item_id, sort }) },
  up: { name: '上下架', title: '批量设置上下架', send: (item_ids: number[], { status }: Change) => setItemsStatus({ item_ids, status }) },
  category: {
    name: '分类',
    title: '批量设置分类',
    send: (item_ids: number[], { path }: Change) =>
      setItemsCategory({ item_ids, category_id: idOf(path), category_attr: path.map(({ value }) => Number(value)) }),
  },
}

export type BulkChange = keyof typeof BULK_CHANGES

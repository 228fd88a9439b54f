import { quantity } from '@/common/money'
import { AUXILIARY_UNIT, unitAt, UnitType } from '@/common/units'
import type { GoodsSku } from '@/features/goods/goods'
import { unitPrice, type BargainGoods, type OrderLine } from '../order'

/** A row of the goods picker, ordinary or at a special price. */
export type PickerGoods = GoodsSku & Partial<BargainGoods>

/** Returns the lines that a row offers: one for each unit. Special prices and goods in an auxiliary unit have only one. */
export function offersOf({ type_unit, price, ...row }: PickerGoods, isGift = false): OrderLine[] {
  // Some servers name the base unit only in `unit_info`.
  const base_unit_name = row.unit_name ?? unitAt(row, 1)?.name
  const offer = (unit: Pick<OrderLine, 'type_unit' | 'price' | 'unit_id' | 'unit_name'>): OrderLine => ({
    ...row,
    unit_name: base_unit_name,
    ...unit,
    item_title: row.item_title || row.title,
    base_unit_name,
    is_bargain: row.bargain_item_id ? 1 : -1,
    ...(isGift && { is_gift: 1 }),
    total: quantity(0),
    unit_total: quantity(0),
  })
  if (row.unit_type === UnitType.auxiliary) return [offer({ type_unit: AUXILIARY_UNIT, price: price ?? unitPrice(row, row.unit_info[0]) })]
  if (row.bargain_item_id && type_unit && price) return [offer({ type_unit, price })]
  return row.unit_info.map((unit) =>
    offer({ type_unit: unit.type_unit, price: unitPrice(row, unit), unit_id: unit.unit_id, unit_name: unit.name }),
  )
}

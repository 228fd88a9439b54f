import { computed, shallowReactive } from 'vue'
import { isZero, money, quantity } from '@/common/money'
import type { GoodsSku } from '@/features/goods/goods'
import type { DocumentLine } from '@/features/lines/line'
import { toast } from '@/kit/toast'
import type { BargainGoods, OrderLine } from '../order'

/** A row of the goods picker, ordinary or at a special price. */
export type PickerGoods = GoodsSku & Partial<BargainGoods>

const MOST = 200

/** The lines that a row offers: one for each unit, or the only one that it can be had in. */
export function offersOf({ type_unit, price, ...row }: PickerGoods, isGift = false): OrderLine[] {
  const offer = (unit: Pick<OrderLine, 'type_unit' | 'price' | 'unit_id' | 'unit_name'>): OrderLine => ({
    ...row,
    ...unit,
    base_unit_name: row.unit_name,
    is_bargain: row.bargain_item_id ? 1 : -1,
    ...(isGift && { is_gift: 1 }),
    total: quantity(0),
    unit_total: quantity(0),
  })
  if (row.unit_type === 2) return [offer({ type_unit: 4, price: price ?? row.unit_info[0].price })]
  if (row.bargain_item_id && type_unit && price) return [offer({ type_unit, price })]
  return row.unit_info.map((unit) => offer({ type_unit: unit.type_unit, price: unit.price, unit_id: unit.unit_id, unit_name: unit.name }))
}

const orderKey = (line: OrderLine) => `${line.item_sku_id}/${line.type_unit ?? 1}/${line.is_bargain === 1}`

/** The lines chosen in the goods picker, on top of those that the order holds. What shows one follows that one only. */
export function usePicking<L extends DocumentLine = OrderLine>(held: L[], keyOf: (line: L) => string = orderKey as never) {
  const lines = shallowReactive(new Map<string, L>())
  for (const line of held) {
    let key = keyOf(line)
    // A stored order may hold the same goods twice.
    while (lines.has(key)) key += '+'
    lines.set(key, line)
  }

  return {
    lines,
    isFull: computed(() => lines.size >= MOST),
    /** The line as it is chosen. */
    lineOf: (offer: L): L => lines.get(keyOf(offer)) ?? offer,
    has: (offer: L) => lines.has(keyOf(offer)),

    /** Takes a line with a new quantity, or drops it with none. */
    take(line: L): void {
      const key = keyOf(line)
      if (isZero(line.total)) lines.delete(key)
      else if (!lines.has(key) && lines.size >= MOST) toast(`单次最多选择${MOST}个商品!`)
      else lines.set(key, line.is_gift === 1 ? { ...line, total_fee: money(0) } : line)
    },
  }
}

export type Picking = ReturnType<typeof usePicking<OrderLine>>

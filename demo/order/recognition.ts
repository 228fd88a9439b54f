import { multiply, quantity, roundTo, type Quantity } from '@/common/money'
import { UnitType } from '@/common/units'
import type { OrderLine } from '@/features/order/order'
import * as recognitionApi from '@/features/order/recognition.api'
import { findCustomer } from '../customer/records'
import type { StoredCustomer } from '../customer/tables'
import { matchesText, skusOf, unitsIn } from '../goods/records'
import type { StoredGoods } from '../goods/tables'
import { textIn } from '../media/pictureText'
import { isHidden } from '../price/shields'
import { createRoutes, Refusal, withRight, type Call, type ServerRoute } from '../handlers'
import { signedAddress } from '../speech/signature'
import type { Shop } from '../world'
import { inOrderUnit, priceLine, shownLine } from './prices'

export const recognitionRoutes: ServerRoute[] = [
  ...createRoutes(
    recognitionApi,
    withRight('add_order', {
      orderTextItem: ({ text, wholesaler_id }, { shop }) => read(shop, findCustomer(shop, wholesaler_id), String(text)),
      speechAddress: () => signedAddress(),
    }),
  ),
  {
    method: 'POST',
    path: '/order/ocrItem',
    open: false,
    ...withRight('add_order', {
      async handler({ image, wholesaler_id }: { image: unknown; wholesaler_id: string }, { shop }: Call) {
        if (!(image instanceof File) || !image.type.startsWith('image/')) throw new Refusal('请上传图片')
        return read(shop, findCustomer(shop, Number(wholesaler_id)), textIn(Buffer.from(await image.arrayBuffer())))
      },
    }),
  },
]

const MOST = 5
const WEIGHTS: Record<string, number> = { 斤: 0.5, 公斤: 1, 千克: 1 }

/**
 * Finds goods in a text with one line for each, like "西瓜10斤": name, quantity, unit. Doubtful matches are left out, because a
 * wrong one might be sold.
 */
function read(shop: Shop, customer: StoredCustomer, text: string) {
  const offered = shop.goods.filter((goods) => !isHidden(shop, customer, goods.item_id))
  return text.split('\n').flatMap((row) => {
    const line = row.trim().replace(/[。.，,；;]$/, '')
    if (!line) return []
    // A name or a barcode may contain a number that isn't a quantity, like "可乐 500ml".
    const isName = shop.goods.some((goods) => goods.title.includes(line) || isNamed(goods, line))
    const [, name, total, unit] = (!isName && /^(.+?)\s*(\d+(?:\.\d+)?)\s*([^\d\s]*)$/.exec(line)) || [line, line, '1', '']
    const lines = Number(total) ? meantBy(offered, name).flatMap((goods) => linesOf(shop, customer, goods, quantity(total), unit)) : []
    return [{ text: line, list: lines.slice(0, MOST) }]
  })
}

const isNamed = (goods: StoredGoods, name: string) =>
  [goods.title, goods.item_sn, goods.barcode, ...skusOf(goods).flatMap((sku) => [sku.sku_sn, sku.barcode])].includes(name)

function meantBy(goods: StoredGoods[], name: string): StoredGoods[] {
  const exact = goods.filter((row) => isNamed(row, name))
  if (exact.length || !/\D/.test(name)) return exact
  const found = goods.filter((row) => matchesText(row, name))
  const named = found.filter(({ title }) => title.includes(name))
  return named.length ? named : found
}

/** Returns the goods as order lines in the unit that was read; none if the goods don't come in this unit. */
function linesOf(shop: Shop, customer: StoredCustomer, goods: StoredGoods, said: Quantity, unit: string): OrderLine[] {
  // All goods that aren't weighed can also be counted by "个" (piece).
  const isBase = !unit || (unit === '个' && goods.unit_name !== 'kg')
  const [total, wanted] = unit in WEIGHTS ? [multiply(said, WEIGHTS[unit]), 'kg'] : [said, isBase ? goods.unit_name : unit]
  const others =
    goods.unit_type === UnitType.auxiliary ? ['', '', goods.assist_unit_name] : [goods.assist1_unit_name, goods.assist2_unit_name]
  const type_unit = [goods.unit_name, ...others].indexOf(wanted) + 1
  if (!type_unit) return []
  const counted =
    type_unit === 1
      ? inOrderUnit(shop, goods, total)
      : { type_unit, total, unit_total: roundTo(multiply(total, unitsIn(goods, type_unit)), shop.info.item_num_accuracy) }
  return skusOf(goods).map(({ item_sku_id }) => shownLine(shop, priceLine(shop, customer, { item_sku_id, ...counted }), customer))
}

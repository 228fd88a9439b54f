import { divide, multiply, quantity, type Quantity } from '@/common/money'
import type { OrderLine } from '@/features/order/order'
import * as recognitionApi from '@/features/order/recognition.api'
import { findCustomer } from '../customer/records'
import type { StoredCustomer } from '../customer/tables'
import { matchesText, skusOf } from '../goods/records'
import type { StoredGoods } from '../goods/tables'
import { textIn } from '../media/pictureText'
import { Refusal, serve, type Call, type Route } from '../serve'
import { signedAddress } from '../speech/signature'
import type { Shop } from '../world'
import { priced, shownLine } from './prices'

export const recognitionRoutes: Route[] = [
  ...serve(recognitionApi, {
    orderTextItem: ({ text, wholesaler_id }, { shop }) => read(shop, findCustomer(shop, wholesaler_id), String(text)),
    GetXfyunUrl: () => signedAddress(),
  }),
  {
    method: 'POST',
    path: '/order/ocrItem',
    open: false,
    async handler({ image, wholesaler_id }: { image: unknown; wholesaler_id: string }, { shop }: Call) {
      if (!(image instanceof File) || !image.type.startsWith('image/')) throw new Refusal('请上传图片')
      return read(shop, findCustomer(shop, Number(wholesaler_id)), textIn(Buffer.from(await image.arrayBuffer())))
    },
  },
]

const MOST = 5

/** "西瓜10斤": a name, a quantity and a unit on each line. */
function read(shop: Shop, customer: StoredCustomer, text: string) {
  return text.split('\n').flatMap((row) => {
    const line = row.trim().replace(/[。.，,；;]$/, '')
    if (!line) return []
    const [, name, total, unit] = /^(.+?)\s*(\d+(?:\.\d+)?)\s*([^\d\s]*)$/.exec(line) ?? [line, line, '1', '']
    const found = shop.goods.filter((goods) => matchesText(goods, name))
    const exact = found.filter((goods) => [goods.title, goods.item_sn, goods.barcode].includes(name))
    const named = found.filter((goods) => goods.title.includes(name))
    const meant = exact.length ? exact : named.length ? named : found
    return [{ text: line, list: meant.flatMap((goods) => linesOf(shop, customer, goods, quantity(total), unit)).slice(0, MOST) }]
  })
}

function linesOf(shop: Shop, customer: StoredCustomer, goods: StoredGoods, said: Quantity, unit: string): OrderLine[] {
  // A "斤" is half a kilogram.
  const [total, wanted] = unit === '斤' ? [divide(said, 2), 'kg'] : [said, unit]
  const type_unit = [goods.unit_name, goods.assist1_unit_name, goods.assist2_unit_name].indexOf(wanted) + 1 || 1
  const weighed = wanted === goods.assist_unit_name ? { total, unit_total: multiply(total, goods.assist_bsoperation) } : { total: divide(total, goods.assist_bsoperation), unit_total: total }
  return skusOf(goods).map(({ item_sku_id }) => shownLine(shop, priced(shop, customer, { item_sku_id, ...(goods.unit_type === 2 ? { type_unit: 4, ...weighed } : { type_unit, total }) })))
}

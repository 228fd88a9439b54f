// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import { useUserStore } from '@/features/session/user.store'
import type { StockGoods } from '@/features/stock/stockLine'
import { purchases } from './purchase'
import { purchaseReturns } from './purchaseReturn'

const units = [
  { type_unit: 1, name: '袋', bsoperation: quantity(1) },
  { type_unit: 2, name: '箱', bsoperation: quantity(4) },
]
const goods = { unit_info: units, cost_price: money(95.04), last_purchase_price: money(98.75), unit1_last_purchase_price: money(395) }

test.each([
  ['the last price paid', 2, [98.75, 395]],
  ["the supplier's price", 1, [95.04, 380.16]],
])('purchases and purchase returns propose %s, converted to the chosen unit', (_, purchase_price_type, prices) => {
  setActivePinia(createPinia())
  useUserStore().manageInfo = { shop: { purchase_price_type } } as never
  for (const { kind } of [purchases, purchaseReturns]) {
    const [offer] = kind.entry.offers(goods as unknown as StockGoods, {} as never, false)
    expect([offer.price, kind.entry.lines.changeUnit(offer, units[1]).price]).toEqual(prices)
  }
})

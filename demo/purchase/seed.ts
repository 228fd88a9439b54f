import { getTotal } from '@/common/units'
import { multiply, quantity, roundMoney } from '@/common/money'
import { dice } from '../dice'
import type { Call } from '../serve'
import { stockFacts } from '../stock/inventory'
import { localTime, type World } from '../world'
import { purchaseHandlers as on } from './purchases'

/** Purchases in every status. */
export function seedPurchases(world: World): void {
  world.shops.forEach((shop, index) => {
    shop.purchases = []
    const random = dice(47 + index)
    const [{ warehouse_id }] = shop.warehouses
    for (const [at, hours] of [620, 480, 390, 260, 170, 96, 50, 26, 5, 2].entries()) {
      const call: Call = { world, shop, staff: shop.staff[0], token: '', now: localTime(new Date(Date.now() - hours * 3_600_000)) }
      const { supplier_id } = shop.suppliers[at % shop.suppliers.length]
      const goods = shop.goods.filter((row) => row.supplier_list.some((own) => own.supplier_id === supplier_id)).slice(0, 2 + random(4))
      if (!goods.length) continue
      const item_info = goods.map(({ sku: [{ item_sku_id }] }) => {
        const { item_id, cost_price: price } = stockFacts(shop, { item_sku_id, warehouse_id })
        const total = quantity(5 + random(40))
        return { item_id, item_sku_id, type_unit: 1, total, price, total_fee: roundMoney(multiply(price, getTotal({ total })!)), is_gift: -1 }
      })
      on.purchaseCreate({ basic: { buyer_id: shop.staff[0].manage_id, supplier_id, warehouse_id, accounting_date: call.now.slice(0, 10), remark: '', total_money: item_info[0].price }, image: [], item_info: item_info as never }, call)
      const { purchase_sn, purchase_id } = shop.purchases.at(-1)!
      if (at === 3) on.purchaseCancel({ purchase_sn }, call)
      else if (at < 8) on.purchaseExamine({ purchase_sn, status: '2' }, call)
      if (at < 3) on.purchaseBatchStock({ purchase_id: [purchase_id] }, call)
    }
  })
}

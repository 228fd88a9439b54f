import { divide, money, multiply, quantity, roundMoney, sum } from '@/common/money'
import type { SentPurchaseLine } from '@/features/purchase/purchase.api'
import { withCosts, type Cost } from '@/features/purchase/costs'
import { asReturned, newLine } from '@/features/purchase/purchaseReturn.api'
import { seededRandom } from '../random'
import { pay, unpaidOf } from '../ledger/money'
import type { Call } from '../handlers'
import { linksOf } from '../supplier/links'
import { localTime, type World } from '../world'
import { putPurchaseIn, undeliveredLines } from './arrivals'
import { purchaseRef, returnRef, supplierRef } from './debts'
import { purchaseHandlers as on } from './purchases'
import { returnHandlers as returns } from './returns'
import type { PurchaseTables } from './tables'

/** The purchases to create, oldest first: their age in hours, what has become of them, and the share that has been paid. */
const PLANS: [hours: number, stage: 'arrived' | 'partly' | 'approved' | 'waits' | 'cancelled', paid?: number][] = [
  [690, 'arrived', 1],
  [620, 'arrived', 1],
  [560, 'arrived', 0.4],
  [480, 'arrived'],
  [390, 'arrived', 1],
  [330, 'cancelled'],
  [260, 'partly', 0.5],
  [215, 'arrived'],
  [170, 'partly'],
  [130, 'approved', 0.3],
  [96, 'approved'],
  [50, 'approved'],
  [26, 'waits'],
  [5, 'waits'],
  [2, 'waits'],
]
const FREIGHT: Cost = { allocation_type: 2, allocation_fee: money(36), settlement_type: 1, remark: '货拉拉运费' }
const REBATE: Cost = { allocation_type: 1, allocation_fee: money(-15), settlement_type: 2, remark: '破损折让' }

/** Creates purchases and returns in every status, paid and unpaid, and payments in advance to some suppliers. */
export function seedPurchases(world: World): void {
  world.shops.forEach((shop, index) => {
    Object.assign(shop, { purchases: [], purchaseReturns: [] } satisfies PurchaseTables)
    const random = seededRandom(47 + index)
    const [{ warehouse_id }] = shop.warehouses
    const callAt = (hours: number): Call => ({
      world,
      shop,
      staff: shop.staff[0],
      token: '',
      now: localTime(new Date(Date.now() - hours * 3_600_000)),
    })
    const bank = (amount: number) => ({ payment_method_id: 4, account_id: 2, money: money(amount) })

    for (const [at, { supplier_id: id }] of shop.suppliers.slice(0, 4).entries())
      pay(callAt(700 - at * 40), { kind: 'supplier', id }, [], { parts: [bank(2000 + at * 1500)], remark: '预付货款', isStandalone: true })

    for (const [at, [hours, stage, paid]] of PLANS.entries()) {
      const call = callAt(hours)
      const { supplier_id } = shop.suppliers[at % shop.suppliers.length]
      const goods = linksOf(shop, supplier_id).slice(0, 3 + random(5))
      if (!goods.length) continue
      const item_info = goods.map(({ goods: { item_id }, sku: { item_sku_id }, price }, place): SentPurchaseLine => {
        const isGift = place === 2 && at % 3 === 0
        const total = quantity(isGift ? 2 : 5 + random(40))
        const own = isGift ? money(0) : price
        return {
          item_id,
          item_sku_id,
          type_unit: 1,
          total,
          price: own,
          total_fee: roundMoney(multiply(own, total)),
          is_gift: isGift ? 1 : -1,
        }
      })
      const basic = {
        buyer_id: shop.staff[0].manage_id,
        supplier_id,
        warehouse_id,
        accounting_date: callAt(hours - 48).now.slice(0, 10),
        remark: at % 4 ? '' : '请在上午十点前送到2号门',
        total_money: sum(item_info, (line) => line.total_fee),
      }
      on.purchaseCreate({ basic, image: [], item_info }, call)
      const made = shop.purchases.at(-1)!
      const { purchase_sn } = made
      if (stage === 'waits') continue
      if (stage === 'cancelled') {
        on.purchaseCancel({ purchase_sn }, call)
        continue
      }
      on.purchaseExamine({ purchase_sn, status: '2' }, callAt(hours - 1))
      if (stage !== 'approved') {
        const arrived = undeliveredLines(shop, made).slice(0, stage === 'partly' ? 2 : undefined)
        const costs = at % 3 === 1 ? [FREIGHT] : at % 5 === 0 ? [FREIGHT, REBATE] : []
        const fees = withCosts(
          arrived.map((line) => ({ count: line.wait_total, fee: line.total_fee })),
          costs,
        )
        const lines = arrived.map((line, place) => ({
          ...line,
          total_fee: fees[place],
          price: roundMoney(divide(fees[place], line.wait_total)),
        }))
        putPurchaseIn(callAt(hours - 30), made, {
          warehouse_id,
          item_info: lines,
          fee_allocation: costs,
          status: stage === 'partly' ? 3 : 4,
        })
      }
      if (paid)
        pay(callAt(hours - 40), { kind: 'supplier', id: supplier_id }, [purchaseRef(made)], {
          parts: [bank(Number(roundMoney(multiply(unpaidOf(shop, purchaseRef(made)), paid))))],
        })
    }

    // ——— returns ———

    const arrived = shop.purchases.filter((row) => row.arrivals.length)
    for (const [at, stage] of (['refunded', 'left', 'left', 'cancelled', 'waits', 'waits'] as const).entries()) {
      const of = arrived[at]
      if (!of) continue
      const call = callAt(300 - at * 55)
      const type = at % 2 ? 1 : 2
      const bought = asReturned(returns.getPurchaseItems({ purchase_id: of.purchase_id }, call) as Parameters<typeof asReturned>[0])
        .filter((line) => line.is_gift !== 1)
        .slice(0, 2)
      const item_info = bought.map((line) => {
        const total = quantity(1 + random(3))
        return newLine({
          ...line,
          total,
          total_fee: roundMoney(multiply(line.price, total)),
          ...(type === 1 && { purchase_item_id: undefined, purchase_sn: undefined }),
        })
      })
      const supplier = shop.suppliers.find((row) => row.supplier_id === of.supplier_id)!
      const receiver = {
        receiver_name: supplier.contact_name,
        receiver_mobile: supplier.mobile,
        receiver_address: '长沙市高桥大市场退货处',
        address: '',
      }
      const linked =
        type === 2 ? { purchase_id: of.purchase_id, purchase_sn: of.purchase_sn } : { purchase_id: '' as const, purchase_sn: '' }
      returns.addPurchaseReturn(
        {
          basic: {
            ...receiver,
            ...linked,
            type,
            accounting_date: call.now.slice(0, 10),
            supplier_id: stage === 'waits' && type === 1 ? -1 : of.supplier_id,
            warehouse_id,
            remark: at ? '' : '外箱破损',
          },
          image: [],
          item_info,
        },
        call,
      )
      const made = shop.purchaseReturns.at(-1)!
      const { purchase_return_sn, purchase_return_id } = made
      const named = { remark: '' as const, purchase_return_sn, purchase_return_id }
      if (stage === 'cancelled') returns.cancelPurchaseReturn(named, call)
      else if (stage !== 'waits') returns.purchaseReturnCheck(named, callAt(290 - at * 55))
      if (stage === 'refunded')
        pay(callAt(200), supplierRef(made), [returnRef(made)], { parts: [bank(Math.abs(Number(unpaidOf(shop, returnRef(made)))))] })
    }
  })
}

import { multiply, quantity, subtract } from '@/common/money'
import { UnitType } from '@/common/units'
import { CountStatus } from '@/features/stock/stock.api'
import { seededRandom } from '../random'
import { skusOf, unitsIn } from '../goods/records'
import { cancel, enteredLines, move, plan, stockAt, type Batch, type Stock } from '../ledger/stock'
import type { Call } from '../handlers'
import { localTime, type World } from '../world'
import { createCount, reviewCount } from './counts'
import { replenishHandlers } from './replenishments'
import type { StockTables } from './tables'
import { transferHandlers } from './transfers'

/** Creates stock documents in every status. The newest are an hour old. */
export function seedStockDocuments(world: World): void {
  world.shops.forEach((shop, index) => {
    Object.assign(shop, { transfers: [], replenishments: [], counts: [] } satisfies StockTables)
    const random = seededRandom(31 + index)
    const [main, , east] = shop.warehouses.map((row) => row.warehouse_id)
    const callAt = (hours: number): Call => ({
      world,
      shop,
      staff: shop.staff[random(2)],
      token: '',
      now: localTime(new Date(Date.now() - hours * 3_600_000)),
    })

    /** Returns some random goods: any, in larger units if they have one, or only goods that a warehouse has plenty of. */
    const pick = (count: number, warehouse_id?: number) => {
      const plenty = shop.goods.filter(
        (goods) => !warehouse_id || Number(stockAt(shop, { warehouse_id, item_sku_id: goods.sku[0].item_sku_id })?.stock ?? 0) > 100,
      )
      const chosen = new Set(Array.from({ length: count }, () => plenty[random(plenty.length)]))
      return [...chosen].map((goods) => {
        const type_unit = goods.unit_type === UnitType.several && !warehouse_id ? 2 : 1
        const price = multiply(goods.cost_price, unitsIn(goods, type_unit))
        return { item_id: goods.item_id, item_sku_id: skusOf(goods)[0].item_sku_id, type_unit, total: quantity(2 + random(9)), price }
      })
    }

    for (const [at, hours] of [530, 410, 300, 170, 96, 50, 26, 5, 2, 1].entries()) {
      const call = callAt(hours)
      const { supplier_id: id } = shop.suppliers[random(shop.suppliers.length)]
      const delivery = plan(call, 'in', {
        reason: at % 4 ? 'purchase' : 'other',
        warehouse_id: at % 3 ? main : east,
        partner: at % 4 ? { kind: 'supplier', id } : undefined,
        remark: at % 3 ? '' : '送货单已核对',
        lines: enteredLines(shop, pick(2 + random(5))),
      })
      const loss = plan(call, 'out', {
        reason: at % 2 ? 'damage' : 'other',
        warehouse_id: main,
        remark: at % 2 ? '包装破损' : '样品领用',
        lines: enteredLines(
          shop,
          pick(1 + random(3), main).map(({ price: _price, ...line }) => line),
        ),
      })
      for (const doc of [delivery, loss]) {
        if (at === 4) cancel(doc)
        else if (at < 7) move(call, doc)
      }
    }

    const staff = { buyer_id: shop.staff[0].manage_id, buyer_name: shop.staff[0].true_name }
    for (const [at, hours] of [400, 210, 120, 70, 30, 3].entries()) {
      const call = callAt(hours)
      transferHandlers.addTransfer(
        {
          basic: { ...staff, remark: '', out_warehouse_id: main, in_warehouse_id: east },
          image: [],
          item_info: pick(2 + random(4), main) as never,
        },
        call,
      )
      const { transfer_sn, lines } = shop.transfers.at(-1)!
      if (at === 1) transferHandlers.cancelTransfer({ transfer_sn }, call)
      else if (at < 5) transferHandlers.transferOutStock({ transfer_sn }, call)
      const arrived = lines.map(({ transfer_item_id, item_sku_id, entered }, line) => ({
        transfer_item_id,
        item_id: 0,
        item_sku_id,
        total: subtract(entered!.total, quantity(line ? 0 : 1)),
      }))
      if (at === 0 || at === 3) transferHandlers.transferInStock({ transfer_sn, item_list: arrived }, callAt(hours - 20))
      if (at === 2) transferHandlers.transferInvalid({ transfer_sn }, call)
    }

    for (const [at, hours] of [260, 140, 48, 4].entries()) {
      const call = callAt(hours)
      const { supplier_id } = shop.suppliers[random(shop.suppliers.length)]
      const item_info = pick(2 + random(4)).map(({ item_id, item_sku_id, total }) => ({ item_id, item_sku_id, total: multiply(total, 10) }))
      replenishHandlers.addReplenish({ basic: { ...staff, warehouse_id: main, supplier_id, remark: '' }, image: [], item_info }, call)
      const { replen_sn } = shop.replenishments.at(-1)!
      if (at === 0) replenishHandlers.replenishExamine({ replen_sn }, call)
      if (at === 1) replenishHandlers.cancelReplenish({ replen_sn }, call)
    }

    for (const [at, hours] of [600, 340, 180, 90, 40, 4].entries()) {
      const call = callAt(hours)
      const held = shop.batches.filter((row) => row.warehouse_id === main && Number(row.stock) > 5)
      const rows: Stock[] | Batch[] = held.length ? held : shop.stock.filter((row) => row.warehouse_id === main && Number(row.stock) > 5)
      const counted = rows
        .slice(at * 9, at * 9 + 3 + at)
        .map((row, line) => ({ ...row, total: quantity(Number(row.stock) + (line % 3) - 1) }))
      if (!counted.length) continue
      const made = createCount(call, main, counted)
      if (at === 2) made.status = CountStatus.cancelled
      else if (at < 4) reviewCount(call, made)
    }
  })
}

import { expect, test } from 'vitest'
import { compare, money, multiply, quantity, roundMoney, subtract, sum } from '@/common/money'
import { audit } from '../audit'
import { seededRandom } from '../random'
import { batchesAt, stockAt, stockOf } from '../ledger/stock'
import { seed } from '../seed'
import { localTime } from '../world'
import { Refusal, type Call } from '../handlers'
import { createCount, reviewCount } from './counts'
import { putinHandlers } from './putin'
import { putoutHandlers } from './putout'
import { transferHandlers } from './transfers'

const world = seed()
const [shop] = world.shops
const call: Call = { world, shop, staff: shop.staff[0], token: '', now: localTime() }

test('two counts of the same goods correct the stock only once', () => {
  const place = {
    warehouse_id: shop.warehouses[0].warehouse_id,
    item_sku_id: shop.goods.find((row) => row.unit_type === 1)!.sku[0].item_sku_id,
  }
  const before = shop.info.is_stock_batch_status
  shop.info.is_stock_batch_status = 0
  const held = Number(stockAt(shop, place)!.stock)
  const [first, second] = [1, 2].map(() => createCount(call, place.warehouse_id, [{ ...place, total: quantity(held + 2) }]))
  reviewCount(call, first)
  expect(second.lines).toMatchObject([{ before_total: held + 2, total: held + 2 }])
  reviewCount(call, second)
  expect([Number(stockAt(shop, place)!.stock), audit(shop)]).toEqual([held + 2, []])
  shop.info.is_stock_batch_status = before
})

test('without a chosen warehouse, goods show their stock in all warehouses together', () => {
  const { title, sku } = shop.goods.find((row) => row.unit_type === 1 && stockOf(shop, row.sku[0].item_sku_id).length > 1)!
  const all = sum(stockOf(shop, sku[0].item_sku_id), (row) => row.stock)
  const found = putinHandlers.stockItemList({ supplier_id: '', warehouse_id: '', name: title, page: 1, limit: 1 }, call)
  expect(found).toMatchObject({ data: { list: [{ item_sku_id: sku[0].item_sku_id, stock: all }] } })
})

test('goods that are taken out are valued at cost, whatever price was sent', () => {
  const [{ warehouse_id }] = shop.warehouses
  const { item_id, sku } = shop.goods.find((row) => row.unit_type === 1)!
  const [{ item_sku_id }] = sku
  const line = { item_id, item_sku_id, type_unit: 1, total: quantity(2), price: money(999), total_fee: money(1998) }
  putoutHandlers.addStockOut(
    { basic: { warehouse_id, buyer_id: 1, remark: '', intype: '5' } as never, image: [], item_info: [line] as never },
    call,
  )
  const { stock_sn } = shop.stockDocs.at(-1)!
  putoutHandlers.examineStockOut({ stock_sn }, call)
  const price = roundMoney(stockAt(shop, { warehouse_id, item_sku_id })!.price)
  expect(putoutHandlers.stockoutInfo({ stock_sn }, call)).toMatchObject({ stock_item: [{ price, total_fee: multiply(price, 2) }] })
})

test('stock equals the sum of its movements, in whatever order documents are reviewed, edited and voided', () => {
  shop.info.exceed_inventory_stockout = 0
  const random = seededRandom(7)
  const any = <T>(rows: T[]) => rows[random(rows.length)]
  const places = shop.warehouses.map((row) => row.warehouse_id)
  const goods = shop.goods.filter((row) => row.unit_type === 1).slice(0, 4)
  const lines = (inBatches = true) =>
    [any(goods), any(goods)].map(({ item_id, sku }, line) => {
      const total = quantity(1 + random(5))
      return {
        item_id,
        item_sku_id: sku[0].item_sku_id,
        type_unit: 1 + random(2),
        total,
        ...(line && inBatches && { stock_batch_sn: any(['甲', '乙']), production_time: '2026-12-01', maturity_time: '2097-06-01' }),
      }
    }) as never
  const head = () => ({ warehouse_id: any(places), buyer_id: 1, remark: '' })
  const any_sn = (way: 'in' | 'out') => ({ stock_sn: any(shop.stockDocs.slice(-30).filter((doc) => doc.way === way))?.stock_sn ?? '' })
  const transfer = () => any(shop.transfers.slice(-5))

  /** Returns the stock that belongs to no batch. */
  const loose = (place: { warehouse_id: number; item_sku_id: number }) =>
    subtract(
      stockAt(shop, place)?.stock,
      sum(batchesAt(shop, place), (batch) => batch.stock),
    )
  const counted = (place: { warehouse_id: number; item_sku_id: number }) => {
    const { inventory_batch_id, stock } = any([{ inventory_batch_id: undefined, stock: loose(place) }, ...batchesAt(shop, place)])
    return { item_sku_id: place.item_sku_id, inventory_batch_id, stock, total: quantity(Math.max(0, Number(stock) + random(5) - 2)) }
  }

  const steps = [
    () => {
      const place = { warehouse_id: any(places), item_sku_id: any(goods).sku[0].item_sku_id }
      createCount(call, place.warehouse_id, [counted(place)])
    },
    () => reviewCount(call, any(shop.counts.slice(-5))),
    () => putinHandlers.addPutinStock({ basic: { ...head(), intype: 2, supplier_id: '' }, image: [], item_info: lines() }, call),
    () => putoutHandlers.addStockOut({ basic: { ...head(), intype: '3' } as never, image: [], item_info: lines() }, call),
    () =>
      transferHandlers.addTransfer(
        {
          basic: { remark: '', buyer_id: 1, buyer_name: '', out_warehouse_id: any(places), in_warehouse_id: any(places) },
          image: [],
          item_info: lines(false),
        },
        call,
      ),
    ...(
      [
        putinHandlers.examinePutinStock,
        putinHandlers.examinePutinStock,
        putinHandlers.cancelPutinStock,
        putinHandlers.deletePutinStock,
      ] as const
    ).map((step) => () => step(any_sn('in'), call)),
    ...(
      [
        putoutHandlers.examineStockOut,
        putoutHandlers.examineStockOut,
        putoutHandlers.cancelAddStockOut,
        putoutHandlers.deleteStockOut,
      ] as const
    ).map((step) => () => step(any_sn('out'), call)),
    () => putinHandlers.editStockInfo({ ...any_sn('in'), item_info: lines() }, call),
    ...(
      [
        transferHandlers.transferOutStock,
        transferHandlers.transferOutStock,
        transferHandlers.transferInvalid,
        transferHandlers.cancelTransfer,
      ] as const
    ).map((step) => () => step(transfer(), call)),
    ...Array.from({ length: 3 }, () => () => {
      const { transfer_sn, lines } = transfer()
      return transferHandlers.transferInStock(
        { transfer_sn, item_list: lines.map((line) => ({ ...line, item_id: 0, total: quantity(random(7)) })) },
        call,
      )
    }),
  ]
  let done = 0
  for (let turn = 0; turn < 1500; turn++) {
    try {
      any(steps)()
      done++
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
    }
    if (turn % 20) continue
    expect(audit(shop)).toEqual([])
    for (const { sku } of goods)
      for (const warehouse_id of places)
        expect(compare(loose({ warehouse_id, item_sku_id: sku[0].item_sku_id }), 0)).toBeGreaterThanOrEqual(0)
  }
  expect(done).toBeGreaterThan(150)
  expect(shop.transfers.filter((row) => row.status === 3 || row.status === -2).length).toBeGreaterThan(10)
  expect(audit(shop)).toEqual([])
})

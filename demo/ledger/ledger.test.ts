import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import { audit } from '../audit'
import { seed } from '../seed'
import { localTime } from '../world'
import { balance, offset, pay, paymentsOf, post, setCharge, statement, unpaidOf, voidBill } from './money'
import { arrivingLines, batchesAt, enteredLines, hold, move, moveNow, movesOf, plan, stockAt, undoMove } from './stock'

const world = seed()
const shop = world.shops[0]
const context = { world, shop, staff: shop.staff[0], now: localTime() }
const [main, , east] = shop.warehouses.map((row) => row.warehouse_id)
/** Goods that also come in boxes of `assist1_bsoperation` base units. */
const goods = shop.goods.find((row) => row.unit_type === 1 && row.sku.length === 1)!
const { item_sku_id } = goods.sku[0]
const at = (warehouse_id: number) => stockAt(shop, { warehouse_id, item_sku_id })
const ours = (warehouse_id: number) =>
  batchesAt(shop, { warehouse_id, item_sku_id }).filter((row) => ['A', 'B'].includes(row.stock_batch_sn))
const batches = (warehouse_id: number) => ours(warehouse_id).map((row) => [row.stock_batch_sn, row.stock])
const receive = (lines: object[], warehouse_id = main) =>
  move(
    context,
    plan(context, 'in', {
      reason: 'purchase',
      warehouse_id,
      lines: enteredLines(
        shop,
        lines.map((line) => ({ item_sku_id, ...line })),
      ),
    }),
  )
const empty = (warehouse_id: number) => {
  const total = at(warehouse_id)?.stock ?? quantity(0)
  if (Number(total)) moveNow(context, 'out', [{ warehouse_id, item_sku_id, total }], { reason: 'damage' })
}

test('a purchased carton enters stock in base units at the price per unit, a gift at price 0', () => {
  empty(main)
  goods.assist1_bsoperation = quantity(4)
  receive([{ type_unit: 2, total: 1, price: 108 }])
  expect(at(main)).toMatchObject({ stock: 4, price: 27 })
  receive([{ total: 4, price: 0 }])
  expect(at(main)).toMatchObject({ stock: 8, price: 13.5 })
  expect(movesOf(shop, item_sku_id)[0]).toMatchObject({ way: 'in', intype: 0, total: 4, price: 0 })
  for (const line of [
    { total: 0 },
    { total: -1 },
    { total: 2, type_unit: 4 },
    { total: 2, price: 5, total_fee: 11 },
    { total: 2, price: -5 },
  ]) {
    expect(() => enteredLines(shop, [{ item_sku_id, ...line } as never]), JSON.stringify(line)).toThrow()
  }
})

test('goods leave from the batch that expires first, and keep their batches in a transfer', () => {
  shop.info.exceed_inventory_stockout = 0
  empty(main)
  empty(east)
  receive([
    { total: 10, stock_batch_sn: 'B', maturity_time: '2097-03-01' },
    { total: 10, stock_batch_sn: 'A', maturity_time: '2097-02-01' },
  ])
  receive([{ total: 5, stock_batch_sn: 'A', maturity_time: '2097-02-01' }])
  const held = [
    ['A', 15],
    ['B', 10],
  ]
  expect(batches(main)).toEqual(held)

  const [left] = moveNow(context, 'out', [{ warehouse_id: main, item_sku_id, total: quantity(18) }], { reason: 'transfer' })
  move(context, plan(context, 'in', { reason: 'transfer', warehouse_id: east, lines: arrivingLines(shop, left.lines[0], quantity(17)) }))
  expect([batches(main), batches(east)]).toEqual([
    [
      ['A', 0],
      ['B', 7],
    ],
    [
      ['A', 15],
      ['B', 2],
    ],
  ])
  undoMove(context, left)
  expect([batches(main), at(main)!.stock]).toEqual([held, 25])
  expect(() => undoMove(context, left)).toThrow()

  const [, second] = ours(main)
  const take = (total: number, inventory_batch_id?: number) =>
    moveNow(context, 'out', [{ warehouse_id: main, item_sku_id, total: quantity(total), inventory_batch_id }], { reason: 'other' })
  expect(() => take(26)).toThrow(
    expect.objectContaining({
      msg: [expect.objectContaining({ item_title: goods.title, error_msg: `库存不足，仅剩25${goods.unit_name}` })],
    }),
  )
  expect(() => take(11, second.inventory_batch_id)).toThrow()
  take(8, second.inventory_batch_id)
  expect(batches(main)).toEqual([
    ['A', 15],
    ['B', 2],
  ])
  // A line without a batch takes nothing from the batch that another line names.
  const [first] = ours(main)
  const lines = [{ total: quantity(14) }, { total: quantity(3), inventory_batch_id: first.inventory_batch_id }]
  moveNow(
    context,
    'out',
    lines.map((line) => ({ ...line, warehouse_id: main, item_sku_id })),
    { reason: 'other' },
  )
  expect(batches(main)).toEqual([
    ['A', 0],
    ['B', 0],
  ])
  expect(audit(shop)).toEqual([])
})

test('arriving goods first make up for negative stock, and a line that names a batch takes from it first', () => {
  shop.info.exceed_inventory_stockout = 1
  empty(main)
  const take = (total: number, more: object = {}) =>
    moveNow(context, 'out', [{ warehouse_id: main, item_sku_id, total: quantity(total), ...more }], { reason: 'other' })
  take(10)
  receive([{ total: 30, stock_batch_sn: 'B', maturity_time: '2097-03-01' }])
  expect([at(main)!.stock, batches(main)]).toEqual([
    20,
    [
      ['A', 0],
      ['B', 20],
    ],
  ])
  receive([{ total: 5, stock_batch_sn: 'A', maturity_time: '2097-02-01' }])
  take(3, { stock_batch_sn: 'B' })
  expect(batches(main)).toEqual([
    ['A', 5],
    ['B', 17],
  ])
  take(19, { stock_batch_sn: 'B' })
  expect(batches(main)).toEqual([
    ['A', 3],
    ['B', 0],
  ])
  expect(() => take(1, { stock_batch_sn: 'C' })).toThrow(`${goods.title}没有批次C`)
  expect(audit(shop)).toEqual([])
  shop.info.exceed_inventory_stockout = 0
})

test('the price of weighed goods in boxes is per box in the warehouse, but per base unit for customers', () => {
  const boxed = shop.goods.find((row) => row.unit_type === 2)!
  const lines = (byWeight?: boolean) =>
    enteredLines(shop, [{ item_sku_id: boxed.sku[0].item_sku_id, type_unit: 4, total: quantity(2), price: money(25.2) }], byWeight)
  boxed.assist_bsoperation = quantity(8)
  expect([lines(), lines(true)]).toMatchObject([
    [{ total: 16, price: 3.15, entered: { total_fee: 50.4 } }],
    [{ price: 25.2, entered: { total_fee: 403.2 } }],
  ])
})

test('reserved goods count as locked until they are released', () => {
  const order = { kind: 'transfer', id: 1 } as const
  hold(context, order, [{ warehouse_id: main, item_sku_id, total: quantity(3) }])
  const locked = Number(at(main)!.locked)
  hold(context, order)
  expect([Number(at(main)!.locked), audit(shop)]).toEqual([locked - 3, []])
})

const customer = { kind: 'customer', id: shop.customers.find((row) => !Number(row.advance))!.wholesaler_id } as const
const supplier = { kind: 'supplier', id: 1 } as const
const deposit = () => Number(balance(shop, { account: 'advance', partner: customer }))
const cash = (amount: number) => ({ payment_method_id: 3, money: money(amount) })

test('one payment by two methods is split between two purchases, and voiding it restores the debt', () => {
  const [first, second] = [1, 2].map((id) => ({ kind: 'purchase', id }) as const)
  setCharge(context, supplier, first, money(100))
  setCharge(context, supplier, second, money(50))
  const bill = pay(context, supplier, [first, second], {
    parts: [cash(90), { payment_method_id: 4, account_id: 7, money: money(30) }],
    discount: money(10),
  })
  expect([bill.way, unpaidOf(shop, first), unpaidOf(shop, second)]).toEqual(['out', 0, 20])
  expect(paymentsOf(shop, first).map((row) => [row.cause, row.amount, row.account_id])).toEqual([
    ['money', 10, 7],
    ['money', 90, undefined],
  ])
  expect(statement(shop, supplier, `${context.now.slice(0, 7)}-01`, context.now)).toMatchObject({ opening: 0, closing: 20 })
  voidBill(context, bill)
  expect([balance(shop, { account: 'debt', partner: supplier }), audit(shop)]).toEqual([150, []])
})

test('a return first pays what its order still owes, and only the rest can be refunded', () => {
  const [back, order] = [
    { kind: 'return', id: 1 },
    { kind: 'purchase', id: 3 },
  ] as const
  setCharge(context, customer, order, money(50))
  setCharge(context, customer, back, money(-80))
  expect([offset(context, customer, back, order), unpaidOf(shop, order), unpaidOf(shop, back)]).toEqual([50, 0, -30])
  expect(() => pay(context, customer, [back], { parts: [cash(30.01)] })).toThrow('退款金额不能大于待退金额')
  const bill = pay(context, customer, [back], { parts: [cash(20), { payment_method_id: 1, money: money(10) }] })
  expect([bill.way, unpaidOf(shop, back), deposit()]).toEqual(['out', 0, 10])
})

test('paying the whole debt settles all documents, with returns and the opening debt included', () => {
  const [order, back, later] = [
    { kind: 'purchase', id: 105 },
    { kind: 'return', id: 105 },
    { kind: 'purchase', id: 106 },
  ] as const
  const { wholesaler_id: id } = shop.customers.find((row) => !shop.postings.some(({ partner }) => partner.id === row.wholesaler_id))!
  const customer = { kind: 'customer', id } as const
  const [owes, deposit] = (['debt', 'advance'] as const).map((account) => () => balance(shop, { account, partner: customer }))
  post(context, [{ partner: customer, account: 'debt', cause: 'opening', amount: money(40) }])
  setCharge(context, customer, order, money(500))
  setCharge(context, customer, back, money(-200))
  pay(context, customer, [], { parts: [cash(340)] })
  expect([owes(), unpaidOf(shop, order), unpaidOf(shop, back), deposit()]).toEqual([0, 0, 0, 0])
  const period = [`${context.now.slice(0, 7)}-01`, context.now] as const
  expect(statement(shop, customer, ...period)).toMatchObject({ opening: 0, closing: 0 })

  setCharge(context, customer, later, money(100))
  setCharge(context, customer, back, money(-230))
  pay(context, customer, [later], { parts: [cash(60)] })
  expect([owes(), unpaidOf(shop, later)]).toEqual([10, 40])
  pay(context, customer, [later], { parts: [cash(10)] })
  expect([owes(), unpaidOf(shop, later), unpaidOf(shop, back)]).toEqual([0, 0, 0])
  setCharge(context, customer, back, money(-250))
  pay(context, customer, [], { parts: [cash(5)] })
  expect([owes(), deposit()]).toEqual([-20, 5])
  expect(audit(shop)).toEqual([])
})

test("a payment for an order can't exceed its debt or the customer's deposit, and a discount never becomes a deposit", () => {
  const order = { kind: 'purchase', id: 4 } as const
  setCharge(context, customer, order, money(100))
  const refused = [
    { parts: [] },
    { parts: [cash(-5)] },
    { parts: [cash(120), cash(-20)] },
    { parts: [cash(100.01)] },
    { parts: [cash(0.001)] },
    { parts: [{ payment_method_id: 1, money: money(10.01) }] },
    { parts: [6, 6].map((amount) => ({ payment_method_id: 1, money: money(amount) })) },
  ]
  for (const payment of refused) expect(() => pay(context, customer, [order], payment), JSON.stringify(payment)).toThrow()
  const bill = pay(context, customer, [order], { parts: [{ payment_method_id: 1, money: money(10) }, cash(80)], discount: money(10) })
  expect([bill.way, unpaidOf(shop, order), deposit()]).toEqual(['in', 0, 0])
  setCharge(context, customer, order, money(0))
  expect([unpaidOf(shop, order), deposit(), audit(shop)]).toEqual([0, 90, []])
})

test('if a paid order gets cheaper, the difference becomes a deposit, which pays if it gets dearer again', () => {
  const order = { kind: 'purchase', id: 5 } as const
  const held = deposit()
  const costs = (due: number) => {
    setCharge(context, customer, order, money(due))
    return [Number(unpaidOf(shop, order)), deposit() - held]
  }
  costs(1000)
  const [first] = [600, 400].map((amount) => pay(context, customer, [order], { parts: [cash(amount)] }))
  expect([costs(700), costs(755), costs(1100), costs(300)]).toEqual([
    [0, 300],
    [0, 245],
    [100, 0],
    [0, 700],
  ])
  // After the first payment is voided, the second one pays for the order alone.
  voidBill(context, first)
  expect([Number(unpaidOf(shop, order)), deposit() - held]).toEqual([0, 100])
  const other = { kind: 'purchase', id: 6 } as const
  setCharge(context, customer, other, money(deposit() - 20))
  pay(context, customer, [other], { parts: [{ payment_method_id: 1, money: money(deposit() - 20) }] })
  expect([costs(400), audit(shop)]).toEqual([[80, -held], []])
})

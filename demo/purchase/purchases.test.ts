import { expect, test } from 'vitest'
import { add, money, quantity, toNumber, type Money } from '@/common/money'
import type { Cost } from '@/features/purchase/costs'
import { asReturned, newLine } from '@/features/purchase/purchaseReturn.api'
import { audit } from '../audit'
import { balance, unpaidOf } from '../ledger/money'
import { stockAt } from '../ledger/stock'
import { seed } from '../seed'
import type { Call } from '../handlers'
import { stockDetails } from '../stock/inventory'
import { localTime } from '../world'
import { purchaseRef, returnRef, supplierRef } from './debts'
import { purchaseHandlers as on } from './purchases'
import { returnHandlers as returns } from './returns'

const world = seed()
const [shop] = world.shops
const call: Call = { world, shop, staff: shop.staff[0], token: '', now: localTime() }
const [supplier] = shop.suppliers
const [{ warehouse_id }] = shop.warehouses
const {
  item_id,
  sku: [{ item_sku_id }],
} = shop.goods.find((row) => row.supplier_list.some((own) => own.supplier_id === supplier.supplier_id) && !row.shelf_life)! ?? shop.goods[0]

const line = {
  item_id,
  item_sku_id,
  type_unit: 1,
  total: quantity(10),
  price: money(3.33),
  total_fee: money(33.35),
  is_gift: -1 as const,
  cost_price: money(3),
}
const basic = {
  buyer_id: call.staff.manage_id,
  supplier_id: supplier.supplier_id,
  warehouse_id,
  accounting_date: '2027-01-05',
  remark: '',
  total_money: money(33.35),
}

function create(more = {}) {
  on.purchaseCreate({ basic: { ...basic, ...more }, image: [], item_info: [line] }, call)
  return shop.purchases.at(-1)!
}
const bank = (amount: Money | number) => ({ offline_money: money(amount), payment_method_id: 4, account_id: 2, payment_date: '' })
const arrival = (purchase_item_id: number, count: number, asked: number, costs: Cost[] = [], extra = 0) => ({
  warehouse_id,
  fee_allocation: costs,
  item_info: [
    {
      purchase_item_id,
      wait_total: quantity(count),
      price: money((asked + extra) / count),
      total_fee: money(asked + extra),
      original_price: money(asked / count),
      original_total_fee: money(asked),
    },
  ],
})

test('stock and debts are correct at every step of a purchase, from its approval to the return', () => {
  const made = create()
  const {
    purchase_sn,
    lines: [{ purchase_item_id }],
  } = made
  const open = () => toNumber(unpaidOf(shop, purchaseRef(made)))
  const before = Number(stockAt(shop, { warehouse_id, item_sku_id })?.stock ?? 0)
  const prepaid = () => toNumber(balance(shop, { account: 'advance', partner: supplierRef(made) }))
  const held = prepaid()
  const steps: [step: string, act: () => unknown, open: number][] = [
    ['before its approval nothing is owed', () => {}, 0],
    ['from then on all of it', () => on.purchaseExamine({ purchase_sn, status: '2' }, call), 33.35],
    ['paid before it comes', () => on.purchaseReceivablesAdd({ purchase_sn, ...bank(18) }, call), 15.35],
    ['taken back, the money is prepaid', () => on.purchaseExamine({ purchase_sn, status: '1' }, call), 0],
    ['and approved again, it pays for it again', () => on.purchaseExamine({ purchase_sn, status: '2' }, call), 15.35],
    // 4 came for 12.00 and 5.00 of freight that the shop pays itself; 6 are still owed as ordered
    [
      'a part comes',
      () =>
        on.purchaseStockItem(
          {
            purchase_sn,
            status: 3,
            ...arrival(purchase_item_id, 4, 12, [{ allocation_type: 2, allocation_fee: money(5), settlement_type: 1, remark: '' }], 5),
          },
          call,
        ),
      14.01,
    ],
    [
      'the last of it, with a rebate',
      () =>
        on.purchaseStockItem(
          {
            purchase_sn,
            status: 4,
            ...arrival(purchase_item_id, 5, 15, [{ allocation_type: 1, allocation_fee: money(-2), settlement_type: 2, remark: '' }], -2),
          },
          call,
        ),
      7,
    ],
    [
      'paid from the prepaid account',
      () => on.purchaseReceivablesAdd({ purchase_sn, advance_money: '2', payment_method_id: '', account_id: '', payment_date: '' }, call),
      5,
    ],
  ]
  for (const [step, act, expected] of steps) {
    act()
    expect([step, open(), audit(shop)]).toEqual([step, expected, []])
  }
  expect(prepaid()).toBe(held - 2)
  expect(Number(stockAt(shop, { warehouse_id, item_sku_id })!.stock)).toBe(before + 9)
  // The last purchase price includes neither freight nor rebate.
  expect(
    toNumber(
      (on.purchaseInfo({ purchase_sn }, call) as { purchase_item: { last_purchase_price: Money }[] }).purchase_item[0].last_purchase_price,
    ),
  ).toBe(3)

  // ——— 4 of the 9 go back: 5.00 pay what is open, the rest is refunded ———
  const rows = asReturned(returns.getPurchaseItems({ purchase_id: made.purchase_id }, call) as Parameters<typeof asReturned>[0])
  expect(toNumber(rows[0].returnable)).toBe(9)
  const head = {
    accounting_date: '2027-01-06',
    supplier_id: supplier.supplier_id,
    warehouse_id,
    purchase_id: made.purchase_id,
    purchase_sn,
    receiver_name: '',
    receiver_mobile: '',
    receiver_address: '',
    address: '',
    remark: '',
    type: 2 as const,
  }
  const give = (count: number) =>
    returns.addPurchaseReturn(
      {
        basic: head,
        image: [],
        item_info: [{ ...newLine(rows[0]), return_total: quantity(count), stock_price: money(3), total_fee: money(3 * count) }],
      },
      call,
    )
  expect(() => give(10)).toThrow('最多还可退9')
  give(4)
  const back = shop.purchaseReturns.at(-1)!
  expect(() => give(6)).toThrow('最多还可退5')
  returns.purchaseReturnCheck(
    { remark: '', purchase_return_sn: back.purchase_return_sn, purchase_return_id: back.purchase_return_id },
    call,
  )
  expect([open(), toNumber(unpaidOf(shop, returnRef(back))), audit(shop)]).toEqual([0, -7, []])
  returns.payPurchaseReturn(
    {
      purchase_return_sn: back.purchase_return_sn,
      advance_money: '3',
      offline_money: '4',
      discount_money: '',
      payment_method_id: 4,
      account_id: 2,
      account_name: '',
      add_time: '',
      cover: [],
      content: '',
    },
    call,
  )
  expect([toNumber(unpaidOf(shop, returnRef(back))), prepaid(), audit(shop)]).toEqual([0, held + 1, []])
})

test("a purchase return proposes the supplier's price without freight, and the batch that came in", () => {
  const goods = shop.goods.find((row) => row.shelf_life && row.unit_type === 1)!
  const size = Number(goods.assist1_bsoperation)
  const [milk] = goods.sku
  const bought = {
    ...line,
    item_id: goods.item_id,
    item_sku_id: milk.item_sku_id,
    type_unit: 2,
    price: money(25.92),
    total_fee: money(259.2),
  }
  on.purchaseCreate({ basic: { ...basic, total_money: money(518.4) }, image: [], item_info: [bought, bought] }, call)
  const made = shop.purchases.at(-1)!
  const { purchase_id, purchase_sn, lines } = made
  on.purchaseExamine({ purchase_sn, status: '2' }, call)
  const freight: Cost = { allocation_type: 2, allocation_fee: money(5), settlement_type: 2, remark: '' }
  const dates = { stock_batch_sn: '甲', production_time: '2027-1-1', maturity_time: '2027-1-8' }
  const other = { item_sku_id: milk.item_sku_id, warehouse_id: shop.warehouses[1].warehouse_id }
  const comes = (to: number, came: ReturnType<typeof arrival>) =>
    on.purchaseStockItem({ purchase_sn, status: 3, ...came, warehouse_id: to, item_info: [{ ...came.item_info[0], ...dates }] }, call)
  comes(other.warehouse_id, arrival(lines[0].purchase_item_id, 2, 40, [freight], 5))
  comes(other.warehouse_id, arrival(lines[0].purchase_item_id, 1, 23))

  const proposed = () => asReturned(returns.getPurchaseItems({ purchase_id }, call) as Parameters<typeof asReturned>[0])
  const inBoxes = Number((Number(stockAt(shop, other)!.stock) / size).toFixed(2))
  expect(proposed()).toMatchObject([
    { price: 21, total: 3, inventory_stock: inBoxes, ...dates, production_time: '2027-01-01', maturity_time: '2027-01-08' },
  ])
  const batch = shop.batches.find((row) => row.inventory_batch_id === proposed()[0].inventory_batch_id)!
  const all = batch.stock
  batch.stock = quantity(Number(all) - 1)
  expect(proposed()[0].inventory_batch_id, 'not all of it is left').toBeUndefined()
  batch.stock = all
  comes(warehouse_id, arrival(lines[1].purchase_item_id, 1, 23))
  expect(proposed()[0].inventory_batch_id, 'it may leave the other warehouse').toBeUndefined()
})

test.each([
  [12.5, 3.13],
  [12.49, 3.12],
])('a quarter of a box of %s is put in as %s base units, completes its purchase and can be returned', (size, moved) => {
  const goods = shop.goods.find((row) => row.unit_type === 1 && row.sku.length === 1 && row.assist1_unit_name)!
  goods.assist1_bsoperation = quantity(size)
  const place = { warehouse_id: shop.warehouses[2].warehouse_id, item_sku_id: goods.sku[0].item_sku_id }
  const has = () => toNumber(stockAt(shop, place)?.stock)
  const before = has()
  const box = { ...line, ...place, item_id: goods.item_id, type_unit: 2, total: quantity(0.25), price: money(100), total_fee: money(25) }
  on.purchaseCreate({ basic: { ...basic, ...place, total_money: money(25) }, image: [], item_info: [box] }, call)
  const made = shop.purchases.at(-1)!
  on.purchaseExamine({ purchase_sn: made.purchase_sn, status: '2' }, call)
  on.purchaseStockItem({ purchase_sn: made.purchase_sn, status: 3, ...arrival(made.lines[0].purchase_item_id, 0.25, 25), ...place }, call)
  expect([made.status, has()]).toEqual([4, toNumber(add(quantity(before), quantity(moved)))])

  const { purchase_id, purchase_sn, supplier_id } = made
  const head = { receiver_name: '', receiver_mobile: '', receiver_address: '', address: '', remark: '', accounting_date: '2027-01-06' }
  const back = asReturned(returns.getPurchaseItems({ purchase_id }, call) as never)
  returns.addPurchaseReturn(
    { basic: { ...head, ...place, type: 2, purchase_id, purchase_sn, supplier_id }, image: [], item_info: back.map(newLine) },
    call,
  )
  const { purchase_return_id, purchase_return_sn } = shop.purchaseReturns.at(-1)!
  returns.purchaseReturnCheck({ purchase_return_id, purchase_return_sn, remark: '' }, call)
  expect([has(), audit(shop)]).toEqual([before, []])
})

test('purchased goods count as in transit from the approval until the purchase is completed', () => {
  const made = create()
  const { purchase_sn, lines } = made
  // Without a warehouse, the figure covers all of them.
  const coming = () => [warehouse_id, 0].map((id) => Number(stockDetails(shop, { item_sku_id, warehouse_id: id }).transit_number))
  const before = coming()
  const steps = [
    () => on.purchaseExamine({ purchase_sn, status: '2' }, call),
    () => on.purchaseStockItem({ purchase_sn, status: 3, ...arrival(lines[0].purchase_item_id, 4, 12) }, call),
    () => on.purchaseStockItem({ purchase_sn, status: 4, ...arrival(lines[0].purchase_item_id, 5, 15) }, call),
  ]
  expect(steps.map((step) => (step(), coming().map((total, index) => total - before[index])))).toEqual([
    [10, 10],
    [6, 6],
    [0, 0],
  ])
})

test.each<[string, () => unknown, string]>([
  ['a wrong sum', () => create({ total_money: money(33.3) }), '采购总额不正确'],
  [
    'money before the approval',
    () => on.purchaseReceivablesAdd({ purchase_sn: create().purchase_sn, ...bank(1) }, call),
    '采购单审核后才能付款',
  ],
  [
    'a rebate account',
    () =>
      on.purchaseReceivablesAdd(
        { purchase_sn: approved().purchase_sn, cash_back_money: '5', payment_method_id: 2, account_id: '', payment_date: '' },
        call,
      ),
    '供应商没有返利账户',
  ],
  ['a batch run before the approval', () => on.purchaseBatchStock({ purchase_id: [create().purchase_id] }, call), '采购单还未审核'],
  [
    'a batch run without a warehouse',
    () => on.purchaseBatchStock({ purchase_id: [approved({ warehouse_id: '' }).purchase_id] }, call),
    '请选择入库仓库!',
  ],
  [
    'costs that are in no line',
    () => putIn(approved(), [{ allocation_type: 2, allocation_fee: money(5), settlement_type: 1, remark: '' }]),
    '分摊后的金额与费用不符',
  ],
])('a purchase refuses %s', (_, act, refusal) => expect(act).toThrow(refusal))

function approved(more = {}) {
  const made = create(more)
  on.purchaseExamine({ purchase_sn: made.purchase_sn, status: '2' }, call)
  return made
}
const putIn = ({ purchase_sn, lines: [{ purchase_item_id }] }: ReturnType<typeof create>, costs: Cost[]) =>
  on.purchaseStockItem({ purchase_sn, status: 4, ...arrival(purchase_item_id, 10, 30, costs) }, call)

import { beforeEach, expect, test } from 'vitest'
import { money, quantity, type Quantity } from '@/common/money'
import { audit } from '../audit'
import { goodsOf } from '../goods/records'
import { moveNow, stockOf as stockRows } from '../ledger/stock'
import { withBelow } from '../trees'
import { putOut, receive, ship } from '../shipping/shipments'
import { seed } from '../seed'
import { supplier } from '../server'
import type { Shop, World } from '../world'

const fresh = seed()
let world: World
let shop: Shop

beforeEach(() => {
  world = structuredClone(fresh)
  shop = world.shops[0]
  shop.staff.forEach((staff) => (world.sessions[staff.username] = staff.manage_id))
  world.sessions.other = world.shops[1].staff[0].manage_id
})

async function ask(path: string, body?: object, token = 'clerk') {
  const answer = await supplier(() => world).request(`/v3/manageApp${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { authorization: token, 'content-type': 'application/json' },
    body: body && JSON.stringify(body),
  })
  const reply = (await answer.json()) as { code: number; msg: any; data: any; merge?: boolean; order?: any }
  expect(shop.orders.length && audit(shop)).toEqual([])
  return reply
}

/** A customer without debts and orders, and goods in several units with plenty in stock. */
const customer = () =>
  shop.customers.find(
    (row) => row.status === 1 && !row.owed_since && !shop.orders.some((order) => order.wholesaler_id === row.wholesaler_id),
  )!
const goodsAt = (place: number) =>
  shop.goods.filter(
    (row) =>
      row.unit_type === 1 &&
      Number(row.purchase_price) > 2 &&
      shop.stock.some((stock) => stock.item_sku_id === row.sku[0].item_sku_id && Number(stock.stock) > 100),
  )[place]
const lineOf = (place: number, more: object = {}) => {
  const { sku, purchase_price } = goodsAt(place)
  return { item_sku_id: sku[0].item_sku_id, type_unit: 1, total: 3, price: purchase_price, is_gift: -1, ...more }
}

const form = (lines: object[] = [lineOf(0)], more: object = {}) => ({
  wholesaler_id: customer().wholesaler_id,
  item_info: JSON.stringify(lines),
  accounting_date: '2024-01-05',
  invoice_type: 0,
  is_invoice: 0,
  discount_money: '',
  ship_money: 10,
  ship_mode: 1,
  ship_style: 2,
  receiver_name: '李',
  receiver_mobile: '13800000000',
  receiver_address: '五一大道1号',
  receiver_remark: '',
  sync_wholesaler_address: -1,
  field_list: { order_field_2: '1' },
  carry_id: '',
  consignee_name: '',
  consignee_mobile: '',
  create_manage_id: shop.staff[1].manage_id,
  create_manage_name: '',
  ...more,
})

const isFresh = (category_id: number) => {
  const { category_id: fresh } = shop.categories.find((row) => row.name === '生鲜' && !row.parent_id)!
  return withBelow(shop.categories, 'category_id', [fresh]).includes(category_id)
}
const orderOf = (id: number) => shop.orders.find((row) => row.order_id === id)!
const stockOf = (place: number) =>
  shop.stock.filter((row) => row.item_sku_id === goodsAt(place).sku[0].item_sku_id).reduce((sum, row) => sum + Number(row.stock), 0)

test("the demo's initial data passes the audit and has orders in every status", () => {
  expect(world.shops.flatMap(audit)).toEqual([])
  const states = new Set(shop.orders.map((order) => order.status))
  expect([...states].sort((a, b) => a - b)).toEqual([-20, -10, 10, 20, 30, 40, 50])
})

test('the server calculates the total of an order itself, whatever total was sent', async () => {
  const lines = [lineOf(0, { price: 0.1, total: 3, total_fee: 0.3 }), lineOf(1, { price: 100, total: 2 }), lineOf(2, { is_gift: 1 })]
  const { data } = await ask(
    '/order/orderCreate',
    form(lines, { discount_money: '0.05', is_invoice: 1, invoice_type: '1', total_payed: 1 }),
  )
  const { data: order } = await ask(`/order/show?order_id=${data.order_id}`)
  // 200.30 of goods with 3 % tax
  expect(order).toMatchObject({ status: 10, tax_fee: 6.01, total_payed: 216.26, unpaid_money: 216.26, finance_status: 1, mark_status: 1 })
  expect(order.order_sn).toMatch(/^DD-\d{8}-\d{4}$/)
  expect(shop.shipBills.filter((bill) => bill.order_id === data.order_id)).toHaveLength(1)
  expect(shop.logs.at(-1)).toMatchObject({ doc: { id: data.order_id }, true_name: '赵一鸣' })
})

test("an order can't skip a status, and only a voided order can be deleted", async () => {
  const { order_id } = (await ask('/order/orderCreate', form())).data
  const go = async (path: string) => (await ask(path, { order_id })).code === 0 && orderOf(order_id).status
  expect(await go('/order/financeCheck')).toBe(false)
  expect(await go('/order/orderCheck')).toBe(20)
  expect(await go('/order/orderCheck')).toBe(false)
  expect(await go('/order/orderInvalid')).toBe(false)
  expect(await go('/order/financeCheck')).toBe(30)
  expect(await go('/order/orderBack')).toBe(10)
  expect((await ask('/order/batchDelete', { order_id: [order_id] })).code).not.toBe(0)
  expect(await go('/order/orderInvalid')).toBe(-20)
  expect((await ask('/order/batchDelete', { order_id: [order_id] })).code).toBe(0)
  expect(orderOf(order_id)).toBeUndefined()
})

test("voiding a completed order returns its goods to stock and its payment to the customer's deposit", async () => {
  const order = shop.orders.find((row) => row.status === 50 && row.finance_status === 3)!
  const { wholesaler_id, paid_money, lines } = order
  const held = () => shop.stock.filter((row) => row.item_sku_id === lines[0].item_sku_id).reduce((sum, row) => sum + Number(row.stock), 0)
  const deposit = () => Number(shop.customers.find((row) => row.wholesaler_id === wholesaler_id)!.advance)
  const before = [held(), deposit()]
  await ask('/order/orderInvalid', { order_id: order.order_id })
  expect([held(), deposit()]).toEqual([before[0] + Number(lines[0].unit_total), expect.closeTo(before[1] + Number(paid_money), 5)])
})

test('if a paid order gets cheaper, the difference becomes a deposit', async () => {
  const { order_id, wholesaler_id, total_payed, ship_money } = shop.orders.find(
    (row) => row.status === 40 && row.finance_status === 3 && Number(row.ship_money) === 10,
  )!
  const deposit = () => Number(shop.customers.find((row) => row.wholesaler_id === wholesaler_id)!.advance)
  const before = deposit()
  await ask('/order/shipMoney', { order_id, ship_money: 0 })
  const due = Number(total_payed) - Number(ship_money)
  expect([orderOf(order_id), deposit()]).toMatchObject([
    { total_payed: due, paid_money: due, unpaid_money: 0, finance_status: 3 },
    before + 10,
  ])
})

test('merging orders adds up lines with the same goods, at the newer price', async () => {
  const first = form([lineOf(0, { price: 10 }), lineOf(1, { price: 20 })])
  const { order_id } = (await ask('/order/orderCreate', first)).data
  const added = {
    ...first,
    is_invoice: 1,
    invoice_type: 1,
    finances_name: '周掌柜',
    item_info: JSON.stringify([lineOf(0, { price: 8, total: 1 }), lineOf(0, { price: 8, total: 2 })]),
    discount_money: 2,
  }
  const { merge, order } = await ask('/order/checkMerge', added)
  expect([merge, order.order_id]).toEqual([true, order_id])
  expect((await ask('/order/merge', { ...added, ...order })).data.order_id).toBe(order_id)
  // 6 × 8 + 3 × 20 + 3 % tax + 10 freight - 2 discount
  expect(orderOf(order_id)).toMatchObject({ total_payed: 119.24, count_item: 2, is_invoice: 1, invoice: { finances_name: '周掌柜' } })
  await ask('/order/orderCheck', { order_id })
  expect((await ask('/order/merge', { ...added, ...order })).msg).toBe('订单状态已变更，请刷新后重试')
})

test('merging orders keeps lines with different remarks or custom fields apart', async () => {
  const first = form([lineOf(0, { price: 10, field_list: [] }), lineOf(1, { remark: '切片' })])
  const { order_id } = (await ask('/order/orderCreate', first)).data
  const lines = [lineOf(0, { price: 10, field_list: {} }), lineOf(1), lineOf(0, { field_list: { item: '去皮' } })]
  await ask('/order/merge', { ...first, order_id, item_info: JSON.stringify(lines) })
  expect(orderOf(order_id).lines.map((line) => [Number(line.total), line.remark])).toEqual([
    [6, undefined],
    [3, '切片'],
    [3, undefined],
    [3, undefined],
  ])
})

test("changed settings don't affect the reduction and the tax rate of an existing order", async () => {
  shop.orderSettings.reductions = [{ reduction_order_money: money(100), reduction_money: money(10) }]
  const lines = [lineOf(0, { price: 50, total: 2 }), lineOf(1, { price: 5, total: 1 })]
  const { order_id } = (await ask('/order/orderCreate', form(lines, { is_invoice: 1, invoice_type: 1 }))).data
  const order = orderOf(order_id)
  const sums = () => [order.order_reduction_money, order.tax_fee, order.total_payed].map(Number)
  // 105 of goods with 3 % tax, 10 freight
  expect(sums()).toEqual([10, 3.15, 108.15])
  shop.orderSettings.reductions = []
  shop.orderSettings.invoice.invoice_config[1].tax_rate = '13.00'
  shop.orderSettings.invoice.item_have_tax = 1
  await ask('/order/editOrderManage', { order_id, create_manage_id: shop.staff[0].manage_id })
  expect(sums()).toEqual([10, 3.15, 108.15])
  const edit = async (total: number) =>
    ask('/order/orderEdit', { order_id, item_info: JSON.stringify([{ ...order.lines[0], total, total_fee: undefined }, order.lines[1]]) })
  await edit(3)
  expect(sums()).toEqual([10, 4.65, 159.65])
  await edit(1)
  expect(sums()).toEqual([0, 1.65, 66.65])
})

test('editing an order leaves the other lines as they are, even if their goods were changed or deleted', async () => {
  const [special] = shop.bargains
  Object.assign(special, { price: money(4), one_number: 0 })
  const inBoxes = shop.goods.find((row) => row.unit_type === 1 && row.assist1_unit_id && row.order_unit[1] === 1)!
  const box = { item_sku_id: inBoxes.sku[0].item_sku_id, type_unit: 2, total: 2, price: 30 }
  const first = { item_sku_id: special.item_sku_id, type_unit: special.type_unit, total: 3, price: 4, is_bargain: 1 }
  const { order_id } = (await ask('/order/orderCreate', form([first, box]))).data
  const order = orderOf(order_id)
  const before = structuredClone(order.lines)
  Object.assign(special, { price: money(9), one_number: 1, purchase_restriction: quantity(1) })
  inBoxes.assist1_bsoperation = quantity(Number(inBoxes.assist1_bsoperation) + 1)
  const edit = async (...lines: object[]) => (await ask('/order/orderEdit', { order_id, item_info: JSON.stringify(lines) })).msg
  expect(await edit(...order.lines, lineOf(0))).toBe('修改成功')
  expect(order.lines.slice(0, 2)).toMatchObject(before)
  expect(await edit({ ...order.lines[0], total: 4 }, order.lines[1])).toMatch(/限购1$/)
  shop.goods = shop.goods.filter((row) => row !== inBoxes)
  shop.bargains = []
  expect(await edit({ ...order.lines[0], total: 2 }, order.lines[1])).toBe('修改成功')
  expect(order.lines).toMatchObject([{ total: 2, price: 4, total_fee: 8 }, before[1]])
})

test('a line that was reassigned to a supplier stays there when the order is edited', async () => {
  const [line, other] = [lineOf(0, { total: 99_999 }), lineOf(1)]
  Object.assign(shop.info, { order_split_status: 1, order_split_type: ['1'], exceed_inventory_stockout: 1 })
  const { order_id } = (await ask('/order/orderCreate', form([line]))).data
  const order = orderOf(order_id)
  expect(order.lines[0].mark_status).toBe(2)
  const [{ supplier_id: split_value, supplier_name: split_value_name }] = shop.suppliers
  const { order_item_id } = order.lines[0]
  await ask('/order/reassign', { order_item_id, split_type: 2, split_value, split_value_name }, 'demo')
  const placed = { split_type: 2, split_value, mark_status: 1 }
  const edit = (total: number) =>
    ask('/order/orderEdit', { order_id, item_info: JSON.stringify([{ ...order.lines[0], total, total_fee: undefined }, other]) })
  await edit(99_999)
  expect(order.lines).toMatchObject([placed, { split_type: 1, mark_status: 1 }])
  await edit(100_000)
  expect(order.lines[0]).toMatchObject({ ...placed, mark_status: 2 })
})

test('editing an order is refused if a colleague has replaced its lines meanwhile', async () => {
  const { order_id } = (await ask('/order/orderCreate', form())).data
  const { data: lines } = await ask(`/order/orderItemShow?order_id=${order_id}`)
  const edited = (more: object) => JSON.stringify(lines.map((line: object) => ({ ...line, total: 5, total_fee: undefined, ...more })))
  const item_info = edited({})
  expect((await ask('/order/orderEdit', { order_id, item_info }, 'demo')).code).toBe(0)
  expect((await ask(`/order/orderItemShow?order_id=${order_id}`)).data).toMatchObject(
    lines.map(({ order_item_id }: { order_item_id: number }) => ({ order_item_id, total: 5 })),
  )
  expect((await ask('/order/orderEdit', { order_id, item_info: edited({ order_item_id: undefined }) }, 'demo')).code).toBe(0)
  expect((await ask('/order/orderEdit', { order_id, item_info })).msg).toBe('订单商品已被修改，请返回刷新后重试')
})

test('sorted goods have to be sorted again if their ordered quantity changes, but not if their price does', async () => {
  const goods = shop.goods.find(({ category_id, unit_type }) => unit_type !== 2 && isFresh(category_id))!
  const line = { item_sku_id: goods.sku[0].item_sku_id, type_unit: 1, total: 25, price: 4, is_gift: -1 }
  const { order_id } = (await ask('/order/orderCreate', form([line]))).data
  const edit = async (change: object) => {
    const { data } = await ask(`/order/orderItemShow?order_id=${order_id}`)
    const item_info = JSON.stringify([{ ...data[0], total_fee: undefined, ...change }])
    expect((await ask('/order/orderEdit', { order_id, item_info })).code).toBe(0)
  }
  const sort = (path: string, more = {}) => ask(path, { order_item_id: orderOf(order_id).lines[0].order_item_id, ...more }, 'demo')

  await sort('/fresh/manySorting', { revised_unit_total: 24, revised_total: 24 })
  await edit({ price: 5 })
  expect(orderOf(order_id).lines[0]).toMatchObject({ total: 24, total_fee: 120 })
  await sort('/fresh/resetSorting')
  expect(orderOf(order_id).lines[0]).toMatchObject({ total: 25, total_fee: 125 })

  await sort('/fresh/manySorting', { revised_unit_total: 24, revised_total: 24 })
  await edit({ total: 50 })
  expect((await sort('/fresh/resetSorting')).msg).toContain('还未分拣')
  expect(orderOf(order_id).lines[0]).toMatchObject({ total: 50, total_fee: 250 })
})

test('voided shipments still list goods that were removed from the order later', async () => {
  const order = shop.orders.findLast((row) => row.status === 30 && row.stock_status === 1 && row.lines.length > 1)!
  const [{ item_title }, ...others] = order.lines
  const { order_id } = order
  const shipped = async () => (await ask(`/order/shipList?order_id=${order_id}`, undefined, 'demo')).data
  await ask('/order/batchStock', { order_id: [order_id] }, 'demo')
  for (const { order_ship_id } of await shipped()) await ask('/order/invalidOrderShip', { order_ship_id }, 'demo')
  await ask('/order/orderBack', { order_id }, 'demo')
  expect((await ask('/order/orderEdit', { order_id, item_info: JSON.stringify(others) }, 'demo')).code).toBe(0)
  expect(JSON.stringify(await shipped())).toContain(item_title)
})

test('a partly fulfilled order can be reduced to that part, or voided', async () => {
  const { order_id } = (await ask('/order/orderCreate', form([lineOf(0, { total: 10, price: 5 }), lineOf(1)]))).data
  const order = orderOf(order_id)
  const go = async (path: string, more = {}) => (await ask(path, { order_id, ...more }, 'demo')).msg
  const review = async () => (await go('/order/orderCheck'), await go('/order/financeCheck'))
  const context = { world, shop, staff: shop.staff[0], now: '2027-01-01 08:00:00' }
  const inStock = stockOf(0)
  await review()
  const [{ order_item_id, warehouse_id }] = order.lines
  const shipments = putOut(context, order, [{ order_item_id, warehouse_id, total: quantity(6), unit_total: quantity(6) }])
  ship(context, order, shipments)
  receive(context, order, shipments)
  expect(order).toMatchObject({ status: 30, stock_status: 2, unpaid_money: 50 + Number(order.lines[1].total_fee) + 10 })

  await go('/order/orderBack')
  const edit = (...lines: object[]) => go('/order/orderEdit', { item_info: JSON.stringify(lines) })
  const held = { ...order.lines[0], total_fee: undefined }
  const other = order.lines[1]
  expect(await edit({ ...held, total: 5 }, other)).toMatch(/已出库6袋，不能再少$/)
  expect(await edit(other)).toMatch(/已出库，不能删除$/)
  expect(await edit({ ...held, type_unit: 2, total: 6 }, other)).toMatch(/已出库，不能更换单位$/)
  await edit({ ...held, total: 8 }, other)
  expect(order.lines[0]).toMatchObject({ warehouse_id, out_total: 6, is_out: false })
  expect(shop.holds[`order/${order_id}`].map((row) => Number(row.total))).toEqual([2, 3])
  await edit({ ...held, total: 6 })
  expect([order.status, shop.holds[`order/${order_id}`]]).toEqual([10, undefined])
  await review()
  expect(order).toMatchObject({ status: 50, stock_status: 3, unpaid_money: 40 })
  expect(stockOf(0)).toBe(inStock - 6)

  const second = (await ask('/order/orderCreate', form([lineOf(0, { total: 7 })]))).data
  Object.assign(orderOf(second.order_id), { created: '2026-12-01 08:00:00' })
  await ask('/order/orderCheck', second)
  await ask('/order/financeCheck', second)
  const [line] = orderOf(second.order_id).lines
  putOut(context, orderOf(second.order_id), [{ ...line, total: quantity(2), unit_total: quantity(2) }])
  await ask('/order/orderBack', second)
  await ask('/order/orderInvalid', second)
  expect([orderOf(second.order_id).status, stockOf(0)]).toEqual([-20, inStock - 6])
})

test('a delivery stays on its way when another delivery of the same order is received', async () => {
  const { order_id } = (await ask('/order/orderCreate', form())).data
  await ask('/order/orderCheck', { order_id })
  await ask('/order/financeCheck', { order_id })
  const context = { world, shop, staff: shop.staff[0], now: '2027-01-05 10:00:00' }
  const order = orderOf(order_id)
  const [{ order_item_id, warehouse_id }] = order.lines
  const drives = [1, 2].map((count) => {
    const loaded = putOut(context, order, [{ order_item_id, warehouse_id, total: quantity(count), unit_total: quantity(count) }])
    ship(context, order, loaded)
    return loaded
  })
  receive(context, order, drives[0])
  expect(shop.deliveryTasks.filter((row) => row.order_id === order_id).map((row) => row.delivery_status)).toEqual([3, 1])
})

test('an order is refused with a list of the goods that are short, and reserves nothing', async () => {
  shop.info.exceed_inventory_stockout = -1
  const before = JSON.stringify(shop.stock)
  const { msg } = await ask('/order/orderCreate', form([lineOf(0), lineOf(1, { total: 5000 })]))
  expect(msg).toEqual([
    {
      item_title: goodsAt(1).title,
      item_sku: expect.any(String),
      item_sku_sn: expect.any(String),
      error_msg: expect.stringContaining('库存不足'),
    },
  ])
  expect([JSON.stringify(shop.stock), stockOf(1) > 100]).toEqual([before, true])
})

test('a gift is only granted if it can be ordered and is in stock', async () => {
  shop.info.exceed_inventory_stockout = -1
  const [rule] = shop.orderSettings.gifts
  const gift = goodsOf(shop, rule.gift_sku_id)!
  const item_info = JSON.stringify([{ item_sku_id: rule.item_sku_id, type_unit: 1, total: rule.buy }])
  const granted = async () => (await ask('/order/getGiftItem', { wholesaler_id: customer().wholesaler_id, item_info })).data.length
  expect(await granted()).toBe(1)
  gift.check_status = -1
  expect(await granted()).toBe(0)
  gift.check_status = 1
  for (const { warehouse_id, item_sku_id, stock } of stockRows(shop, rule.gift_sku_id))
    moveNow({ world, shop, staff: shop.staff[0], now: '2027-01-01 08:00:00' }, 'out', [{ warehouse_id, item_sku_id, total: stock }], {
      reason: 'other',
    })
  expect(await granted()).toBe(0)
})

test('orders take no goods from the warehouses of retail stores, unless a user chooses one', async () => {
  shop.info.exceed_inventory_stockout = -1
  const { item_id, sku } = goodsAt(0)
  const [{ item_sku_id }] = sku
  const move = (way: 'in' | 'out', warehouse_id: number, total: Quantity) =>
    moveNow({ world, shop, staff: shop.staff[0], now: '2027-01-01 08:00:00' }, way, [{ item_sku_id, warehouse_id, total }], {
      reason: 'other',
    })
  for (const { warehouse_id, stock } of stockRows(shop, item_sku_id)) move('out', warehouse_id, stock)
  const store = shop.warehouses.find((row) => row.area_status === 2 && !row.business_area_ids.length)!
  move('in', store.warehouse_id, quantity(30))
  const sent = () => form([{ item_sku_id, type_unit: 1, total: 4, price: 5, is_gift: -1 }])
  expect((await ask('/order/orderCreate', sent())).msg).toMatchObject([{ error_msg: '已售罄' }])
  expect((await ask('/item/editSku', { item_id, item_sku_id }, 'demo')).msg).toBe('该规格还有库存，不能删除')

  move('in', shop.warehouses[0].warehouse_id, quantity(500))
  const { order_id } = (await ask('/order/orderCreate', sent())).data
  for (const path of ['/order/orderCheck', '/order/financeCheck']) await ask(path, { order_id })
  const takeOut = async () => (await ask('/order/batchStock', { order_id: [order_id], warehouse_id: store.warehouse_id }, 'demo')).msg
  expect(orderOf(order_id).lines[0].warehouse_id).toBe(shop.warehouses[0].warehouse_id)
  expect([await takeOut(), await takeOut()]).toEqual(['出库成功', '商品已全部出库'])
})

test.each<[string, string, () => object, string?]>([
  [
    'a frozen customer',
    '已被冻结',
    () => {
      const sent = form()
      customer().status = -1
      return sent
    },
  ],
  [
    'a customer beyond his limit, where the shop minds',
    '信用额度已超出',
    () => {
      Object.assign(shop.moneyInfo, { out_finance_period_order: -1 })
      const { wholesaler_id } = shop.customers.find(
        (row) => row.status === 1 && Number(row.credit_money) > 0 && Number(row.use_credit_money) > Number(row.credit_money),
      )!
      return form(undefined, { wholesaler_id })
    },
  ],
  ["another shop's customer", '客户不存在', () => form(undefined, { wholesaler_id: world.shops[1].customers[0].wholesaler_id })],
  ["another shop's goods", '商品不存在', () => form([lineOf(0, { item_sku_id: world.shops[1].goods[0].sku[0].item_sku_id })])],
  ['gifts alone', '请选择商品', () => form([lineOf(0, { is_gift: 1 })])],
  ['a quantity below 0', '数量必须大于0', () => form([lineOf(0, { total: -1 })])],
  ['more discount than goods', '不能为负数', () => form(undefined, { discount_money: 99999 })],
  [
    'a price that has changed, where the phone sets none',
    '价格已变动',
    () => {
      shop.info.order_edit_price = -1
      return form([lineOf(0, { price: 0.01 })])
    },
  ],
  ['a missing custom field', '送达时段不能为空', () => form(undefined, { field_list: {} })],
  ['a closed pick-up point', '请选择自提点', () => form(undefined, { ship_mode: 2, carry_id: shop.carries.at(-1)!.carry_id })],
  ['staff without the right', '没有权限', () => form(), 'norole'],
])('an order is refused for %s', async (_, reason, sent, token) => {
  const before = shop.orders.length
  const { code, msg } = await ask('/order/orderCreate', sent(), token)
  expect([code, msg, shop.orders.length]).toEqual([500, expect.stringContaining(reason), before])
})

test('the same order twice within a minute is refused', async () => {
  expect((await ask('/order/orderCreate', form())).code).toBe(0)
  const again = form(undefined, { wholesaler_id: shop.orders.at(-1)!.wholesaler_id })
  expect((await ask('/order/orderCreate', again)).msg).toContain('请勿重复下单')
})

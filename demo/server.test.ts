import { expect, test, vi } from 'vitest'
import { quantity } from '@/common/money'
import { blankGoods } from '@/features/goods/form/form'
import { routes } from './routes'
import { seed } from './seed'
import { builtApp, forward, supplier } from './server'

const world = seed()
const [shop, other] = world.shops
world.sessions = { mine: shop.staff[0].manage_id, theirs: other.staff[0].manage_id }
const app = supplier(() => world)
const ask = async (path: string, body?: string | FormData, token = 'mine') => {
  const headers = { Authorization: token, ...(typeof body === 'string' && { 'Content-Type': 'application/json' }) }
  return (await app.request(`/v3/manageApp${path}`, { method: body === undefined ? 'GET' : 'POST', headers, body })).json() as Promise<{
    code: number
    msg: string
    data: any
    count?: number
  }>
}
const warehouse = {
  name: '新仓',
  warehouse_sn: '',
  contact_name: '',
  mobile: '',
  address: '',
  is_default: -1,
  is_disable: 0,
  area_status: 1,
  business_area_ids: [],
  remark: '',
}
const goods = {
  ...blankGoods(),
  title: '新品',
  item_sn: 'N1',
  category_id: shop.categories[0].category_id,
  unit_id: shop.units[0].unit_id,
  purchase_price: 1,
}
const file = (type: string, content: string) => {
  const form = new FormData()
  form.append('file', new File([Buffer.from(content, 'latin1')], 'x', { type }))
  return form
}

test('malformed requests are refused without an internal error, and nothing is stored', async () => {
  const fault = vi.spyOn(console, 'error').mockImplementation(() => {})
  const before = JSON.stringify(world).length
  const account = shop.accounts.find((row) => row.status === 1)!
  const { order_sn } = shop.orders.find((row) => row.status === 30 && Number(row.unpaid_money) > 1)!
  const receipt = { order_sn, payment_method_id: account.payment_method_id, account_id: account.account_id, offline_money: 1 }
  const nonsense: [string, string | FormData | undefined][] = [
    ['/warehouse/addWarehouse', '{"name":'],
    ['/warehouse/addWarehouse', '[null]'],
    ['/warehouse/addWarehouse', 'null'],
    ['/warehouse/addWarehouse', JSON.stringify({ ...warehouse, name: ['a'] })],
    ['/warehouse/addWarehouse', JSON.stringify({ ...warehouse, name: { a: 1 } })],
    ['/warehouse/addWarehouse', `{"name":"x","business_area_ids":${'['.repeat(20_000)}${']'.repeat(20_000)}}`],
    ['/order/orderPrice', JSON.stringify({ wholesaler_id: shop.customers[0].wholesaler_id, item_info: '[null]' })],
    [
      '/order/orderPrice',
      JSON.stringify({
        wholesaler_id: shop.customers[0].wholesaler_id,
        item_info: JSON.stringify([{ item_sku_id: shop.goods[0].sku[0].item_sku_id, total: 1e21 }]),
      }),
    ],
    // Values of another type would break the search for all users, and lists that are sorted by them.
    ['/item/create', JSON.stringify({ ...goods, barcode: 6901234567892 })],
    ['/item/create', JSON.stringify({ ...goods, alias: 7 })],
    ['/finance/addReceipt', JSON.stringify({ ...receipt, receipts_date: ['2027-01-01'] })],
    ['/item/number?count=1e400', undefined],
    ['/warehouse/index?page=-1', undefined],
    ['/warehouse/index?page=1&limit=x', undefined],
    ['/warehouse/index?constructor=1', undefined],
    ['/upload/image', file('image/png', '<html><script>')],
    ['/upload/image', 'no file'],
  ]
  for (const [path, body] of nonsense) {
    const reply = await ask(path, body)
    expect([reply.code, reply.msg], `${path} ${String(body).slice(0, 60)}`).toEqual([500, expect.not.stringContaining('服务器内部错误')])
  }
  expect([fault.mock.calls, JSON.stringify(world).length]).toEqual([[], before])
  fault.mockRestore()
  expect((await builtApp('nowhere').request('/%zz')).status).toBe(404)
  for (const path of ['/v3/files/__proto__', '/v3/pictures/%zz']) expect((await app.request(path)).status, path).toBe(404)
})

test('a request that is incomplete or fails halfway is refused and leaves no changes behind', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const before = JSON.stringify(world)
  for (const { method, path } of routes)
    if (method === 'POST' && path !== '/manage/loginOut') expect((await ask(path, '{}')).msg, path).not.toBe('服务器内部错误')
  const { business_area_ids: _, ...incomplete } = warehouse
  const { item_label: __, ...incompleteGoods } = goods
  // The missing areas are noticed only after the old default warehouse has stopped being the default: this must be undone.
  expect(await ask('/warehouse/addWarehouse', JSON.stringify({ ...incomplete, is_default: 1 }))).toMatchObject({ code: 500 })
  expect(await ask('/item/create', JSON.stringify(incompleteGoods))).toMatchObject({ code: 500 })
  expect(JSON.stringify(world) === before).toBe(true)
  expect(await ask('/item/create', JSON.stringify(goods))).toMatchObject({ code: 0 })
  vi.restoreAllMocks()
})

test("staff need a right to change orders, and customers or goods of open orders can't be deleted", async () => {
  const clerk = shop.staff.find((row) => row.username === 'norole')!
  world.sessions.norole = clerk.manage_id
  const open = shop.orders.find((row) => row.status === 10)!
  for (const path of ['/order/orderInvalid', '/order/batchShip', '/finance/batchOrderAddReceipt', '/address/addAddress']) {
    expect(await ask(path, JSON.stringify({ order_id: open.order_id }), 'norole'), path).toMatchObject({ msg: '没有权限' })
  }

  const remove = (wholesaler_id: number) => ask('/wholesaler/delete', JSON.stringify({ wholesaler_id }))
  expect((await remove(open.wholesaler_id)).code).toBe(500)
  const isSettled = (id: number) =>
    [...shop.orders, ...shop.returns].every((row) => row.wholesaler_id !== id || row.status < 0 || row.status === 50)
  const former = shop.customers.find(
    (row) =>
      !Number(row.use_credit_money) &&
      !Number(row.advance) &&
      !Number(row.cash_back) &&
      isSettled(row.wholesaler_id) &&
      shop.orders.some((order) => order.wholesaler_id === row.wholesaler_id),
  )!
  expect(await remove(former.wholesaler_id)).toMatchObject({ code: 0 })
  expect(
    (await ask(`/wholesaler/index?page=0&search=${encodeURIComponent(former.name)}`)).data.list.filter(
      (row: { wholesaler_id: number }) => row.wholesaler_id === former.wholesaler_id,
    ),
  ).toEqual([])
  for (const path of ['/shipBill/list?page=0', '/returnOrder/index?page=0', '/order/index?page=0', '/home/todo'])
    expect(await ask(path), path).toMatchObject({ code: 0 })

  const sold = shop.orders.find((row) => row.status === 30)!.lines[0].item_id
  for (const row of shop.stock)
    if (shop.goods.find((goods) => goods.item_id === sold)!.sku.some((sku) => sku.item_sku_id === row.item_sku_id)) row.stock = quantity(0)
  expect((await ask('/item/destroy', JSON.stringify({ item_id: sold }))).msg).toContain('未完成的订单')
})

test('an order is found by its full number, even outside the chosen period', async () => {
  const { order_sn } = shop.orders[0]
  const period = 'start=2030-01-01%2000:00:00&end=2030-01-02%2023:59:59'
  const found = async (text: string) => (await ask(`/order/index?page=1&limit=10&${period}&key_word=${text}`)).data.count
  expect([await found(order_sn), await found(order_sn.slice(0, -1))]).toEqual([1, 0])
})

test('a search accepts brackets, and a list without a page number or with page 0 has all rows', async () => {
  for (const text of ['[', '{7}', '[1]'])
    expect(await ask(`/warehouse/index?search=${encodeURIComponent(text)}`), text).toMatchObject({ code: 0, data: [] })
  const used = shop.warehouses.filter((row) => !row.is_disable).length
  expect((await ask('/warehouse/index?is_disable=0')).data.length).toBe(used)
  expect((await ask('/warehouse/index?page=0&limit=1')).data.length).toBe(shop.warehouses.length)
  expect((await ask('/warehouse/index?page=2&limit=1')).data).toMatchObject([{ warehouse_id: shop.warehouses[1].warehouse_id }])
})

test("a shop can't take over another shop's device, and uploaded files get random names", async () => {
  await ask('/shop/bindCDB', '{"device_id":"A1"}')
  for (const path of ['/shop/unBindCDB', '/shop/bindCDB'])
    expect(await ask(path, '{"device_id":"A1"}', 'theirs')).toMatchObject({ code: 500 })
  expect(world.devices.A1).toBe(shop.info.shop_id)
  const [first, second] = [
    await ask('/upload/image', file('image/png', '\x89PNG')),
    await ask('/upload/image', file('image/png', '\x89PNG')),
  ]
  expect([first.code, first.data === second.data, /[\da-f-]{36}\.png$/.test(first.data)]).toEqual([0, false, true])
})

test.each([
  ['https://shop.example/base', '/v3/manageApp/order/index?page=1'],
  ['https://shop.example/base/', '/places?lat=30.27'],
])('requests are forwarded to %s%s without following redirects', async (address, path) => {
  const asked = vi
    .spyOn(globalThis, 'fetch')
    .mockResolvedValue(new Response(null, { status: 302, headers: { location: 'https://other.example/' } }))
  const answer = await forward(address).request(path)
  const [{ url, redirect }] = asked.mock.calls[0] as unknown as [Request]
  asked.mockRestore()
  expect([url, redirect]).toEqual([`https://shop.example/base${path}`, 'manual'])
  expect([answer.status, answer.headers.get('location')]).toEqual([302, 'https://other.example/'])
})

import { beforeEach, expect, test } from 'vitest'
import { seed } from '../seed'
import { supplier } from '../server'
import type { World } from '../world'

const fresh = seed()
let world: World
beforeEach(() => void (world = structuredClone(fresh)))
const app = supplier(() => world)

async function ask(username: string, path: string, body?: object) {
  const staff = world.shops[0].staff.find((row) => row.username === username)!
  world.sessions[username] ??= staff.manage_id
  const reply = await app.request(`/v3/manageApp${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { authorization: username, 'content-type': 'application/json' },
    body: body && JSON.stringify(body),
  })
  return (await reply.json()) as { code: number; msg: string; data: any; count: number }
}

/** A storeman who looks after the second warehouse, one pick-up point and one of the shop's own kinds of bills. */
async function limited() {
  const [shop] = world.shops
  const storeman = shop.staff.find((row) => row.username === 'store')!
  const { data } = await ask('demo', `/manage/workerInfo?manage_id=${storeman.manage_id}`)
  const own = shop.warehouses[1].warehouse_id
  const scopes = {
    warehouse_status: 0,
    warehouse_ids: [own],
    carry_verification_type: 2,
    carry_id: [shop.carries[0].carry_id],
    split_type_id: ['2'],
  }
  shop.roles.find((row) => row.role_id === storeman.role_id)!.purview.push('verification_center', 'invoice_manage_list')
  expect(await ask('demo', '/manage/editWorker', { ...data, ...scopes })).toMatchObject({ code: 0, msg: '修改成功' })
  return { shop, own, storeman }
}

test('staff see and change what they may handle, and nothing else', async () => {
  const { shop, own } = await limited()
  const lists = [
    '/warehouse/index',
    '/warehouse/getWarehouseList',
    '/stock/stockList',
    '/stockout/stockOutList',
    '/check/checkInventoryList',
    '/replenish/index',
  ]
  for (const path of lists) {
    const { code, data } = await ask('store', path)
    const rows = (data.list ?? data) as { warehouse_id: number }[]
    expect([code, ...new Set(rows.map((row) => row.warehouse_id))], path).toEqual(rows.length ? [0, own] : [0])
  }
  const transfers = (await ask('store', '/transfer/transferList')).data as {
    out_warehouse_id: number
    in_warehouse_id: number
    out_warehouse_name: string
  }[]
  expect(transfers.every((row) => [row.out_warehouse_id, row.in_warehouse_id].includes(own) && row.out_warehouse_name)).toBe(true)

  const other = shop.stockDocs.find((doc) => doc.way === 'in' && doc.warehouse_id !== own)!
  expect((await ask('store', `/stock/stockInfo?stock_sn=${other.stock_sn}`)).code).not.toBe(0)
  expect((await ask('store', '/stock/editStockRemark', { stock_id: other.stock_id, remark: '' })).msg).toBe('没有权限')
  expect((await ask('store', '/check/addCheckInventoryInfo', { warehouse_id: other.warehouse_id, item_info: [] })).msg).toBe('没有权限')
})

test('shipping bills and pick-up points are handled by those who look after them', async () => {
  const { shop, storeman } = await limited()
  const billsOf = async (username: string) => (await ask(username, '/shipBill/list')).data.count as number
  const all = await billsOf('demo')
  expect([all > 0, await billsOf('store')]).toEqual([true, 0])
  const { ship_bill_id, split_value } = shop.shipBills[0]
  expect((await ask('store', '/shipBill/batchComplete', { ship_bill_id })).msg).toBe('没有权限')
  storeman.scopes!.split_type_id = [split_value]
  expect(await billsOf('store')).toBe(all)

  const waiting = async (username: string) =>
    (await ask(username, '/order/verificationCenter')).data as { order_id: number; carry_id: number }[]
  const waits = await waiting('demo')
  expect((await waiting('store')).filter((row) => row.carry_id !== shop.carries[0].carry_id)).toEqual([])
  const elsewhere = waits.find((row) => row.carry_id !== shop.carries[0].carry_id)!
  expect((await ask('store', '/order/batchVerification', { order_ids: [elsewhere.order_id] })).msg).toBe('没有该自提点的核销权限')
})

test('who is switched off is signed out, and a record keeps what proves who somebody is', async () => {
  const { storeman } = await limited()
  expect((await ask('store', '/manage/manageInfo')).code).toBe(0)
  const { data } = await ask('demo', `/manage/workerInfo?manage_id=${storeman.manage_id}`)
  await ask('demo', '/manage/editWorker', { ...data, status: -1, type: 1, password: 'other123', mobile: '13900000000', is_bind_mobile: -1 })
  expect(storeman).toMatchObject({ status: -1, type: 2, password: 'demo1234', mobile: '13800000005', is_bind_mobile: 1 })
  const reply = await app.request('/v3/manageApp/manage/manageInfo', { headers: { authorization: 'store' } })
  expect(await reply.json()).toMatchObject({ code: 1001 })
})

test("a salesman's customers go to his heir with the visits that wait, or to nobody", async () => {
  const [shop] = world.shops
  const [one, two] = shop.staff.filter((row) => /^sales[12]$/.test(row.username))
  const ofOne = shop.customers.filter((row) => row.manage_id === one.manage_id)
  expect(ofOne.length).toBeGreaterThan(0)
  const isBegun = ({ visit_task_id }: { visit_task_id: number }) => shop.followUps.some((row) => row.visit_task_id === visit_task_id)
  const planned = shop.visitTasks.filter((task) => task.manage_id === one.manage_id)
  expect(planned.some((task) => !isBegun(task))).toBe(true)
  expect(await ask('demo', '/salesman/delete', { manage_id: one.manage_id, target_manage_id: two.manage_id })).toMatchObject({ code: 0 })
  expect(ofOne.every((row) => row.manage_id === two.manage_id)).toBe(true)
  expect(planned.map((task) => task.manage_id)).toEqual(planned.map((task) => (isBegun(task) ? one : two).manage_id))
  await ask('demo', '/salesman/delete', { manage_id: two.manage_id, target_manage_id: null })
  expect(ofOne.every((row) => row.manage_id === 0)).toBe(true)
})

test('goods move, and purchases show, only where a member handles the warehouse; what he voids goes back anywhere', async () => {
  const { shop, own, storeman } = await limited()
  shop.roles
    .find((row) => row.role_id === storeman.role_id)!
    .purview.push('order_list', 'procurement_list', 'purchase_return_list', 'warehouse_statistics', 'storeDemandGoods')
  const elsewhere = shop.warehouses[2].warehouse_id

  const order = shop.orders.find(
    (row) => row.status === 30 && row.stock_status === 1 && row.lines.every((line) => line.warehouse_id === own),
  )!
  const goesOut = () => ask('store', '/order/batchStock', { order_id: [order.order_id], warehouse_id: own })
  storeman.scopes!.warehouse_ids = [elsewhere]
  expect((await goesOut()).msg).toBe('没有该仓库的权限')
  storeman.scopes!.warehouse_ids = [own]
  expect((await goesOut()).msg).toBe('出库成功')
  const profit = (await ask('store', '/statistics/profitWarehouse')).data
  expect(profit.list).toMatchObject([{ warehouse_id: own, profit: profit.info.profit }])
  storeman.scopes!.warehouse_ids = [elsewhere]
  const asked = shop.retailRequisitions.find((row) => row.status === 1 && row.type === 1)!
  const approval = {
    retail_requisition_id: asked.retail_requisition_id,
    audit_status: 1,
    out_warehouse_id: own,
    buyer_id: storeman.manage_id,
  }
  expect((await ask('store', '/retailRequisition/auditRequisition', approval)).msg).toBe('没有该仓库的权限')
  const { order_id } = shop.orders.find((row) => row.status === 50 && !shop.returns.some((back) => back.order_id === row.order_id))!
  expect((await ask('store', '/order/orderInvalid', { order_id })).msg).toMatch(/^作废成功/)

  const [bought, open] = shop.purchases.filter((row) => row.status === 1)
  const [returned] = shop.purchaseReturns.filter((row) => row.status === 1)
  open.warehouse_id = ''
  const listed = (await ask('store', '/purchase/index')).data as { list: { purchase_id: number }[] }
  expect(listed.list.map((row) => row.purchase_id)).toEqual([open.purchase_id])
  expect((await ask('store', '/purchasereturn/purchaseReturnList')).count).toBe(0)
  for (const path of ['/purchase/purchaseShow', '/purchase/purchasePrintShow'])
    expect((await ask('store', `${path}?purchase_sn=${bought.purchase_sn}`)).msg, path).toBe('采购单不存在或已删除')
  expect((await ask('store', '/purchase/purchaseCancel', { purchase_sn: bought.purchase_sn })).msg).toBe('没有权限')
  expect((await ask('store', '/purchasereturn/purchaseReturnCheck', { purchase_return_sn: returned.purchase_return_sn })).msg).toBe(
    '没有权限',
  )
})

test('the super administrator alone changes who signs in as him', async () => {
  const [{ staff }] = world.shops
  const owner = staff.find((row) => row.type === 1)!
  const attempts = (manage_id: number) =>
    [
      ['/manage/bindMobile', { manage_id, mobile: '13900000000', code: '1234' }],
      ['/manage/cancelBindMobile', { manage_id }],
      ['/manage/workerPassword', { manage_id, new_password: 'other123', confirm_password: 'other123' }],
    ] as const
  for (const [path, form] of attempts(owner.manage_id)) {
    expect((await ask('multi', path, form)).msg, path).toBe('没有权限')
    expect((await ask('demo', path, form)).msg, path).not.toBe('没有权限')
  }
})

test('an export is handed to nobody but who has asked for it', async () => {
  const { data } = await ask('clerk', `/order/orderInfoExcel?order_id=[${world.shops[0].orders[0].order_id}]`)
  expect((await ask('clerk', `/task/info?task_id=${data.task_id}`)).code).toBe(0)
  expect((await ask('norole', `/task/info?task_id=${data.task_id}`)).msg).toBe('导出任务不存在')
})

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

/** Limits the storeman to the second warehouse, one pick-up point and one of the shop's own types of shipping bills. */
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

test('staff see and change only the documents of their own warehouses', async () => {
  const { shop, own } = await limited()
  const lists = ['/warehouse/index', '/stock/stockList', '/stockout/stockOutList', '/check/checkInventoryList', '/replenish/index']
  for (const path of lists) {
    const { code, data } = await ask('store', path)
    const rows = (data.list ?? data) as { warehouse_id: number }[]
    expect([code, ...new Set(rows.map((row) => row.warehouse_id))], path).toEqual(rows.length ? [0, own] : [0])
  }
  expect((await ask('store', '/warehouse/getWarehouseList')).data).toHaveLength(shop.warehouses.length)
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

test('staff handle only the shipping bills and pick-up points that are assigned to them', async () => {
  const { shop, storeman } = await limited()
  const billsOf = async (username: string, filter = '') => (await ask(username, `/shipBill/list${filter}`)).data.count as number
  expect(await billsOf('store')).toBe(0)
  const { ship_bill_id, split_value } = shop.shipBills[0]
  expect((await ask('store', '/shipBill/batchComplete', { ship_bill_id })).msg).toBe('没有权限')
  storeman.scopes!.split_type_id = [split_value]
  expect(await billsOf('store')).toBe(await billsOf('demo', `?split_value=${split_value}`))

  const waiting = async (username: string) =>
    (await ask(username, '/order/verificationCenter')).data as { order_id: number; carry_id: number }[]
  const waits = await waiting('demo')
  expect((await waiting('store')).filter((row) => row.carry_id !== shop.carries[0].carry_id)).toEqual([])
  const elsewhere = waits.find((row) => row.carry_id !== shop.carries[0].carry_id)!
  expect((await ask('store', '/order/batchVerification', { order_ids: [elsewhere.order_id] })).msg).toBe('没有该自提点的核销权限')
})

test("editing another field of a staff record keeps the member's access to shipping bills", async () => {
  const [shop] = world.shops
  const storeman = shop.staff.find((row) => row.username === 'store')!
  shop.roles.find((row) => row.role_id === storeman.role_id)!.purview.push('invoice_manage_list')
  const bills = async () => (await ask('store', '/shipBill/list')).data.count as number
  const before = await bills()
  expect(before).toBeGreaterThan(0)
  const { data } = await ask('demo', `/manage/workerInfo?manage_id=${storeman.manage_id}`)
  expect(await ask('demo', '/manage/editWorker', { ...data, qq: '80005678' })).toMatchObject({ code: 0 })
  expect(await bills()).toBe(before)
})

test("disabling staff signs them out, and editing a staff record can't change its password or a bound mobile number", async () => {
  const { storeman } = await limited()
  expect((await ask('store', '/manage/manageInfo')).code).toBe(0)
  const { data } = await ask('demo', `/manage/workerInfo?manage_id=${storeman.manage_id}`)
  await ask('demo', '/manage/editWorker', { ...data, status: -1, type: 1, password: 'other123', mobile: '13900000000', is_bind_mobile: -1 })
  expect(storeman).toMatchObject({ status: -1, type: 2, password: 'demo1234', mobile: '13800000005', is_bind_mobile: 1 })
  const reply = await app.request('/v3/manageApp/manage/manageInfo', { headers: { authorization: 'store' } })
  expect(await reply.json()).toMatchObject({ code: 1001 })
})

test('when a salesman is removed, their customers and planned visits go to the chosen successor', async () => {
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

test('staff can move goods only in their own warehouses, but void orders from any warehouse', async () => {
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

test("nobody but the super administrator can change that account's password or mobile number", async () => {
  const [{ staff }] = world.shops
  const owner = staff.find((row) => row.type === 1)!
  const attempts = (manage_id: number) =>
    [
      ['/manage/bindMobile', { manage_id, mobile: '13900000000', code: '1234' }],
      ['/manage/cancelBindMobile', { manage_id }],
      ['/manage/workerPassword', { manage_id, new_password: 'other123', confirm_password: 'other123' }],
    ] as const
  for (const [path, form] of attempts(owner.manage_id)) {
    expect((await ask('multi', path, form)).msg, path).toBe('不能修改权限超出自己的员工账号')
    expect((await ask('demo', path, form)).msg, path).not.toBe('不能修改权限超出自己的员工账号')
  }
})

test('an export is available only to the user who requested it', async () => {
  const { data } = await ask('clerk', `/order/orderInfoExcel?order_id=[${world.shops[0].orders[0].order_id}]`)
  expect((await ask('clerk', `/task/info?task_id=${data.task_id}`)).code).toBe(0)
  expect((await ask('norole', `/task/info?task_id=${data.task_id}`)).msg).toBe('导出任务不存在')
})

test('a new warehouse is added to the warehouses of the staff member who created it', async () => {
  const { shop, storeman } = await limited()
  shop.roles.find((row) => row.role_id === storeman.role_id)!.purview.push('add_warehouse')
  expect((await ask('store', '/warehouse/addWarehouse', { name: '二号冷库', business_area_ids: [] })).msg).toBe('新增成功')
  const names = (await ask('store', '/warehouse/index')).data.map((row: { name: string }) => row.name)
  expect(names).toEqual([shop.warehouses[1].name, '二号冷库'])
})

test('a new password ends all other sessions of the account', async () => {
  const [{ staff }] = world.shops
  const { manage_id } = staff.find((row) => row.username === 'clerk')!
  const change = { password: 'demo1234', new_password: 'other123', confirm_password: 'other123' }
  Object.assign(world.sessions, { clerk: manage_id, lost: manage_id })
  expect(await ask('clerk', '/manage/password', change)).toMatchObject({ code: 0 })
  expect([world.sessions.clerk, world.sessions.lost]).toEqual([manage_id, undefined])
  expect(await ask('demo', '/manage/workerPassword', { manage_id, ...change })).toMatchObject({ code: 0 })
  expect(world.sessions.clerk).toBeUndefined()
})

test("staff can't grant roles beyond their own rights, or change the login, role or warehouses of users with more rights", async () => {
  const [{ staff, roles }] = world.shops
  const [clerk, other, chief] = ['clerk', 'sales1', 'multi'].map((name) => staff.find((row) => row.username === name)!)
  roles.find((row) => row.role_id === clerk.role_id)!.purview.push('system_worker')
  const formOf = async ({ manage_id }: { manage_id: number }) => (await ask('demo', `/manage/workerInfo?manage_id=${manage_id}`)).data

  for (const member of [clerk, other]) {
    const form = await formOf(member)
    expect((await ask('clerk', '/manage/editWorker', { ...form, role_id: chief.role_id })).msg).toBe('不能分配超出自己权限的角色')
    expect((await ask('clerk', '/manage/editWorker', form)).msg).toBe('修改成功')
  }
  const { manage_id } = chief
  chief.is_bind_mobile = -1
  const form = await formOf(chief)
  expect((await ask('clerk', '/manage/editWorker', { ...form, true_name: '冯小远' })).msg).toBe('修改成功')
  for (const change of [{ mobile: '13900000000' }, { role_id: clerk.role_id }, { warehouse_status: 0, warehouse_ids: [] }])
    expect((await ask('clerk', '/manage/editWorker', { ...form, ...change })).msg).toBe('不能修改权限超出自己的员工账号')
  const password = { new_password: 'other123', confirm_password: 'other123' }
  expect((await ask('clerk', '/manage/workerPassword', { manage_id, ...password })).msg).toBe('不能修改权限超出自己的员工账号')
  expect((await ask('clerk', '/manage/workerPassword', { manage_id: other.manage_id, ...password })).msg).toBe('重置成功')
})

test('a disabled salesman stays in the list until their customers are handed over', async () => {
  const [{ staff, customers }] = world.shops
  const { manage_id } = staff.find((row) => row.username === 'sales1')!
  const count = customers.filter((row) => row.manage_id === manage_id && !row.is_deleted).length
  const { data } = await ask('demo', `/manage/workerInfo?manage_id=${manage_id}`)
  expect((await ask('demo', '/manage/editWorker', { ...data, status: -1 })).msg).toBe(`修改成功，请在业务员管理中转移他的${count}个客户`)
  const isListed = async () =>
    (await ask('demo', '/salesman/index?page=-1')).data.some((row: { manage_id: number }) => row.manage_id === manage_id)
  expect(await isListed()).toBe(true)
  for (const row of customers) if (row.manage_id === manage_id) row.manage_id = 0
  expect(await isListed()).toBe(false)
})

test('staff who handle the shipping bills of all brands also get those of new brands', async () => {
  const [shop] = world.shops
  const storeman = shop.staff.find((row) => row.username === 'store')!
  const record = async () => (await ask('demo', `/manage/workerInfo?manage_id=${storeman.manage_id}`)).data
  await ask('demo', '/manage/editWorker', { ...(await record()), qq: '80005678' })
  const [brand, ...brands] = shop.brands
  shop.brands.push({ ...brand, brand_id: 987_654 })
  expect((await record()).split_brand_id).toContain(987_654)
  // Staff who were given all brands but one don't get new brands automatically.
  await ask('demo', '/manage/editWorker', { ...(await record()), split_brand_id: brands.map((row) => row.brand_id) })
  shop.brands.push({ ...brand, brand_id: 987_655 })
  expect((await record()).split_brand_id).not.toContain(987_655)
})

test("staff can't grant access to warehouses, pick-up points or shipping bills that they don't handle", async () => {
  const { shop, own, storeman } = await limited()
  const role = shop.roles.find((row) => row.role_id === storeman.role_id)!
  role.purview.push('system_worker')
  const record = async (manage_id: number) => (await ask('demo', `/manage/workerInfo?manage_id=${manage_id}`)).data
  const edit = async (manage_id: number, change: object) =>
    (await ask('store', '/manage/editWorker', { ...(await record(manage_id)), ...change })).msg
  const mine = storeman.manage_id
  expect(await edit(mine, { warehouse_status: 1 })).toBe('不能分配超出自己权限的仓库')
  expect(await edit(mine, { warehouse_ids: [own, shop.warehouses[0].warehouse_id] })).toBe('不能分配超出自己权限的仓库')
  expect(await edit(mine, { carry_verification_type: 1 })).toBe('不能分配超出自己权限的自提点')
  expect(await edit(mine, { split_type_id: [1, 2] })).toBe('不能分配超出自己权限的发货单')
  expect(await edit(mine, { qq: '80005678' })).toBe('修改成功')

  // A colleague with the same role may handle everything. Edits by the storeman keep that, and can't change the colleague's account.
  const colleague = shop.staff.find((row) => row.username === 'clerk')!
  colleague.role_id = storeman.role_id
  expect(await edit(colleague.manage_id, { qq: '80005679' })).toBe('修改成功')
  expect(colleague.scopes!.warehouse_status).toBe(1)
  expect(await edit(colleague.manage_id, { status: -1 })).toBe('不能修改权限超出自己的员工账号')
  expect(await edit(colleague.manage_id, { username: 'mine' })).toBe('不能修改权限超出自己的员工账号')
  const password = { manage_id: colleague.manage_id, new_password: 'other123', confirm_password: 'other123' }
  expect((await ask('store', '/manage/workerPassword', password)).msg).toBe('不能修改权限超出自己的员工账号')
})

test("staff with customers are in the list of salesmen, even if they aren't salesmen", async () => {
  const [shop] = world.shops
  const storeman = shop.staff.find((row) => row.username === 'store')!
  expect(storeman.is_salesman).toBe(-1)
  const isListed = async () =>
    ((await ask('demo', '/salesman/index?page=-1')).data as { manage_id: number }[]).some((row) => row.manage_id === storeman.manage_id)
  expect(await isListed()).toBe(false)
  shop.customers[0].manage_id = storeman.manage_id
  expect(await isListed()).toBe(true)
})

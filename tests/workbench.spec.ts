import type { Page } from '@playwright/test'
import { groups as entryGroups } from '../src/features/workbench/catalogue'
import { expect, test, toastOf, top, typeCode, withoutCamera } from './fixture'

const tile = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^\\d*\\s*${name}$`) })
const groups = (page: Page) => page.getByRole('heading', { level: 2 })

test.beforeEach(({ context }) => context.grantPermissions(['camera']))

test('the workbench shows what the user’s role and rights allow, and updates when it is opened again', async ({ demo, page }) => {
  await demo.open('', 'clerk')
  await expect(groups(page)).toHaveText(['订单相关', '客户相关', '商品相关'])
  await expect(tile(page, '待审核订单')).toBeVisible()
  await expect(tile(page, '待审入库单')).toHaveCount(0)
  await expect(tile(page, '退货管理')).toBeVisible()

  const role = demo.shop.roles.find((row) => row.name === '业务员')!
  role.home_data = ['order_related']
  role.purview = ['add_order']
  await page.reload()
  await expect(groups(page)).toHaveText(['订单相关'])
  await expect(tile(page, '退货管理')).toHaveCount(0)
  role.purview = ['add_order', 'return_order']
  await page.getByRole('button', { name: '系统' }).tap()
  await expect(page).toHaveURL(/system-menus/)
  await page.goBack()
  await expect(tile(page, '退货管理')).toBeVisible()

  // Without a network, the app uses the rights that it loaded last.
  await page.route('**/v3/**', (route) => route.abort())
  await page.reload()
  await expect(toastOf(page)).toHaveText('网络连接失败，请检查网络后重试')
  await expect(tile(page, '新增销售单')).toBeVisible()
})

test('the to-do counts load without an error for a user who may not see orders', async ({ demo, page }) => {
  const counts = page.waitForResponse('**/home/todo')
  await demo.open('', 'store')
  await expect(groups(page)).toHaveText(['库存相关', '分拣相关'])
  expect((await (await counts).json()).code).toBe(0)
})

for (const username of ['clerk', 'store', 'sales8'])
  test(`the server allows ${username} everything that the workbench offers`, async ({ demo, page }) => {
    test.slow()
    const { role_id } = demo.shop.staff.find((row) => row.username === username)!
    const role = demo.shop.roles.find((row) => row.role_id === role_id)!
    const entries = entryGroups
      .filter(({ tag }) => role.home_data.includes(tag))
      .flatMap(({ list }) => list.filter(({ purview_tag }) => role.purview.includes(purview_tag)))
    const refused: string[] = []
    await page.route('**/manageApp/**', async (route) => {
      const response = await route.fetch()
      if ((await response.text()).includes('没有权限')) refused.push(route.request().url())
      await route.fulfill({ response })
    })
    await demo.open('', username)
    for (const { url } of entries) {
      await page.goto('about:blank')
      await page.goto(`${demo.url}/#/${url}`, { waitUntil: 'networkidle' })
    }
    expect([entries.length > 10, refused]).toEqual([true, []])
  })

test('users without a role see that they have no access, and can close the phone number banner', async ({ demo, page }) => {
  await demo.open('', 'norole')
  await expect(page.getByText('暂无权限')).toBeVisible()
  await expect(groups(page)).toHaveCount(0)
  await page.getByRole('button', { name: '关闭' }).tap()
  await expect(page.getByText('您的账号暂未绑定手机号码')).toHaveCount(0)
})

test('search results replace the tiles, which return if nothing is found or the search is cleared', async ({ demo, page }) => {
  await demo.open()
  const search = page.getByPlaceholder('搜索应用')
  await search.fill('发货')
  await expect(groups(page)).toHaveCount(0)
  await expect(tile(page, '发货单')).toBeVisible()
  await expect(tile(page, '待审核订单')).toHaveCount(0)
  await search.fill('没有这个应用')
  await expect(groups(page)).toHaveCount(9)
  await search.fill('分类')
  await tile(page, '分类管理').tap()
  await expect(page).toHaveURL(/goods-category/)
  await page.goBack()
  await page.getByRole('button', { name: '清除' }).tap()
  await expect(tile(page, '待审核订单')).toBeVisible()
})

test('a to-do tile opens a list with exactly the records that it counts', async ({ demo, page }) => {
  await demo.open()
  for (const [name, filter] of [
    ['额度超出', 'credit_money=3'],
    ['账期提醒', 'finance_period_order=2'],
  ]) {
    const counted = Number.parseInt(await tile(page, name).filter({ hasText: /\d/ }).innerText())
    const answer = page.waitForResponse((response) => response.url().includes('/wholesaler/index') && response.url().includes(filter))
    await tile(page, name).tap()
    expect((await (await answer).json()).data.count).toBe(counted)
    await page.getByRole('button', { name: '工作台' }).tap()
  }
})

test('scanning a code opens the goods or binds the device that it belongs to', async ({ demo, page }) => {
  await withoutCamera(page)
  await demo.open()
  const scan = async (code: string) => {
    await page.getByRole('button', { name: '扫码' }).tap()
    await typeCode(page, code)
  }

  await scan('DD-20000101-0001')
  await expect(toastOf(page)).toHaveText('未找到该订单，请重新扫描')
  await scan('dd-20000101-0001')
  await expect(toastOf(page)).toHaveText('未查到到条码信息，请重新扫描')

  const device = 'S01000000000042'
  await scan(device)
  await expect(toastOf(page)).toHaveText('绑定成功')
  expect(demo.world.devices).toEqual({ [device]: 1 })
  await scan(device)
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).tap()
  expect(demo.world.devices).toEqual({ [device]: 1 })
  await scan(device)
  await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toHaveText('解除绑定成功')
  expect(demo.world.devices).toEqual({})

  // The code of these goods is also part of a barcode of other goods, which come first in the list.
  const [other, goods] = demo.shop.goods
  goods.item_sn = other.barcode!.slice(3, 9)
  await scan(goods.item_sn)
  await expect(page).toHaveURL(new RegExp(`goods-detail/index\\?id=${goods.item_id}`))
})

test('a tab loads its rows before it is tapped, and refreshes them when it is', async ({ demo, page }) => {
  const [goods] = demo.shop.goods
  // The first request fails. No error is shown, because the app sent it on its own.
  await page.route('**/item/index?*', (route) => route.abort(), { times: 1 })
  const customers = page.waitForResponse('**/wholesaler/index?*')
  await demo.open()
  await customers
  await expect(toastOf(page)).toHaveCount(0)
  const tab = (name: string) => page.getByRole('button', { name, exact: true })

  const [customer] = (await (await customers).json()).data.list
  const record = demo.shop.customers.find((row) => row.wholesaler_id === customer.wholesaler_id)!
  record.name = '隔壁老王'
  demo.delay = 1500
  await tab('客户').tap()
  await expect(top(page).getByText(customer.name)).toBeVisible({ timeout: 1000 })
  await expect(top(page).getByText('隔壁老王')).toBeVisible()
  demo.delay = 0
  await tab('商品').tap()
  await expect(top(page).getByText(goods.title)).toBeVisible()
})

import type { Page } from '@playwright/test'
import { agree, button, expect, loseAnswer, test, toastOf, top } from './fixture'

const tab = (page: Page, name: string) => page.getByRole('tab', { name }).tap()
const title = (page: Page) => top(page).getByRole('heading', { level: 1 })
const rows = (page: Page) => top(page).getByRole('article').filter({ visible: true })

test('repeating an order copies its customer and goods, and does nothing if the goods fail to load', async ({ demo, page }) => {
  const order =
    demo.shop.orders.findLast((row) => row.lines.length > 2 && row.lines.some((line) => line.is_gift === 1)) ?? demo.shop.orders.at(-1)!
  order.created = new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10) + ' 00:00:01'
  await demo.open(`pages/customer/customer-detail/index?id=${order.wholesaler_id}`)
  const again = rows(page).filter({ hasText: order.order_sn }).getByRole('button', { name: '再来一单' })

  await page.route('**/orderItemShow?*', (route) => route.abort(), { times: 1 })
  await again.tap()
  await expect(toastOf(page)).toContainText('网络连接失败')
  await expect(title(page)).toHaveText('客户详情')

  await again.tap()
  await expect(title(page)).toHaveText('销售单')
  await expect(top(page).getByPlaceholder('请输入客户名称')).toHaveValue(order.name)
  const kinds = new Set(order.lines.filter((line) => line.is_gift !== 1).map((line) => line.item_sku_id)).size
  await expect(page.getByText(`共 ${kinds} 种`)).toBeVisible()
})

test('each tab loads when it is first opened, and keeps its scroll position', async ({ demo, page }) => {
  const asked: string[] = []
  page.on('request', (request) => asked.push(new URL(request.url()).pathname.split('/').at(-1)!))
  const [customer] = demo.shop.customers
  await demo.open(`pages/customer/customer-detail/index?id=${customer.wholesaler_id}&activeCurrent=1`)
  await expect(page.getByText('登录日志', { exact: true })).toBeVisible()
  expect(asked).not.toContain('wholesalerOrderList')

  await tab(page, '浏览记录')
  await rows(page).nth(3).waitFor()
  const list = page.locator('main > div').filter({ visible: true })
  await list.evaluate((panel) => panel.scrollTo(0, 500))
  await expect(page.getByText('打电话')).not.toBeInViewport()
  await tab(page, '客户分析')
  await expect(page.getByText('打电话')).toBeInViewport()
  await tab(page, '浏览记录')
  await expect.poll(() => list.evaluate((panel) => panel.scrollTop)).toBe(500)
})

test('frequently bought goods are added and removed, and goods get a supplier for this customer', async ({ demo, page }) => {
  const [customer] = demo.shop.customers
  const { wholesaler_id } = customer
  const goods = demo.shop.goods[0]
  const own = () => ({
    often: demo.shop.oftenItems.filter((row) => row.wholesaler_id === wholesaler_id).map((row) => row.item_sku_id),
    supplied: demo.shop.customerSuppliers.filter((row) => row.wholesaler_id === wholesaler_id),
  })
  demo.shop.oftenItems = []
  demo.shop.customerSuppliers = []
  await demo.open(`pages/customer/customer-detail/index?id=${wholesaler_id}&activeCurrent=6`)
  const choose = async () => {
    await top(page).getByRole('button', { name: '选择商品' }).filter({ visible: true }).tap()
    await page.getByRole('checkbox', { name: goods.title }).tap()
    await button(page, '确定').tap()
    await expect(rows(page)).toHaveText([new RegExp(goods.title)])
  }
  await choose()
  expect(own().often).toEqual([goods.sku[0].item_sku_id])
  await button(page, `删除${goods.title}`).tap()
  await agree(page)
  await expect(rows(page)).toHaveCount(0)
  expect(own().often).toEqual([])

  await tab(page, '指定供应商')
  await choose()
  await page.getByText('指定供应商：').tap()
  await expect(title(page)).toHaveText('选择供应商')
  // The phone may kill the app while the picker is open.
  await page.reload()
  const name = await rows(page).first().getByRole('button').textContent()
  await rows(page).first().tap()
  await expect(page.getByRole('alertdialog')).toContainText(`指定供应商改为${name}？`)
  await agree(page)
  await expect(title(page)).toHaveText('客户详情')
  await expect(rows(page)).toContainText(name!)
  expect(own().supplied).toMatchObject([{ supplier_id: demo.shop.suppliers.find((row) => row.supplier_name === name)!.supplier_id }])
})

test('editing a customer’s sub-account keeps its password and a colleague’s changes', async ({ demo, page }) => {
  const [{ wholesaler_id }] = demo.shop.customers
  demo.shop.customerAccounts = []
  await demo.open(`pages/customer/customer-detail/index?id=${wholesaler_id}&activeCurrent=8`)
  await button(page, '添加子账号').tap()
  await page.getByPlaceholder('请输入账号名称').fill('采购')
  await page.getByPlaceholder('请输入登录账号').fill('buyer')
  await page.getByPlaceholder('请输入密码').fill('12345678')
  await button(page, '确定').tap()
  await expect(page.getByText('需6-32位汉字/字母/数字组合')).toBeVisible()
  await expect(page.getByText('需包含数字/字母/符号中的至少两种，长度6-32位')).toBeVisible()
  await page.getByPlaceholder('请输入登录账号').fill('buyer01')
  await page.getByPlaceholder('请输入密码').fill('secret88')
  await loseAnswer(page, '/wholesaler/addWholesalerAccount')
  await button(page, '确定').tap()
  await expect(rows(page)).toContainText('状态：正常')
  const { password } = demo.shop.customerAccounts[0]
  expect(password).not.toContain('secret88')

  await button(page, '编辑采购').tap()
  demo.shop.customerAccounts[0].contact_name = '王会计'
  await page.getByRole('switch', { name: '账号状态' }).tap()
  await button(page, '确定').tap()
  await expect(rows(page)).toContainText('状态：禁用')
  expect(demo.shop.customerAccounts).toMatchObject([{ name: '采购', contact_name: '王会计', status: -1, password }])
})

import type { Locator } from '@playwright/test'
import { expect, test, toastOf, top, type Demo } from './fixture'

const giveClerk = (demo: Demo, ...rights: string[]) => (demo.shop.roles.find((row) => row.name === '业务员')!.purview = rights)

test('users who may only read an order are refused before they can type anything', async ({ demo, page }) => {
  giveClerk(demo, 'add_order')
  const order = demo.shop.orders.find((row) => row.status === 10 && row.ship_mode === 1)!
  const control = (name: string) => top(page).getByRole('button', { name, exact: true }).first()
  async function isRefused(begin: Locator) {
    await begin.tap()
    await expect(toastOf(page)).toHaveText('没有权限')
    await expect(page.getByRole('dialog')).toBeHidden()
    await expect(toastOf(page)).toBeHidden()
  }
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`, 'clerk')
  for (const name of ['修改下单人', '修改', '修改运费', '作废']) await isRefused(control(name))
  await top(page).getByText('内部沟通').tap()
  await isRefused(control('添加内部备注'))
  await page.goBack()
  await control('再来一单').tap()
  await expect(page.getByText('复制本订单')).toBeVisible()

  await page.goBack()

  giveClerk(demo, 'order_list')
  await isRefused(control('修改运费'))
  await control('修改运费').tap()
  await expect(page.getByPlaceholder('请输入运费')).toBeVisible()
})

test('a form opens only for users who may save it', async ({ demo, page }) => {
  giveClerk(demo, 'wholesaler_list')
  const { wholesaler_id, name } = demo.shop.customers.find((row) => !row.is_deleted)!
  await demo.open(`pages/customer/customer-detail/index?id=${wholesaler_id}`, 'clerk')
  await page.getByRole('button', { name: '新增销售单' }).tap()
  await expect(toastOf(page)).toHaveText('没有权限')
  await page.getByRole('button', { name: '编辑客户' }).tap()
  await expect(top(page).getByPlaceholder('请输入客户名称')).toHaveValue(name)

  const [, form] = page.url().split('#/')
  giveClerk(demo, 'add_order')
  // The app starts with the rights that are stored on the phone, and loads the current ones in the background.
  await demo.open('', 'clerk')
  await expect(page.getByText('新增销售单')).toBeVisible()
  await demo.open(form, 'clerk')
  await expect(toastOf(page)).toHaveText('没有权限')
})

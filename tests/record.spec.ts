import { agree, button, expect, loseAnswer, test, toastOf, top } from './fixture'

const DETAIL = 'pages/stock/warehouse/warehouse-detail?warehouse_id='

test('a record is saved once, however hasty the finger, and leaving asks while something is unsaved', async ({ demo, page }) => {
  const [warehouse] = demo.shop.warehouses
  await demo.open(DETAIL + warehouse.warehouse_id)
  await button(page, '编辑').tap()
  const name = page.getByPlaceholder('请输入少于64字符')
  await name.fill('东门仓')

  // The phone ends the app in the midst of it.
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).toContain('东门仓')
  warehouse.mobile = '13900001111'
  await page.reload()
  await expect(name).toHaveValue('东门仓')
  await expect(page.getByPlaceholder('请输入手机号码')).toHaveValue('13900001111')
  // Or for good: the next time it is opened anew.
  await page.goto('about:blank')
  await demo.open(DETAIL + warehouse.warehouse_id)
  await button(page, '编辑').tap()
  await button(page, '继续编辑').tap()
  await expect(name).toHaveValue('东门仓')
  await page.goBack()
  await expect(page.getByRole('alertdialog')).toContainText('是否保存')
  await page.goBack()
  await expect(page.getByRole('alertdialog')).toBeHidden()

  let writes = 0
  page.on('request', (request) => (writes += Number(request.url().includes('/warehouse/edit'))))
  const box = (await button(page, '确定').boundingBox())!
  for (const _ of [1, 2]) await page.touchscreen.tap(box.x + 50, box.y + 10)
  await expect(top(page).getByText('东门仓')).toBeVisible()
  expect(writes).toBe(1)
  expect(warehouse.name).toBe('东门仓')
  await expect(page.getByRole('heading', { name: '仓库详情' })).toBeVisible()
})

test('what a colleague has changed meanwhile stays, and the same field is asked about', async ({ demo, page }) => {
  const [warehouse] = demo.shop.warehouses
  await demo.open(DETAIL + warehouse.warehouse_id)
  const edit = async (name: string) => {
    await button(page, '编辑').tap()
    await page.getByPlaceholder('请输入少于64字符').fill(name)
    warehouse.mobile = '13900001111'
  }
  await edit('东门仓')
  await button(page, '确定').tap()
  await expect(top(page).getByText('东门仓')).toBeVisible()
  expect(warehouse).toMatchObject({ name: '东门仓', mobile: '13900001111' })

  await edit('西门仓')
  warehouse.name = '南门仓'
  await button(page, '确定').tap()
  const question = page.getByRole('alertdialog')
  await question.getByRole('button', { name: '取消' }).tap()
  expect(warehouse.name).toBe('南门仓')
  await button(page, '确定').tap()
  await question.getByRole('button', { name: '保存' }).tap()
  await expect(top(page).getByText('西门仓')).toBeVisible()
  expect(warehouse.name).toBe('西门仓')
})

test('a save whose answer was lost is looked up, not repeated', async ({ demo, page }) => {
  const { warehouses } = demo.shop
  await demo.open(DETAIL + warehouses[0].warehouse_id)
  await loseAnswer(page, '/warehouse/edit*')
  await button(page, '编辑').tap()
  await page.getByPlaceholder('请输入少于64字符').fill('东门仓')
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('保存成功')
  await expect(top(page).getByText('东门仓')).toBeVisible()

  await page.goto('about:blank')
  const [goods] = demo.shop.goods
  await demo.open(`pages/goods/goods-edit/index?id=${goods.item_id}`)
  await loseAnswer(page, '/item/update')
  await top(page).getByRole('tab', { name: '其它' }).tap()
  await top(page).getByLabel('安全库存').fill('12')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('保存成功')
  expect(Number(goods.stock_safe)).toBe(12)

  await page.goto('about:blank')
  await demo.open('pages/stock/warehouse/index')
  const before = warehouses.length
  await loseAnswer(page, '/warehouse/add*')
  await button(page, '新增仓库').tap()
  await page.getByPlaceholder('请输入少于64字符').fill('西门仓')
  await button(page, '确定').tap()
  await expect(toastOf(page)).toContainText('网络连接失败')
  await button(page, '确定').tap()
  await expect(page.getByRole('alertdialog')).toContainText('可能已经生成')
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).tap()
  await button(page, '返回').tap()
  await button(page, '不保存').tap()
  await expect(top(page).getByText('西门仓')).toBeVisible()
  expect(warehouses).toHaveLength(before + 1)
})

test('after a write whose answer was lost the page shows what the server has', async ({ demo, page }) => {
  const order = demo.shop.orders.find((row) => row.status === 10)!
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await loseAnswer(page, '/order/orderCheck*')
  await button(page, '审核').tap()
  await agree(page)
  await expect(toastOf(page)).toContainText('网络连接失败')
  expect(order.status).not.toBe(10)
  await expect(button(page, '审核')).toBeHidden()
})

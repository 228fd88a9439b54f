import { agree, button, expect, loseAnswer, test, toastOf, top } from './fixture'

const DETAIL = 'pages/stock/warehouse/warehouse-detail?warehouse_id='

test('a double tap saves a record once, and leaving with unsaved changes asks first', async ({ demo, page }) => {
  const [warehouse] = demo.shop.warehouses
  await demo.open(DETAIL + warehouse.warehouse_id)
  await button(page, '编辑').tap()
  const name = page.getByPlaceholder('请输入少于64字符')
  await name.fill('东门仓')

  // The phone kills the app while the form is being filled in.
  const left = () => page.evaluate(() => JSON.stringify(localStorage))
  await expect.poll(left).toContain('东门仓')
  // Only what was typed is stored on the phone, because others may find it.
  expect(await left()).not.toContain(warehouse.address)
  warehouse.mobile = '13900001111'
  await page.reload()
  await expect(name).toHaveValue('东门仓')
  await expect(page.getByPlaceholder('请输入手机号码')).toHaveValue('13900001111')
  // This time the app isn't reloaded, but started again later.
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

  // Drafts are deleted after a month.
  await button(page, '编辑').tap()
  await name.fill('西门仓')
  await expect.poll(left).toContain('西门仓')
  await page.goto('about:blank')
  await page.clock.setFixedTime(Date.now() + 31 * 24 * 3_600_000)
  await demo.open()
  await expect.poll(left).not.toContain('西门仓')
})

test('saving keeps a colleague’s changes to other fields, and asks before overwriting the same field', async ({ demo, page }) => {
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
  // The phone kills the app before the user has decided.
  await page.reload()
  await button(page, '确定').tap()
  await question.getByRole('button', { name: '保存' }).tap()
  await expect(top(page).getByText('西门仓')).toBeVisible()
  expect(warehouse.name).toBe('西门仓')
})

test('a save whose reply got lost is recognised as successful', async ({ demo, page }) => {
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
})

test('a new record that may already be saved isn’t sent again without asking, even after a restart', async ({ demo, page }) => {
  const [customer] = demo.shop.customers
  const points = page.getByPlaceholder('请输入充值积分数')
  const question = page.getByRole('alertdialog')
  // The form's address contains the balance, so it is different each time.
  const grant = () => top(page).locator('article').filter({ hasText: customer.name }).getByRole('button', { name: '充值' }).tap()
  const granted = () => demo.shop.points.filter((row) => row.type === 3 && row.integral_num === 300).length
  await demo.open('pages/finance/integral/index')
  await grant()
  await points.fill('300')
  await page.route('**/integral/incIntegral', async (route) => void (await route.fetch()), { times: 1 })
  await button(page, '保存').tap()
  await expect.poll(granted).toBe(1)

  // The phone kills the app while it waits for the reply.
  await page.goto('about:blank')
  await demo.open('pages/finance/integral/index')
  await grant()
  await button(page, '继续编辑').tap()
  await expect(points).toHaveValue('300')
  await button(page, '保存').tap()
  await expect(question).toContainText('可能已经生成')
  await question.getByRole('button', { name: '取消' }).tap()

  await button(page, '返回').tap()
  await expect(question).toContainText('记录可能已经生成，确定离开吗？')
  await button(page, '离开').tap()
  await grant()
  await button(page, '继续编辑').tap()
  await button(page, '保存').tap()
  await expect(question).toContainText('可能已经生成')
  expect(granted()).toBe(1)

  // A request that the server refuses was certainly not booked.
  await question.getByRole('button', { name: '取消' }).tap()
  await points.fill('0')
  await button(page, '保存').tap()
  await button(page, '再次保存').tap()
  await expect(toastOf(page)).toHaveText('请输入正确的积分数')
  await button(page, '返回').tap()
  await expect(question).toContainText('还没有充值')
})

test('after a lost reply, the page shows the status that the server has', async ({ demo, page }) => {
  const order = demo.shop.orders.find((row) => row.status === 10)!
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await loseAnswer(page, '/order/orderCheck*')
  await button(page, '审核').tap()
  await agree(page)
  await expect(toastOf(page)).toContainText('网络连接失败')
  expect(order.status).not.toBe(10)
  await expect(button(page, '审核')).toBeHidden()
})

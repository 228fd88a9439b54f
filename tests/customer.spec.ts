import type { Page } from '@playwright/test'
import { money } from '../src/common/money'
import { creditState } from '../src/features/customer/customer'
import { agree, button, expect, loseAnswer, test, toastOf } from './fixture'

const LIST = 'pages/customer/customer/index'
/** Taps the middle of the row instead of the name, as a thumb does. The browser then picks the nearest element that can be tapped. */
const tick = (page: Page, { name }: { name: string }) =>
  page
    .getByRole('article')
    .filter({ has: page.getByText(name, { exact: true }) })
    .tap()

test('a batch change reaches the ticked customers and nobody else', async ({ page, demo }) => {
  const { customers, staff } = demo.shop
  const [first, second, third] = customers
  const before = structuredClone(customers)
  const salesman = staff.find((row) => row.true_name === '周婷')!
  await demo.open(LIST)

  await test.step('nothing ticked changes nothing', async () => {
    await page.getByText('批量操作').tap()
    await page.getByRole('button', { name: '设置业务员' }).tap()
    await expect(toastOf(page)).toHaveText('请选择客户！')
  })

  await test.step('a salesman for two', async () => {
    await tick(page, first)
    await page.getByText('取消批量').tap()
    await page.getByText('批量操作').tap()
    await tick(page, third)
    await page.getByRole('button', { name: '设置业务员' }).tap()
    await page.getByPlaceholder('搜索业务员名称/手机号').fill('周婷')
    await expect(page.getByText('陈晓东')).toBeHidden()
    const pick = () => page.getByText('周婷').tap()
    await pick()
    const question = page.getByRole('alertdialog')
    const held = staff.filter((row) => [first.manage_id, third.manage_id].includes(row.manage_id))
    await expect(question).toContainText('将2个客户转给周婷？\n原为：')
    for (const { true_name } of held) await expect(question).toContainText(true_name)
    await question.getByRole('button', { name: '取消' }).tap()
    expect(customers).toEqual(before)
    await page.getByRole('button', { name: '设置业务员' }).tap()
    await pick()
    await agree(page)
    await expect(toastOf(page)).toHaveText('设置成功')
    expect([first, second, third].map((row) => row.manage_id)).toEqual([salesman.manage_id, before[1].manage_id, salesman.manage_id])
    expect(first.department_id).toBe(salesman.department_id)
  })

  await test.step('an area: only those without areas below them can be chosen', async () => {
    await page.getByText('批量操作').tap()
    await tick(page, second)
    await page.getByRole('button', { name: '更多' }).tap()
    await page.getByRole('button', { name: '设置区域' }).tap()
    await page.getByText('株潭片区').tap()
    await page.getByText('湘潭').tap()
    await agree(page)
    // Don't wait for the toast: that of the previous step may still be shown.
    await expect.poll(() => second.business_area_id).toBe(7)
  })

  expect(customers.slice(3)).toEqual(before.slice(3))
})

test('the options of a batch change start with nothing selected, and one must be chosen', async ({ page, demo }) => {
  const second = demo.shop.customers[1]
  await demo.open(LIST)
  for (const [action, choices, field, value] of [
    ['设置结算方式', ['现付', '预付'], 'pay_status', 2],
    ['设置客户标签', ['需冷链', '价格敏感', '早班配送', '早班配送'], 'mark_id', [4, 2]],
  ] as const) {
    await test.step(action, async () => {
      await page.getByText('批量操作').tap()
      await tick(page, second)
      await page.getByRole('button', { name: '更多' }).tap()
      await page.getByRole('button', { name: action }).tap()
      await page.getByRole('button', { name: '确认' }).tap()
      await expect(toastOf(page)).toHaveText(`请选择${action.slice(2)}！`)
      for (const choice of choices) await page.getByRole('button', { name: choice, exact: true }).tap()
      await page.getByRole('button', { name: '确认' }).tap()
      await expect(toastOf(page)).toHaveText('设置成功')
      expect(second[field]).toEqual(value)
    })
  }
})

test('a batch change can be repeated without a customer whom a colleague has deleted', async ({ page, demo }) => {
  const [first, second] = demo.shop.customers
  await demo.open(LIST)
  await page.getByText('批量操作').tap()
  await tick(page, first)
  await tick(page, second)
  demo.shop.customers = demo.shop.customers.filter((row) => row !== first)
  const setKind = async () => {
    await page.getByRole('button', { name: '更多' }).tap()
    await page.getByRole('button', { name: '设置客户类型' }).tap()
    await page.getByRole('button', { name: '会员', exact: true }).tap()
    await page.getByRole('button', { name: '确认' }).tap()
  }
  await setKind()
  await expect(toastOf(page)).toHaveText('客户不存在')
  await expect(page.getByText(first.name, { exact: true })).toBeHidden()
  await page.getByRole('button', { name: '取消', exact: true }).tap()
  await setKind()
  await expect(toastOf(page)).toHaveText('设置成功')
  expect(second.type).toBe(1)
})

test('choosing a salesman in the filter after a cancelled batch change only filters the list', async ({ page, demo }) => {
  const before = structuredClone(demo.shop.customers)
  await demo.open(LIST)
  await page.getByText('批量操作').tap()
  await tick(page, before[0])
  await page.getByRole('button', { name: '设置业务员' }).tap()
  await page.getByText('周婷').waitFor()
  await page.goBack()

  await page.getByRole('button', { name: '筛选' }).tap()
  await page.getByRole('button', { name: '业务员', exact: true }).tap()
  await page.getByPlaceholder('搜索员工名称/联系人/联系方式').fill('周婷')
  await expect(page.getByText('陈晓东')).toBeHidden()
  await page.getByText('周婷').tap()
  await page.getByRole('button', { name: '确定' }).tap()

  const salesman = demo.shop.staff.find((row) => row.true_name === '周婷')!
  const his = before.filter((row) => row.manage_id === salesman.manage_id)
  await expect(page.getByText(`客户数量: ${his.length}`)).toBeVisible()
  expect(demo.shop.customers).toEqual(before)
})

test('ticked customers are deleted after one confirmation, but not while one of them owes money', async ({ page, demo }) => {
  const [first, second] = demo.shop.customers
  second.use_credit_money = money(100)
  Object.assign(first, { use_credit_money: money(0), advance: money(0), cash_back: money(0) })
  for (const row of [...demo.shop.orders, ...demo.shop.returns]) if (row.wholesaler_id === first.wholesaler_id) row.status = 50
  const left = demo.shop.customers.length
  await demo.open(LIST)
  const ask = async () => {
    await page.getByRole('button', { name: '删除' }).last().tap()
    await expect(page.getByRole('alertdialog')).toContainText(/确定删除选中的\d个客户吗？/)
  }

  await page.getByText('批量操作').tap()
  await tick(page, first)
  await tick(page, second)
  await ask()
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toContainText('尚有欠款')
  expect(demo.shop.customers).toHaveLength(left)

  await tick(page, second)
  await ask()
  await page.goBack()
  await ask()
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toHaveText('删除成功')
  await expect(page.getByText(`客户数量: ${left - 1}`)).toBeVisible()
  // Deleted customers stay in the table, because documents still refer to them.
  expect(demo.shop.customers).toHaveLength(left)
})

test('the list shows exceeded credit limits, and frozen customers have no order button', async ({ page, demo }) => {
  const [over, near, frozen] = demo.shop.customers
  const day = (ago: number) => new Date(Date.now() - ago * 86_400_000 + 8 * 3_600_000).toISOString().slice(0, 10)
  const credit = { credit_money: money(500), credit_tip_money: money(80), finance_period: 30, finance_tip_period: 5 }
  Object.assign(over, { ...credit, use_credit_money: money('500.5'), owed_since: day(31) })
  Object.assign(near, { ...credit, use_credit_money: money(420), owed_since: day(25) })
  frozen.status = -1
  await demo.open(LIST)
  const row = (name: string) => page.getByRole('article').filter({ hasText: name })
  await expect(row(over.name)).toContainText('逾期1 天 / 超出0.50 元')
  await expect(row(near.name)).toContainText('80.00 元')
  await expect(row(near.name)).not.toContainText('天')
  await expect(row(frozen.name)).toContainText('禁用')
  await expect(row(frozen.name).getByRole('button', { name: '下单' })).toBeHidden()

  demo.shop.moneyInfo.is_credit_money = -1
  await page.reload()
  await expect(row(over.name)).toContainText('逾期1 天')
  await expect(row(over.name)).not.toContainText('元')
})

test('staff without the right see no customers', async ({ page, demo }) => {
  const asked: string[] = []
  page.on('request', (request) => request.url().includes('/wholesaler/index') && asked.push(request.url()))
  await demo.open(LIST, 'store')
  await expect(toastOf(page)).toHaveText('没有权限')
  await expect(page.getByText('没有权限，请联系管理员')).toBeVisible()
  await page.getByRole('button', { name: '新增客户' }).tap()
  await expect(toastOf(page)).toHaveText('没有权限')
  expect(asked).toEqual([])
})

test('pick-up points are filtered by city, and 重置 shows all of them again', async ({ page, demo }) => {
  await demo.open('pages/carry/index')
  const points = page.getByRole('article')
  const open = demo.shop.carries.filter((row) => row.status === 1)
  const inWuhan = open.filter((row) => row.city_id === 4201)
  await page.getByText('省/市/区').tap()
  for (const name of ['湖北省', '武汉市']) await page.locator('.van-picker').getByText(name, { exact: true }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByText('湖北省/武汉市/', { exact: true })).toBeVisible()
  await expect(points).toHaveCount(inWuhan.length)
  await page.getByPlaceholder('搜索自提点名称').fill('光谷')
  await expect(points).toHaveCount(1)
  await page.getByText('重置').tap()
  await expect(page.getByText('省/市/区')).toBeVisible()
  await expect(page.getByText(open[0].carry_name)).toBeVisible()
})

test('a workbench tile opens the list of customers who exceed their credit limit', async ({ page, demo }) => {
  const beyond = demo.shop.customers.filter((row) => creditState(row) === 'exceed')
  await demo.open('pages/application/application/index')
  await page.getByText('额度超出').tap()
  await expect(page.getByText(`客户数量: ${beyond.length}`, { exact: true })).toBeVisible()
  await expect(page.getByRole('button', { name: beyond[0].name, exact: true })).toBeVisible()
  await page.getByRole('button', { name: '筛选' }).tap()
  await expect(page.getByRole('button', { name: '授信额度' }).first()).toContainText('授信额度超出')
  await page.getByRole('button', { name: '重置' }).tap()
  await expect(page.getByText(`客户数量: ${demo.shop.customers.length}`)).toBeVisible()
})

test('a late reply for a new customer doesn’t replace the customer chosen since', async ({ page, demo }) => {
  const chosen = demo.shop.customers.find((row) => row.status === 1)!
  await demo.open('pages/order/order-add/index')
  const box = page.getByPlaceholder('请输入客户名称').first()
  // A number copied from the phone's call list has invisible characters around it.
  await box.fill('\u202d137 1234 5678\u202c')
  await page.getByRole('button', { name: '添加为客户' }).tap()
  let letGo = () => {}
  const gate = new Promise<void>((resolve) => (letGo = resolve))
  await page.route('**/wholesaler/fastAdd', (route) => gate.then(() => route.continue()))
  await page.getByRole('button', { name: '确定' }).tap()
  await page.goBack()
  await box.fill(chosen.name)
  await page.getByRole('button', { name: chosen.name, exact: true }).tap()
  await expect(box).toHaveValue(chosen.name)
  const found = page.waitForResponse('**/wholesaler/info*')
  letGo()
  await found
  await expect(toastOf(page)).toHaveText('添加成功')
  await button(page, '选择商品').tap()
  await expect(page.getByRole('heading', { name: '选择商品' })).toBeVisible()
  await page.goBack()
  await expect(box).toHaveValue(chosen.name)
})

test('a new customer can be added by phone number while entering an order', async ({ page, demo }) => {
  await demo.open('pages/order/order-add/index')
  const box = page.getByPlaceholder('请输入客户名称').first()
  await box.fill('13712345678')
  await page.getByRole('button', { name: '添加为客户' }).tap()
  const phone = page.getByPlaceholder('请输入联系电话')
  await expect(phone).toHaveValue('13712345678')

  await phone.fill('15412345678')
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toHaveText('请输入正确的电话格式')
  await phone.fill(demo.shop.customers[0].user_name)
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toHaveText('该登录账号已存在')

  await phone.fill('13712345678')
  await page.getByPlaceholder('请输入客户名称').last().fill('新开的面馆')
  // The customer is stored, but the reply gets lost and looking the customer up fails, too. The second tap finds the customer.
  await loseAnswer(page, '/wholesaler/fastAdd')
  await page.route('**/wholesaler/index*', (route) => route.abort(), { times: 1 })
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toContainText('网络连接失败')
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toHaveText('添加成功')
  await expect(box).toHaveValue('新开的面馆')
  expect(demo.shop.customers[0]).toMatchObject({ name: '新开的面馆', mobile: '13712345678' })

  // Text that was typed without choosing a customer doesn't stay.
  await box.fill('福满')
  await page.getByText('福满果蔬批发(朝阳店)').waitFor()
  await box.blur()
  await expect(box).toHaveValue('新开的面馆')
})

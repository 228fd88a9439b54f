import type { Route } from '@playwright/test'
import { audit } from '../demo/audit'
import { adjustAccount, balance, pay, setCharge, unpaidOf } from '../demo/ledger/money'
import { localTime } from '../demo/world'
import { money, plain, yuan, sum } from '../src/common/money'
import { agree, button, expect, holdAnswers, loseAnswer, test, toastOf, top, type Demo } from './fixture'

const contextOf = ({ world, shop }: Demo) => ({ world, shop, staff: shop.staff[0], now: localTime() })

/** Gives a customer `count` unpaid orders of this month, all copies of one. */
function owing({ world, shop }: Demo, count: number) {
  const order = shop.orders.findLast((row) => row.status > 10 && Number(row.unpaid_money) > 0)!
  const orders = Array.from({ length: count }, (_, index) => ({
    ...order,
    order_id: ++world.lastId,
    order_sn: `DD-${1000 + index}`,
    created: localTime(),
    accounting_date: localTime().slice(0, 10),
    lines: [],
    total_payed: money(10 + index),
  }))
  shop.orders = [...shop.orders.filter((row) => row.wholesaler_id !== order.wholesaler_id), ...orders]
  for (const row of orders)
    setCharge(
      contextOf({ world, shop } as Demo),
      { kind: 'customer', id: row.wholesaler_id },
      { kind: 'order', id: row.order_id },
      row.total_payed,
    )
  return orders
}

test('one receipt collects all orders that a customer hasn’t paid in a period, and voiding it makes them unpaid', async ({
  demo,
  page,
}) => {
  const orders = owing(demo, 50)
  const total = sum(orders, (row) => row.unpaid_money)
  demo.delay = 200
  await demo.open('pages/finance/fundGathering/index')
  const row = top(page).locator('article').filter({ hasText: orders[0].name })
  await expect(row).toContainText(`待收金额 ${yuan(total)}`)
  await button(page, '收款').first().tap()
  await expect(top(page).getByLabel('金额:', { exact: true })).toHaveValue(plain(total))

  await test.step('unticking an order removes only this one, even if the list hasn’t loaded all the others', async () => {
    await top(page).getByRole('button', { name: '关联源单' }).tap()
    await expect(top(page).getByText('已选50笔')).toBeVisible()
    await top(page).getByText(orders[2].order_sn).tap()
    await button(page, '确定').tap()
    await expect(top(page).getByText(`待支付金额：￥${yuan(money(Number(total) - 12))}`)).toBeVisible()
    await button(page, `移除${orders[0].order_sn}`).tap()
    await expect(top(page).getByText('核销差额：￥22.00')).toBeVisible()
  })

  await test.step('unticking "全选" leaves no order ticked, not even those that the list hasn’t loaded', async () => {
    await top(page).getByRole('button', { name: '关联源单' }).tap()
    await expect(top(page).getByText(orders[2].order_sn)).toBeVisible()
    const all = top(page).getByRole('checkbox', { name: '全选' })
    await all.tap()
    await expect(all).toBeChecked()
    await all.tap()
    await expect(top(page).getByText('已选0笔')).toBeVisible()
    await page.goBack()
  })

  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('收款金额不能大于待收金额')
  await top(page).getByLabel('金额:', { exact: true }).fill('100')
  await top(page).getByLabel('现金折扣:').fill('5')
  await button(page, '保存').dblclick()
  await expect(page.getByRole('heading', { name: '订单应收款' })).toBeVisible()
  await expect(row).toContainText(`待收金额 ${yuan(money(Number(total) - 105))}`)
  expect(orders.slice(0, 3).map((order) => Number(unpaidOf(demo.shop, { kind: 'order', id: order.order_id })))).toEqual([10, 0, 12])

  await page.goto('about:blank')
  await page.goto(`${demo.url}/#/pages/finance/fundGatheringReceipt/index`)
  await top(page).locator('article').filter({ hasText: orders[0].name }).first().tap()
  await expect(top(page).getByText('￥105.00', { exact: true })).toBeVisible()
  await expect(top(page).getByText(orders[1].order_sn)).toBeVisible()
  await button(page, '作废').tap()
  await page.getByLabel('作废原因').fill('收错客户')
  await loseAnswer(page, '/receipt/cancelReceiptBill')
  await button(page, '确定').tap()
  await expect(top(page).getByText('收错客户')).toBeVisible()
  await expect(top(page).getByText('已作废')).toBeVisible()
  await expect(page.getByLabel('作废原因')).toBeHidden()
  expect([Number(sum(orders, (order) => order.unpaid_money)), audit(demo.shop)]).toEqual([Number(total), []])
})

test('the amount of a receipt is corrected if a colleague has just recorded a payment', async ({ demo, page }) => {
  const [{ wholesaler_id }, ...others] = owing(demo, 3)
  await demo.open('pages/finance/fundGathering/index')
  await button(page, '收款').first().tap()
  const amount = top(page).getByLabel('金额:', { exact: true })
  await expect(amount).toHaveValue('33')
  const docs = others.map(({ order_id: id }) => ({ kind: 'order' as const, id }))
  pay(contextOf(demo), { kind: 'customer', id: wholesaler_id }, docs, {
    parts: [{ payment_method_id: 3, account_id: 1, money: money(23) }],
  })
  await button(page, '保存').tap()
  await expect(amount).toHaveValue('10')
})

test('an order that the user removes after a refused receipt isn’t paid', async ({ demo, page }) => {
  const orders = owing(demo, 3)
  await demo.open('pages/finance/fundGathering/index')
  await button(page, '收款').first().tap()
  const amount = top(page).getByLabel('金额:', { exact: true })
  await expect(amount).toHaveValue('33')
  let answer = () => {}
  const refuse = async (route: Route) => {
    // After the refusal, the unpaid orders are loaded again.
    answer = await holdAnswers(page, '/order/index')
    await route.fulfill({ json: { code: 1, msg: '账户已停用' } })
  }
  await page.route('**/receipt/createReceiptBill', refuse, { times: 1 })
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('账户已停用')
  await button(page, `移除${orders[0].order_sn}`).tap()
  const reload = page.waitForResponse('**/order/index*')
  answer()
  await reload
  await amount.fill('23')
  await button(page, '保存').tap()
  await expect.poll(() => orders.map((order) => Number(order.unpaid_money))).toEqual([10, 0, 0])
})

test('payments without a document and top-ups ask first if a colleague has just recorded one', async ({ demo, page }) => {
  const [{ wholesaler_id }] = owing(demo, 3)
  const customer = demo.shop.customers.find((row) => row.wholesaler_id === wholesaler_id)!
  const partner = { kind: 'customer' as const, id: wholesaler_id }
  const parts = [{ payment_method_id: 3, account_id: 1, money: money(20) }]
  await demo.open(`pages/finance/fundGatheringReceipt/add?wholesaler_id=${wholesaler_id}`)
  await top(page).getByLabel('金额:', { exact: true }).fill('20')
  await expect(top(page).getByText(`￥${yuan(customer.use_credit_money)}`)).toBeVisible()
  pay(contextOf(demo), partner, [], { parts })
  await button(page, '保存').tap()
  await expect(page.getByRole('alertdialog')).toContainText(`应收余额已变为${yuan(customer.use_credit_money)}元，确定继续收款吗？`)
  await button(page, '取消').tap()
  await expect(top(page).getByText(`￥${yuan(customer.use_credit_money)}`)).toBeVisible()

  const owesTo = ({ supplier_id: id }: { supplier_id: number }) =>
    balance(demo.shop, { account: 'debt', partner: { kind: 'supplier', id } })
  const supplier = demo.shop.suppliers.find((row) => Number(owesTo(row)) > 20)!
  await demo.open('pages/finance/fundPaymentOrders/add')
  await top(page).getByPlaceholder('请输入供应商名称').fill(supplier.supplier_name)
  await button(page, supplier.supplier_name).tap()
  await expect(top(page).getByText(`应付余额：￥${yuan(owesTo(supplier))}`)).toBeVisible()
  await top(page).getByLabel('付款金额:').fill('20')
  pay(contextOf(demo), { kind: 'supplier', id: supplier.supplier_id }, [], { parts })
  await button(page, '保存').tap()
  await expect(page.getByRole('alertdialog')).toContainText(`应付余额已变为${yuan(owesTo(supplier))}元，确定继续付款吗？`)
  await button(page, '取消').tap()

  await demo.open(`pages/finance/fundCustomerCapital/income?wholesaler_id=${wholesaler_id}&name=${customer.name}`)
  await top(page).getByLabel('金额:').fill('300')
  const held = Number(customer.advance)
  const entered = { deposit_id: 1, add_time: localTime(), remark: '', image: [] }
  adjustAccount(contextOf(demo), partner, 'advance', money(300), { payment_method_id: 3, account_id: 1, entered })
  await button(page, '保存').tap()
  await expect(page.getByRole('alertdialog')).toContainText('刚有一笔预存款充值300.00元，确定继续充值吗？')
  await button(page, '取消').tap()
  expect(Number(customer.advance)).toBe(held + 300)
})

test('changing the customer of a receipt clears the form, after a confirmation', async ({ demo, page }) => {
  const [first, second] = demo.shop.customers
  await demo.open(`pages/finance/fundGatheringReceipt/add?wholesaler_id=${first.wholesaler_id}`)
  const box = top(page).getByPlaceholder('请输入客户名称')
  await expect(box).toHaveValue(first.name)
  await top(page).getByLabel('金额:', { exact: true }).fill('80')
  const other = async () => {
    await box.fill(second.name)
    await page.getByRole('button', { name: second.name }).tap()
  }
  await other()
  await button(page, '取消').tap()
  await expect(box).toHaveValue(first.name)
  await expect(top(page).getByLabel('金额:', { exact: true })).toHaveValue('80')
  await other()
  await agree(page)
  await expect(box).toHaveValue(second.name)
  await expect(top(page).getByLabel('金额:', { exact: true })).toHaveValue('')
  await expect(top(page).getByText('请选择支付方式')).toBeVisible()
  // Choosing a payment method that has only one account also chooses the account.
  await top(page).getByRole('button', { name: '收款方式' }).tap()
  await page.getByRole('dialog').getByText('微信线下').tap()
  await expect(top(page).getByText('微信收款码')).toBeVisible()
})

test('a receipt without documents whose reply got lost shows the new balance, and isn’t sent again without asking', async ({
  demo,
  page,
}) => {
  const [order] = owing(demo, 3)
  const customer = demo.shop.customers.find((row) => row.wholesaler_id === order.wholesaler_id)!
  await demo.open(`pages/finance/fundGatheringReceipt/add?wholesaler_id=${customer.wholesaler_id}`)
  await top(page).getByLabel('金额:', { exact: true }).fill('5')
  await expect(top(page).getByText(`￥${yuan(customer.use_credit_money)}`)).toBeVisible()
  await loseAnswer(page, '/receipt/createReceiptBill')
  const before = Number(customer.use_credit_money)
  await button(page, '保存').tap()
  await expect(top(page).getByText(`￥${yuan(money(before - 5))}`)).toBeVisible()
  await button(page, '保存').tap()
  await expect(page.getByRole('alertdialog')).toContainText('上次保存没有收到结果')
})

test('one payment settles all unpaid purchases from a supplier in a period', async ({ demo, page }) => {
  await demo.open('pages/finance/fundPaymentPurchase/index')
  const name = await top(page).locator('article b').first().textContent()
  const supplier = demo.shop.suppliers.find((row) => row.supplier_name === name)!
  const branches = Array.from({ length: 10 }, (_, at) => ({ ...supplier, supplier_id: ++demo.world.lastId, supplier_name: `${name}${at}` }))
  demo.shop.suppliers = [...branches, ...demo.shop.suppliers]
  // Some servers return only the first ten rows if the request has no limit.
  await page.route(/supplier\/index\?(?!.*limit=)/, (route) => route.continue({ url: `${route.request().url()}&page=1` }))
  await button(page, '付款').first().tap()
  await expect(top(page).getByPlaceholder('请输入供应商名称')).toHaveValue(name!)
  await expect(top(page).getByText('应付余额：')).toBeVisible()
  await button(page, '保存').tap()
  await expect(top(page).locator('article').filter({ hasText: name! })).toBeHidden()
  const { partner, docs } = demo.shop.bills.at(-1)!
  expect([partner.kind, docs.length > 0, docs.every((doc) => !Number(unpaidOf(demo.shop, doc))), audit(demo.shop)]).toEqual([
    'supplier',
    true,
    true,
    [],
  ])
})

test('a lost reply doesn’t top up an account twice, and a deduction needs an SMS code', async ({ demo, page }) => {
  const customer = demo.shop.customers[1]
  const before = Number(customer.advance)
  await demo.open('pages/finance/fundCustomerCapital/index')
  await top(page).locator('article').filter({ hasText: customer.name }).tap()
  await expect(page.getByRole('heading', { name: '资金明细' })).toBeVisible()
  await button(page, '充值').tap()
  await top(page).getByLabel('金额:').fill('120.5')
  await loseAnswer(page, '/finance/wholesalerIncome')
  await button(page, '保存').tap()
  await expect(top(page).getByText('+120.50')).toHaveCount(1)

  await button(page, '扣款').tap()
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请输入扣款金额')
  await top(page).getByLabel('金额:').fill('20')
  await button(page, '保存').tap()
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('请输入4位短信验证码')
  await button(page, '发送').tap()
  await expect(toastOf(page)).toHaveText('发送成功')
  await page.getByPlaceholder('请输入短信验证码').fill(demo.world.sms[`check/${demo.shop.staff[0].manage_id}`])
  await button(page, '确定').tap()
  await expect(top(page).getByText('-20.00', { exact: true })).toBeVisible()
  expect(Number(customer.advance)).toBe(before + 100.5)
})

test('a statement needs a customer, and a double tap doesn’t grant points twice', async ({ demo, page }) => {
  const [customer] = demo.shop.customers
  // Debts for two orders that have been deleted since.
  for (const amount of [11.11, 22.22])
    setCharge(contextOf(demo), { kind: 'customer', id: customer.wholesaler_id }, { kind: 'order', id: ++demo.world.lastId }, money(amount))
  await page.route('**/receipt/wholesalerBill?*', async (route) => {
    const reply = await (await route.fetch()).json()
    reply.data.list = reply.data.list.map((row: object) => ({ payment_time: null, ...row }))
    await route.fulfill({ json: reply })
  })
  await demo.open('pages/finance/fundCustomerPayment/index')
  await page.getByRole('button', { name: '财务日期' }).tap()
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('请选择客户')
  await page.getByPlaceholder('请输入客户名称').fill(customer.name)
  await page.getByRole('button', { name: customer.name }).tap()
  await expect(top(page).getByText(String(customer.use_credit_money)).first()).toBeVisible()
  const again = page.waitForResponse(/wholesalerBill\?/)
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await again
  for (const amount of ['11.11', '22.22']) await expect(top(page).getByText(amount, { exact: true })).toBeVisible()
  await button(page, '分享').tap()
  await expect(page.getByText(`${demo.shop.info.shop_name}的对账单`)).toBeVisible()

  await page.goto('about:blank')
  await page.goto(`${demo.url}/#/pages/finance/integral/index`)
  await top(page).locator('article').filter({ hasText: customer.name }).getByRole('button', { name: '充值' }).tap()
  await page.getByPlaceholder('请输入充值积分数').fill('30')
  await button(page, '保存').dblclick()
  await expect(page.getByRole('heading', { name: '客户积分' })).toBeVisible()
  expect(demo.shop.points.filter((row) => row.type === 3 && row.integral_num === 30)).toHaveLength(1)
})

test('recording a payment asks first if a colleague has just recorded one, and uses the time of saving', async ({ demo, page }) => {
  const [order] = owing(demo, 1)
  const [owner, colleague] = demo.shop.staff
  const note = (amount: number) =>
    pay({ ...contextOf(demo), staff: colleague }, { kind: 'customer', id: order.wholesaler_id }, [{ kind: 'order', id: order.order_id }], {
      parts: [{ payment_method_id: 3, account_id: 1, money: money(amount) }],
    })
  await demo.open(`pages/order/order-collection-add/index?id=${order.order_id}`)
  await top(page).getByLabel('支付金额:').fill('2')
  note(3)
  // The phone kills the app while the form is being filled in.
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).toContain('"offline_money\\":\\"2')
  await page.reload()
  await expect(top(page).getByLabel('支付金额:')).toHaveValue('2')
  const later = new Date(Date.now() + 60_000)
  await page.clock.setFixedTime(later)
  await button(page, '保存').tap()
  await expect(page.getByText(`${colleague.true_name}刚收款3.00元，确定再次收款吗？`)).toBeVisible()
  await button(page, '取消').tap()
  await expect(top(page).getByText('待收款金额(元): 7.00')).toBeVisible()
  await expect(top(page).getByLabel('支付金额:')).toHaveValue('2')
  await button(page, '保存').tap()
  await agree(page)
  await expect.poll(() => demo.shop.bills.at(-1)).toMatchObject({ true_name: owner.true_name, date: localTime(later) })

  // Wait until the app has gone back to the workbench: otherwise it would go back from the next page instead.
  await expect(page.getByRole('heading', { name: '工作台' })).toBeVisible()
  await page.goto('about:blank')
  await page.goto(`${demo.url}/#/pages/finance/fundGathering/index`)
  await button(page, '收款').first().tap()
  const amount = top(page).getByLabel('金额:', { exact: true })
  await expect(amount).toHaveValue('5')
  await amount.fill('1')
  note(3)
  await button(page, '保存').tap()
  await expect(page.getByText('关联源单的待付金额已变为2.00元，确定继续收款吗？')).toBeVisible()
  await agree(page)
  await expect.poll(() => Number(order.unpaid_money)).toBe(1)
})

test('an order can be paid with a payment method that has no accounts', async ({ demo, page }) => {
  const [order] = owing(demo, 1)
  demo.shop.accounts = demo.shop.accounts.filter((row) => row.payment_method_id !== 3)
  await demo.open(`pages/order/order-collection-add/index?id=${order.order_id}`)
  // All that is left is proposed.
  await button(page, '支付金额').tap()
  await button(page, '确定').tap()
  await expect(top(page).getByLabel('支付金额:')).toHaveValue(yuan(order.unpaid_money))
  await button(page, '保存').tap()
  await expect.poll(() => demo.shop.bills.at(-1)?.parts).toMatchObject([{ payment_method_id: 3, money: 10 }])
})

import type { Page } from '@playwright/test'
import { plain } from '@/common/money'
import { audit } from '../demo/audit'
import { createReturn, receive, returnable, returnRef, review, send } from '../demo/chargeback/returns'
import * as steps from '../demo/order/steps'
import { unpaidOf } from '../demo/ledger/money'
import { localTime } from '../demo/world'
import { agree, button, expect, holdAnswers, loseAnswer, test, toastOf, top, type Demo } from './fixture'

test.afterEach(({ demo }) => expect(audit(demo.shop)).toEqual([]))

/** Returns the newest completed order that has a line with at least four pieces to return. */
function arrived(demo: Demo) {
  const find = (row: (typeof demo.shop.orders)[number]) =>
    row.lines.find((line) => line.is_gift !== 1 && line.type_unit === 1 && Number(returnable(demo.shop, line)) >= 4)
  const order = demo.shop.orders.findLast((row) => row.status === 50 && !row.return_order_sn.length && find(row))!
  return { order, line: find(order)! }
}

const heading = (page: Page, name: string) => expect(page.getByRole('heading', { name, exact: true })).toBeVisible()

test('returned goods go back into stock, and the customer gets the money back', async ({ demo, page }) => {
  const { order, line } = arrived(demo)
  const context = { world: demo.world, shop: demo.shop, staff: demo.shop.staff[0], now: localTime() }
  if (Number(order.unpaid_money)) steps.receivePayment(context, order, order.unpaid_money, 3)
  order.lines = [line]
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await button(page, '退货').tap()
  await expect(top(page).getByText(line.item_title)).toBeVisible()
  await top(page).getByRole('button', { name: '修改' }).tap()
  await top(page).getByLabel('数量').fill('3')
  await button(page, '保存修改').tap()
  await top(page).getByPlaceholder('请输入备注信息').fill('番茄压软了')

  // The phone kills the app. All input is restored.
  await page.reload()
  await expect(top(page).getByPlaceholder('请输入备注信息')).toHaveValue('番茄压软了')
  await expect(top(page).getByText('x3')).toBeVisible()
  await button(page, '提交').dblclick()
  await heading(page, '退单列表')
  await top(page).getByRole('article').first().tap()

  await button(page, '审核').tap()
  await expect(page.getByRole('alertdialog')).toContainText('剩余可退金额')
  await agree(page)
  await top(page).getByRole('contentinfo').getByRole('button', { name: '发货' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '发货', exact: true }).tap()
  await button(page, '收货').tap()
  await agree(page)
  await expect(button(page, '完成')).toBeVisible()
  const [made, ...others] = demo.shop.returns.filter((row) => row.order_id === order.order_id)
  expect([made.status, Number(made.lines[0].total), others.length]).toEqual([40, 3, 0])

  await page.getByText('入库明细').tap()
  await top(page).getByLabel('数量').fill('2')
  await button(page, '入库').tap()
  await expect(toastOf(page)).toHaveText('入库成功')
  await expect(top(page).getByLabel('数量')).toHaveValue('1')
  await button(page, '入库').tap()
  await expect(top(page).getByText('入库单号:')).toHaveCount(2)
  await page.goBack()
  await expect(top(page).getByText('已入库')).toBeVisible()

  const left = Number(made.lines[0].entered!.total_fee)
  await page.getByText('退款记录').tap()
  await button(page, '添加退款').tap()
  await top(page)
    .getByLabel('预存款支付')
    .fill(String(left + 1))
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('退费金额总和不能大于退款金额')
  await top(page)
    .getByLabel('预存款支付')
    .fill(String(left - 1))
  await button(page, '保存').tap()
  await page.getByRole('alertdialog').filter({ hasText: '不能再次退款' }).getByRole('button', { name: '取消' }).tap()
  await top(page).getByLabel('预存款支付').fill(String(left))
  await loseAnswer(page, '/returnOrder/returnRefund')
  await button(page, '保存').tap()
  await expect(top(page).getByText('已退款')).toBeVisible()
  expect(Number(unpaidOf(demo.shop, returnRef(made)))).toBe(0)

  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await expect(top(page).getByText('退', { exact: true })).toBeVisible()
})

test('changing the customer of a return removes its goods and the linked order', async ({ demo, page }) => {
  const { order } = arrived(demo)
  await demo.open(
    `pages/chargeback/chargeback-add/index?order_id=${order.order_id}&wholesaler_id=${order.wholesaler_id}&name=${encodeURIComponent(order.name)}`,
  )
  await expect(page.getByText(order.order_sn)).toBeVisible()
  await expect(page.getByText('已选商品清单')).toBeVisible()
  const other = demo.shop.customers.find((row) => row.wholesaler_id !== order.wholesaler_id && row.status === 1)!
  await button(page, '选择客户').tap()
  await agree(page)
  await page.getByPlaceholder('搜索客户名称').fill(other.name)
  await top(page).getByText(other.name).first().tap()
  await expect(page.getByText('已选商品清单')).toBeHidden()
  await page.reload()
  await expect(page.getByText(other.name)).toBeVisible()
  await expect(page.getByRole('switch', { name: '关联订单' })).not.toBeChecked()
  await button(page, '提交').tap()
  await expect(toastOf(page)).toHaveText('请选择商品!')
})

test('a creator chosen for a return stays when its order is chosen again', async ({ demo, page }) => {
  const { order } = arrived(demo)
  const [maker, other] = demo.shop.staff.filter((row) => row.status === 1 && row.manage_id !== order.create_manage_id)
  const creator = top(page).getByRole('button', { name: /^下单人/ })
  const chooseOrder = async () => {
    await top(page)
      .getByRole('button', { name: /^订单单号/ })
      .tap()
    const answer = await holdAnswers(page, '/returnOrder/relevanceOrder')
    await top(page).getByRole('article').filter({ hasText: order.order_sn }).tap()
    // Until its goods are here, the return can't be saved with those of the order before.
    await expect(page.getByRole('heading', { name: '退货单' })).toBeVisible()
    await expect(page.getByRole('status')).toContainText('加载中')
    answer()
    await expect(top(page).getByText('已选商品清单')).toBeVisible()
  }
  await demo.open(
    `pages/chargeback/chargeback-add/index?wholesaler_id=${order.wholesaler_id}&name=${encodeURIComponent(order.name)}`,
    maker.username,
  )
  await page.getByRole('switch', { name: '关联订单' }).tap()
  await chooseOrder()
  await expect(creator).toContainText(order.create_manage_name)
  // Nobody of the staff created an order that its customer placed.
  Object.assign(order, { create_manage_id: 0, create_manage_name: '' })
  await chooseOrder()
  await expect(creator).toContainText(maker.true_name)
  await creator.tap()
  await top(page).getByText(other.true_name).first().tap()
  await chooseOrder()
  await expect(creator).toContainText(other.true_name)
})

test('a new price updates the subtotal of a returned line, and unsaved changes to a stored return survive a restart', async ({
  demo,
  page,
}) => {
  const row =
    demo.shop.returns.find((each) => each.status === 10 && each.type === 1) ?? demo.shop.returns.find((each) => each.status === 10)!
  // Some servers send a line's quantity only in base units. With 0 instead, saving would remove the line.
  demo.frugal = true
  await demo.open(`pages/chargeback/chargeback-goods-edit/index?return_order_id=${row.return_order_id}`)
  await expect(top(page).getByLabel('数量')).toHaveValue(plain(row.lines[0].entered!.total))
  demo.frugal = false
  await demo.open(`pages/chargeback/chargeback-detail/index?id=${row.return_order_id}`)
  await top(page).getByRole('button', { name: '修改', exact: true }).tap()
  await top(page).getByPlaceholder('价格').fill('2.5')
  await expect(top(page).getByPlaceholder('小计')).toHaveValue((Number(row.lines[0].entered!.total) * 2.5).toFixed(2))
  await page.waitForFunction(() => Object.keys(localStorage).some((key) => key.includes('returnOrder-lines-draft')))
  await page.reload()
  await expect(top(page).getByPlaceholder('价格')).toHaveValue('2.5')
  await top(page).getByRole('button', { name: '删除商品' }).tap()
  await agree(page)
  await expect(toastOf(page)).toHaveText('最少保留一个退货商品')
  await button(page, '保存修改').tap()
  await expect.poll(() => Number(row.lines[0].entered!.price)).toBe(2.5)
})

test('weighed goods come back into stock by their weight', async ({ demo, page }) => {
  const { shop } = demo
  const goods = shop.goods.find((row) => row.unit_type === 2)!
  const context = { world: demo.world, shop, staff: shop.staff[0], now: localTime() }
  const line = {
    item_id: goods.item_id,
    item_sku_id: goods.sku[0].item_sku_id,
    sku_sn: '',
    type_unit: 4,
    total: 2,
    unit_total: 20.5,
    price: 3,
    total_fee: 61.5,
  }
  const made = createReturn(context, {
    accounting_date: '2026-12-31',
    wholesaler_id: shop.customers[0].wholesaler_id,
    order_id: '',
    type: 1,
    item_info: [line as never],
    remark: '',
    remark_image: [],
    return_order_remark_id: '',
    create_manage_id: 1,
    create_manage_name: '',
  })
  review(context, made)
  send(context, made, { shiped: '', express_name: '', express_sn: '', deliver_remark: '' })
  receive(context, made)
  await demo.open(`pages/chargeback/chargeback-delivery/index?return_order_id=${made.return_order_id}`)
  const weight = top(page).getByLabel('数量').first()
  await expect(weight).toHaveValue('20.5')
  // A weight of 0 sets the number of boxes to 0, too. Only the weight counts.
  await weight.fill('0')
  await weight.blur()
  await weight.fill('12.3')
  await loseAnswer(page, '/returnOrder/returnRuku')
  await button(page, '入库').tap()
  await expect(toastOf(page)).toHaveText('操作成功')
  await expect(weight).toHaveValue('8.2')
  expect(Number(made.lines[0].stocked)).toBe(12.3)
  // The rest is so little that the number of boxes would be rounded to 0.
  await weight.fill('8.17')
  await button(page, '入库').tap()
  await expect(weight).toHaveValue('0.03')
  await button(page, '入库').tap()
  await expect.poll(() => Number(made.lines[0].stocked)).toBe(20.5)
})

test('returns to a retail store are loaded from the stores’ own endpoints, and are read-only', async ({ demo, page }) => {
  const asked: string[] = []
  await page.route('**/retailReturnOrder/**', (route) => {
    const url = new URL(route.request().url())
    asked.push(`${url.pathname.split('/').at(-1)} ${url.searchParams.get('retail_return_order_id')}`)
    const money = { pay_status: 1, un_refund_money: '5.00', total_fee: '5.00', refund_money: '0.00', return_money: '0.00', list: [] }
    const lines = [{ item_title: '苹果', type_unit: 1, unit_name: '袋', total: '3', stock_total: '1', residue_total: '2' }]
    const data = {
      returnMoneyLog: money,
      returnRukuItem: lines,
      returnRukuLog: {},
      returnOrderProof: [],
      returnOrderLogList: { list: [] },
    }[url.pathname.split('/').at(-1)!]
    return route.fulfill({ json: { code: 0, msg: '', data } })
  })
  await demo.open('pages/chargeback/chargeback-collection/index?id=7&shopReturnOrder=1&isShop=true')
  await expect(page.getByText('待退款金额')).toBeVisible()
  await expect(button(page, '添加退款')).toBeHidden()
  await demo.open('pages/chargeback/chargeback-voucher/index?id=7&shopReturnOrder=1&isShop=true')
  await expect(page.getByText('暂无凭证')).toBeVisible()
  await expect(button(page, '添加交易凭证')).toBeHidden()
  await demo.open('pages/chargeback/chargeback-operating/index?id=7&isShop=true')
  await expect(page.getByText('暂无操作日志')).toBeVisible()
  await demo.open('pages/chargeback/chargeback-delivery/index?return_order_id=7&isShop=true')
  await expect(page.getByText('剩余入库: 2袋')).toBeVisible()
  await expect(button(page, '入库')).toBeHidden()
  expect(new Set(asked)).toEqual(
    new Set(['returnMoneyLog 7', 'returnOrderProof 7', 'returnOrderLogList 7', 'returnRukuLog 7', 'returnRukuItem 7']),
  )
})

test('the return list shows long customer names in full, a phone number if there is no name, and marks linked orders', async ({
  demo,
  page,
}) => {
  const customerOf = (row: { wholesaler_id: number }) => demo.shop.customers.find((other) => other.wholesaler_id === row.wholesaler_id)!
  const bound = demo.shop.returns.findLast((row) => row.order_id)!
  const free = demo.shop.returns.findLast((row) => !row.order_id && customerOf(row) !== customerOf(bound))!
  for (const row of [bound, free]) row.created = localTime()
  customerOf(bound).name = '福满果蔬批发有限责任公司长沙市雨花区高桥大市场分公司朝阳店'
  Object.assign(customerOf(free), { name: '', contact_name: '' })
  await demo.open('pages/chargeback/chargeback/index')
  const rowOf = (row: { return_order_sn: string }) => top(page).getByRole('article').filter({ hasText: row.return_order_sn })
  await expect(rowOf(bound)).toContainText('关')
  await expect(rowOf(free)).not.toContainText('关')
  await expect(rowOf(free).getByRole('button')).toHaveText(customerOf(free).mobile)
  const isWhole = (name: HTMLElement) => name.scrollWidth <= name.clientWidth && name.scrollHeight <= name.clientHeight
  expect(await rowOf(bound).getByRole('button').evaluate(isWhole)).toBe(true)
})

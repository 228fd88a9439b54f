import type { Page } from '@playwright/test'
import { audit } from '../demo/audit'
import * as books from '../demo/books'
import { unpaidOf } from '../demo/ledger/money'
import { returnable, returnRef } from '../demo/return/returns'
import { localTime } from '../demo/world'
import { agree, button, expect, test, toastOf, top, type Demo } from './fixture'

test.afterEach(({ demo }) => expect(audit(demo.shop)).toEqual([]))

/** The newest completed order with four pieces or more of a line that can come back. */
function arrived(demo: Demo) {
  const find = (row: (typeof demo.shop.orders)[number]) => row.lines.find((line) => line.is_gift !== 1 && line.type_unit === 1 && Number(returnable(demo.shop, line)) >= 4)
  const order = demo.shop.orders.findLast((row) => row.status === 50 && !row.return_order_sn.length && find(row))!
  return { order, line: find(order)! }
}

const heading = (page: Page, name: string) => expect(page.getByRole('heading', { name, exact: true })).toBeVisible()

test('goods of an order come back, into stock and into the customer’s account', async ({ demo, page }) => {
  const { order, line } = arrived(demo)
  const entry = { world: demo.world, shop: demo.shop, staff: demo.shop.staff[0], now: localTime() }
  if (Number(order.unpaid_money)) books.receive(entry, order, order.unpaid_money, 3)
  order.lines = [line]
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await button(page, '退货').tap()
  await expect(top(page).getByText(line.item_title)).toBeVisible()
  await top(page).getByRole('button', { name: '修改' }).tap()
  await top(page).getByLabel('数量').fill('3')
  await button(page, '保存修改').tap()
  await top(page).getByPlaceholder('请输入备注信息').fill('番茄压软了')

  // The phone ends the app: all is found again.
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

  const left = Number(made.lines[0].typed!.total_fee)
  await page.getByText('退款记录').tap()
  await button(page, '添加退款').tap()
  await top(page).getByLabel('预存款支付').fill(String(left + 1))
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('退费金额总和不能大于退款金额')
  await top(page).getByLabel('预存款支付').fill(String(left))
  await button(page, '保存').tap()
  await expect(top(page).getByText('已退款')).toBeVisible()
  expect(Number(unpaidOf(demo.shop, returnRef(made)))).toBe(0)
})

test('another customer’s return holds none of the first one’s goods', async ({ demo, page }) => {
  const { order } = arrived(demo)
  await demo.open(`pages/chargeback/chargeback-add/index?order_id=${order.order_id}&wholesaler_id=${order.wholesaler_id}&name=${encodeURIComponent(order.name)}`)
  await expect(page.getByText(order.order_sn)).toBeVisible()
  await expect(page.getByText('已选商品清单')).toBeVisible()
  const other = demo.shop.customers.find((row) => row.wholesaler_id !== order.wholesaler_id && row.status === 1)!
  await button(page, '选择客户').tap()
  await agree(page)
  await page.getByPlaceholder('搜索客户名称').fill(other.name)
  await top(page).getByText(other.name).first().tap()
  await expect(page.getByText('已选商品清单')).toBeHidden()
  await expect(page.getByRole('switch', { name: '关联订单' })).not.toBeChecked()
  await button(page, '提交').tap()
  await expect(toastOf(page)).toHaveText('请选择商品!')
})

test('a price set after the quantity counts, and what was entered for a stored return is kept until it is saved', async ({ demo, page }) => {
  const row = demo.shop.returns.find((each) => each.status === 10 && each.type === 1) ?? demo.shop.returns.find((each) => each.status === 10)!
  await demo.open(`pages/chargeback/chargeback-detail/index?id=${row.return_order_id}`)
  await top(page).getByRole('button', { name: '修改', exact: true }).tap()
  await top(page).getByPlaceholder('价格').fill('2.5')
  await expect(top(page).getByPlaceholder('小计')).toHaveValue((Number(row.lines[0].typed!.total) * 2.5).toFixed(2))
  await page.waitForFunction(() => Object.keys(localStorage).some((key) => key.includes('returnOrder-lines-draft')))
  await page.reload()
  await expect(top(page).getByPlaceholder('价格')).toHaveValue('2.5')
  await top(page).getByRole('button', { name: '删除商品' }).tap()
  await agree(page)
  await expect(toastOf(page)).toHaveText('最少保留一个退货商品')
  await button(page, '保存修改').tap()
  await expect.poll(() => Number(row.lines[0].typed!.price)).toBe(2.5)
})

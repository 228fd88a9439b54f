import { button, expect, loseAnswer, test, toastOf, top } from './fixture'

test('an alert lists as many customers as it counts, and can be muted for the ticked ones', async ({ demo, page }) => {
  await demo.open('pages/statistics/customer_alerts/index')
  const debts = top(page).getByRole('button', { name: /^欠款多/ })
  const count = Number(await debts.getByText(/^\d+$/).textContent())
  expect(count).toBeGreaterThan(1)
  await debts.tap()
  await expect(top(page).getByText(`欠款多客户数量: ${count}`)).toBeVisible()
  await button(page, '批量操作').tap()
  await button(page, '取消预警').tap()
  await expect(toastOf(page)).toHaveText('请选择客户')
  const rows = top(page).getByRole('article')
  const [name, other] = await Promise.all(
    [0, 1].map(
      async (place) =>
        (await rows.nth(place).getByRole('button').or(rows.nth(place).locator('p').first()).first().innerText()).split('\n')[0],
    ),
  )
  await rows.nth(0).tap()
  await rows.nth(1).tap()

  // A customer who is removed from the plan is no longer ticked in the list.
  await button(page, '安排跟进').tap()
  await button(page, '拜访').tap()
  await expect(top(page).getByRole('heading', { name: '拜访计划' })).toBeVisible()
  await top(page)
    .getByRole('button', { name: `删除${other}` })
    .tap()
  await button(page, '返回').last().tap()
  const question = page.getByRole('alertdialog').getByRole('button', { name: '不保存' })
  if (await question.isVisible()) await question.tap()
  await expect(top(page).getByRole('checkbox', { checked: true })).toHaveCount(1)

  await button(page, '取消预警').tap()
  await page.getByLabel('天数').fill('400')
  await expect(page.getByText('未来365天将不再预警提醒')).toBeVisible()
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('批量取消预警成功')
  const [silence, ...more] = demo.shop.silences
  expect(more).toEqual([])
  expect(demo.shop.customers.find((row) => row.wholesaler_id === silence.wholesaler_id)!.name).toBe(name)
  await expect(rows.first()).toContainText(name)
})

test('alerts can be reordered and hidden, and a colleague’s changes to the same settings are kept', async ({ demo, page }) => {
  await demo.open('pages/statistics/customer_alerts/alerts_set')
  const first = page.getByText('到期未订货')
  const from = (await first.boundingBox())!
  const touch = await page.context().newCDPSession(page)
  const move = (type: 'touchStart' | 'touchMove', y: number) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: from.x + 150, y }] })
  await move('touchStart', from.y)
  await expect(page.locator('.sortable-chosen')).toBeVisible()
  for (let y = from.y; y < from.y + 190; y += 20) await move('touchMove', y)
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await button(page, '显示久未订货').tap()
  const days = page.getByLabel('新注册未下单天数')
  await days.fill('120')
  await days.blur()
  await expect(days).toHaveValue('31')
  demo.shop.warningRule.debt_money = 777
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('保存成功')
  const { warning_sort: order, ...rule } = demo.shop.warningRule
  expect(order.indexOf('overdue_no_order')).toBeGreaterThan(0)
  expect(rule).toMatchObject({ disable_warning: ['need_focus', 'no_order'], reg_no_order_day: 31, debt_money: 777 })
})

test('a referral campaign keeps the typed commissions while its goods are changed in the picker', async ({ demo, page }) => {
  await demo.open('pages/market/attract/change')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请填写员工拉新提成比例！')
  await page.getByRole('radio', { name: '指定商品' }).tap()
  await button(page, '添加商品').tap()
  const pick = top(page).getByRole('button', { name: /^选择/ })
  await pick.first().tap()
  await pick.first().tap()
  await button(page, '确定').tap()
  const shares = page.getByLabel(/拉新提成比例/)
  await expect(shares).toHaveCount(4)
  for (const [place, share] of ['12.5', '5', '3', '0'].entries()) await shares.nth(place).fill(share)
  await button(page, '添加商品').tap()
  await expect(top(page).getByRole('heading', { name: '选择商品' })).toBeVisible()
  await top(page).getByRole('button', { name: /^删除/ }).last().tap()
  await button(page, '返回').last().tap()
  await expect(shares).toHaveCount(2)
  await expect(shares.first()).toHaveValue('12.5')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('新增成功')
  const [campaign] = demo.shop.campaigns.slice(-1)
  expect(campaign.items).toMatchObject([{ worker: '12.50', wholesaler: '5.00' }])
  // Wait until the app has gone back to the workbench: otherwise going back would interrupt the next start.
  await expect(page.getByText('订单相关')).toBeVisible()

  await demo.open(`pages/market/attract/change?attract_id=${campaign.attract_id}`)
  await shares.first().fill('8')
  await loseAnswer(page, '/attract/editAttract')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('保存成功')
})

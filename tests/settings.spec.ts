import { button, expect, loseAnswer, test, toastOf, top } from './fixture'

test('the shop’s name and opening hours are saved, and hidden hours are kept', async ({ demo, page }) => {
  await demo.open('pages/system/system-menus/index')
  await page.getByText('店铺信息').tap()
  await page.getByLabel('店铺名称:').fill('')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请输入店铺名称')
  await page.getByLabel('店铺名称:').fill('丰禾冷链')
  await button(page, '删除图片').tap()
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('保存成功')
  await expect(top(page).getByText('丰禾冷链')).toBeVisible()
  expect(demo.shop.info.shop_logo).toBe('')

  const weekdays = structuredClone(demo.shop.businessTime.open_weekday)
  await page.getByText('营业时间').tap()
  await button(page, '周二营业时间结束时间').tap()
  await page.getByRole('dialog').getByRole('button', { name: '21时' }).tap()
  await button(page, '确定').tap()
  await expect(button(page, '周二营业时间结束时间')).toHaveText('21:00:00')
  await page.getByRole('radio', { name: '每天' }).tap()
  await expect(button(page, '营业时间段3开始时间')).toHaveText('开始时间')
  await page.getByRole('radio', { name: '休息' }).tap()
  await expect(page.getByText('营业时间段1')).toBeHidden()
  await button(page, '保存').tap()
  // Don't wait for the toast: that of the previous save may still be shown.
  await expect.poll(() => demo.shop.businessTime.shop_open_status).toBe(0)
  expect(demo.shop.businessTime).toMatchObject({
    open_time_type: 2,
    open_weekday: { ...weekdays, Tuesday: { start: '07:30:00', end: '21:00:00' } },
  })
})

test('settings can’t be saved if they failed to load', async ({ demo, page }) => {
  const before = structuredClone(demo.shop.warningNotice)
  await page.route('**/shop/warningNotice', (route) => route.abort(), { times: 1 })
  await demo.open('pages/system/system-menus/alert')
  await expect(button(page, '保存')).toBeDisabled()
  await button(page, '点击重试').tap()
  await button(page, '部门负责人').tap()
  await button(page, '系统管理员').tap()
  await button(page, '系统管理员').tap()
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('保存成功')
  expect(demo.shop.warningNotice).toEqual({ ...before, wholesaler_warning_user_type: [3, 2, 1] })
})

test('opening a notice marks it as read, and a business notice opens the page that it is about', async ({ demo, page }) => {
  await demo.open('pages/home/notice/index')
  const rows = top(page).getByRole('article')
  await expect(rows.first().getByLabel('未读')).toBeVisible()
  await rows.first().tap()
  await expect(top(page).getByRole('heading', { name: '消息详情' })).toBeVisible()
  await button(page, '关闭').tap()
  await expect(rows.first().getByLabel('未读')).toBeHidden()

  const order = demo.shop.notices.find((row) => row.type === 4)!
  demo.shop.notices.unshift({ ...order, manage_notice_id: 1, title: '新功能', page_path: '/pages/nowhere/index?id=1' })
  await page.getByRole('tab', { name: '业务通知' }).tap()
  await rows.filter({ hasText: '新功能' }).tap()
  await expect(toastOf(page)).toHaveText('该功能暂未开放')
  await rows.filter({ hasText: order.title }).tap()
  await expect(top(page).getByText(order.title.split(' ')[1])).toBeVisible()
  expect(order.readers).toHaveLength(1)
})

test('feedback is sent once, and Back then skips the form', async ({ demo, page }) => {
  await demo.open('pages/system/feedback/index')
  await button(page, '添加反馈').tap()
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('请填写反馈标题和内容')
  await page.getByLabel('反馈标题').fill('字太小')
  await page.getByLabel('反馈内容').fill('仓库里看不清')
  await button(page, '确定').tap()
  const row = top(page).getByRole('article').filter({ hasText: '字太小' })
  await row.tap()
  await expect(top(page).getByRole('heading', { name: '意见反馈详情' })).toBeVisible()
  await page.goBack()
  await expect(row).toBeVisible()
  await page.goBack()
  await expect(top(page).getByRole('heading', { name: '意见反馈' })).toBeHidden()
  expect(demo.shop.feedback.filter(({ title }) => title === '字太小')).toHaveLength(1)
})

test('the balance of text messages is right after buying some, even if the reply got lost', async ({ demo, page }) => {
  const before = demo.shop.info.sms_number
  await demo.open('pages/system/sms-recharge/index')
  await button(page, '充值').tap()
  await page.getByRole('radio', { name: '1000条' }).tap()
  const buy = async (choice: string) => {
    await top(page).getByRole('button', { name: '充值', exact: true }).tap()
    await page.getByRole('dialog').getByRole('button', { name: choice }).tap()
  }
  await buy('取消')
  await expect(toastOf(page)).toHaveText('已取消支付')
  await buy('余额不足')
  await expect(toastOf(page)).toHaveText('账户余额不足')
  expect(demo.shop.info.sms_number).toBe(before)

  await loseAnswer(page, '/v3/payments')
  await buy('立即支付')
  await expect(
    top(page)
      .getByText(`当前短信剩余条数：${before + 1000}`)
      .first(),
  ).toBeVisible()
  await buy('立即支付')
  await expect(toastOf(page)).toHaveText('支付成功')
  await expect(top(page).getByText(`当前短信剩余条数：${before + 2000}`)).toBeVisible()
  await page.getByRole('tab', { name: '充值记录' }).tap()
  await expect(top(page).getByText('+1000')).toHaveCount(3)
})

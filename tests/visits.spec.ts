import type { Page } from '@playwright/test'
import { agree, button, expect, holdAnswers, loseAnswer, test, toastOf, top, type Demo } from './fixture'

const DETAIL = 'pages/customer/followUpRecord/detail'
const rows = (page: Page) => top(page).getByRole('article').filter({ visible: true })
const today = () => new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10)

/** Taps today by its number. The first enabled day could be a past one, because these are only disabled after the calendar has opened. */
const pickToday = (page: Page) =>
  page
    .getByRole('gridcell', { name: String(Number(today().slice(8))), exact: true })
    .first()
    .tap()

const ofCustomer = ({ shop }: Demo, wholesaler_id: number) => shop.followUps.filter((row) => row.wholesaler_id === wholesaler_id)
const addressOfNew = ({ wholesaler_id }: { wholesaler_id: number }) => `${DETAIL}?type=add&task_type=1&wholesaler_id=${wholesaler_id}`

/** Returns a customer without any visits, and places the phone at the door. */
async function standAtDoor({ shop }: Demo, page: Page) {
  const customer = shop.customers[3]
  shop.followUps = shop.followUps.filter((row) => row.wholesaler_id !== customer.wholesaler_id)
  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation({ latitude: 28.19, longitude: 112.98 })
  return customer
}

test('a visit is recorded with sign-in and sign-out, and neither a lost reply nor a reload duplicates or loses it', async ({
  demo,
  page,
}) => {
  const customer = await standAtDoor(demo, page)
  const own = () => ofCustomer(demo, customer.wholesaler_id)
  await demo.open('pages/customer/followUpRecord/index', 'clerk')
  await button(page, '新增').tap()
  await page.getByRole('dialog').getByText('拜访').tap()
  await rows(page).filter({ hasText: customer.name }).tap()
  await button(page, '已选好').tap()

  await page.getByText('请输入跟进信息').tap()
  await expect(toastOf(page)).toHaveText('请先签到才可以填写跟进内容')
  await page.getByLabel('联系人').fill('李掌柜')
  // Right after the sign-in, the stored visit has no contact. The typed name must stay.
  await page.route('**/visit/info*', (route) => (Object.assign(own()[0], { contact_name: '' }), route.continue()), { times: 1 })
  await loseAnswer(page, '/visit/signIn')
  await button(page, '签到').tap()
  await expect(page.getByText('已在店')).toBeVisible()
  expect(own()).toHaveLength(1)

  await page.getByPlaceholder('请输入跟进信息').fill('下周送样品')
  await page.reload()
  await expect(page.getByPlaceholder('请输入跟进信息')).toHaveValue('下周送样品')
  await expect(page.getByText('李掌柜')).toBeVisible()
  await loseAnswer(page, '/visit/signOut')
  await button(page, '签退').tap()
  await expect(button(page, '已签退')).toBeDisabled()
  await expect(page.getByPlaceholder('请输入跟进信息')).toHaveValue('下周送样品')
  expect(own()[0]).toMatchObject({ status: 1, content: '' })

  await button(page, '保存').dblclick()
  await expect(toastOf(page)).toHaveText('保存成功')
  await expect(rows(page).first()).toContainText('下周送样品')
  expect(own()).toMatchObject([{ status: 2, content: '下周送样品', contact_name: '李掌柜' }])
})

test('Back from an order that was placed during a visit leads to the visit, with what was typed', async ({ demo, page }) => {
  const customer = await standAtDoor(demo, page)
  demo.shop.visitSettings.must_sign = -1
  demo.shop.info.order_merge_status = -1
  Object.assign(demo.shop, { orderFields: [] })
  await demo.open(addressOfNew(customer))
  await page.getByPlaceholder('请输入跟进信息').fill('下周送样品')
  await button(page, '新增销售单').tap()
  await button(page, '历史订单').tap()
  await button(page, '复制订单').first().tap()
  await button(page, '结算').tap()
  await button(page, '下单').tap()
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
  await page.goBack()
  await expect(top(page).getByPlaceholder('请输入跟进信息')).toHaveValue('下周送样品')
})

test('if a colleague forgot to sign out, the user can continue that visit or start a new one', async ({ demo, page }) => {
  const customer = await standAtDoor(demo, page)
  const { shop } = demo
  shop.visitSettings.must_sign = -1
  // Both phones report the same position, because they get it from the same network.
  await demo.open(addressOfNew(customer))
  await button(page, '签到').tap()
  await expect(page.getByText('已在店')).toBeVisible()
  const own = () => ofCustomer(demo, customer.wholesaler_id)
  const [earlier] = own()
  earlier.content = '同事已谈好价格'
  earlier.signIn!.time = `${today()} 09:12:00`

  await page.goto('about:blank')
  await demo.open(addressOfNew(customer))
  await page.getByPlaceholder('请输入跟进信息').fill('下周送样品')
  await button(page, '签到').tap()
  const question = page.getByRole('alertdialog')
  const salesman = shop.staff.find((row) => row.manage_id === customer.manage_id)!.true_name
  await expect(question).toContainText(`${salesman} 09:12 已签到，尚未签退`)
  await page.goBack()
  await expect(question).toBeHidden()
  await expect(button(page, '签到')).toBeVisible()

  await loseAnswer(page, '/visit/signIn')
  await button(page, '签到').tap()
  await button(page, '新建拜访').tap()
  await expect(page.getByText('已在店')).toBeVisible()
  await button(page, '签退').tap()
  await expect(button(page, '已签退')).toBeVisible()
  expect(own()).toMatchObject([{ content: '同事已谈好价格' }, { signOut: {} }])
  expect(earlier.signOut).toBeUndefined()

  // The phone kills the app before the visit is saved.
  await page.goto('about:blank')
  await demo.open(`${DETAIL}?type=edit&visit_id=${earlier.visit_id}`)
  await page.getByPlaceholder('请输入跟进信息').fill('同事已谈好价格，月结')
  await page.goto('about:blank')
  await demo.open(addressOfNew(customer))
  await page.getByPlaceholder('请输入跟进信息').fill('样品已送')
  await button(page, '签到').tap()
  await button(page, '继续该拜访').tap()
  await button(page, '继续编辑').tap()
  await expect(page.getByPlaceholder('请输入跟进信息')).toHaveValue('同事已谈好价格，月结\n样品已送')
  expect(own()).toHaveLength(2)
})

test('leaving the page while the position is being found cancels the sign-in', async ({ demo, page }) => {
  const customer = await standAtDoor(demo, page)
  await demo.open(addressOfNew(customer))
  await page.evaluate(() => {
    const { geolocation } = navigator
    const locate = geolocation.getCurrentPosition.bind(geolocation)
    const answer = (take: PositionCallback) => () =>
      new Promise<void>((resolve) => locate((position) => (take(position), setTimeout(resolve))))
    geolocation.getCurrentPosition = (take) => Object.assign(window, { locate: answer(take) })
  })
  const asked: string[] = []
  page.on('request', (request) => asked.push(new URL(request.url()).pathname))
  await button(page, '签到').tap()
  await expect(page.getByText('定位中...')).toBeVisible()
  await page.goBack()
  await expect(button(page, '签到')).toBeHidden()
  await page.evaluate(() => (window as unknown as { locate: () => Promise<void> }).locate())
  expect(asked).not.toContain('/places')
})

test('photos of a visit are uploaded after a restart if the network failed, and the chosen salesman is saved with it', async ({
  demo,
  page,
}) => {
  const customer = await standAtDoor(demo, page)
  await demo.open(addressOfNew(customer))
  await button(page, '签到').tap()
  await expect(page.getByText('已在店')).toBeVisible()
  await page.getByText('业务员').tap()
  await rows(page).filter({ hasText: '李敏' }).tap()

  await page.route('**/upload/**', (route) => route.abort())
  const photo = await page.screenshot()
  await button(page, '添加图片').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('从相册中选择').tap()])
  await chooser.setFiles(['a.png', 'b.png'].map((name) => ({ name, mimeType: 'image/png', buffer: photo })))
  await expect(button(page, '点击重试')).toHaveCount(2)
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('图片还没有上传完成')

  await page.unroute('**/upload/**')
  let [underWay, most] = [0, 0]
  await page.route('**/upload/**', async (route) => {
    most = Math.max(most, ++underWay)
    const response = await route.fetch()
    underWay--
    await route.fulfill({ response })
  })
  await page.reload()
  await expect(top(page).locator('img[src*="/files/"]')).toHaveCount(2)
  expect(most, 'photos that share a slow line').toBe(1)
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('保存成功')
  const [{ images, manage_id }] = ofCustomer(demo, customer.wholesaler_id)
  expect(images.toSorted()).toEqual(demo.shop.pictureSpace.map((row) => row.file_url).toSorted())
  expect(images).toHaveLength(2)
  expect(manage_id).toBe(demo.shop.staff.find((row) => row.true_name === '李敏')!.manage_id)
})

test('replying to a visit keeps the text that a colleague has just changed', async ({ demo, page }) => {
  const visit = demo.shop.followUps.find((row) => row.status === 2)!
  await demo.open(`${DETAIL}?type=edit&visit_id=${visit.visit_id}`)
  await expect(page.getByPlaceholder('请输入跟进信息')).toHaveValue(visit.content)
  visit.content = '同事改过的内容'
  await page.route('**/visit/reply', (route) => route.abort(), { times: 1 })
  await button(page, '回复').tap()
  await page.getByLabel('回复内容').fill('已安排')
  await page.getByRole('dialog').getByRole('button', { name: '保存' }).tap()
  await expect(toastOf(page)).toContainText('网络连接失败')
  await page.getByRole('dialog').getByRole('button', { name: '保存' }).tap()
  await expect(rows(page)).toContainText(['已安排'])
  await expect(page.getByPlaceholder('请输入跟进信息')).toHaveValue('同事改过的内容')
})

test('a visit opens even if the request for the shop’s rules is refused', async ({ demo, page }) => {
  const customer = await standAtDoor(demo, page)
  await page.route('**/visitTask/config', (route) => route.fulfill({ json: { code: 1, msg: '没有权限' } }))
  await demo.open(addressOfNew(customer))
  await expect(button(page, '签到')).toBeVisible()
})

test('signing in is refused too far from the customer, and can set a missing customer position', async ({ demo, page }) => {
  const customer = await standAtDoor(demo, page)
  const address = customer.address
  demo.shop.visitSettings.sign_distance_status = 1
  // The page can't be used without the shop's rules.
  await page.route('**/visitTask/config', (route) => route.abort(), { times: 1 })
  await demo.open(addressOfNew(customer))
  await button(page, '点击重试').tap()
  await button(page, '签到').tap()
  await expect(toastOf(page)).toHaveText('打卡失败，请在目标地200米范围内打卡！')

  Object.assign(customer, { latitude: '', longitude: '' })
  await page.reload()
  await button(page, '签到').tap()
  await button(page, '同步客户定位并签到').tap()
  await expect(page.getByText('已在店')).toBeVisible()
  expect([Math.round(Number(customer.latitude)), customer.address]).toEqual([28, address])
})

test('customers ticked for a visit plan stay ticked after a search and a reload', async ({ demo, page }) => {
  const salesman = demo.shop.staff.find((row) => row.true_name === '李敏')!
  const [first, second] = demo.shop.customers.filter((row) => row.manage_id === salesman.manage_id && row.latitude)
  demo.shop.visitTasks = []
  await demo.open('pages/customer/followUpProgramme/index?task_type=1')
  await page.getByText('请选择业务员').tap()
  await rows(page).filter({ hasText: '李敏' }).tap()
  for (const [ticked, { name }] of [first, second].entries()) {
    if (!ticked) await button(page, '选择拜访客户').tap()
    await page.getByPlaceholder('搜索客户名称/联系人/手机号').fill(name)
    await expect(rows(page)).toHaveCount(1)
    await rows(page).tap()
    await expect(page.getByText(`已选${ticked + 1}个客户`)).toBeVisible()
  }
  await page.reload()
  await button(page, '已选好').tap()
  await expect(rows(page)).toContainText([first.name, second.name])

  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请选择计划跟进时间！')
  await page.getByText('请选择计划跟进时间').first().tap()
  await pickToday(page)
  await button(page, '保存').dblclick()
  await expect(toastOf(page)).toHaveText('新增成功')
  expect(demo.shop.visitTasks).toMatchObject([first, second].map(({ wholesaler_id }) => ({ wholesaler_id, manage_id: salesman.manage_id })))
  expect(demo.shop.visitTasks[0].plan_visit_time).toMatch(new RegExp(`^${today()} \\d\\d:\\d\\d$`))
})

test('a visit can be planned for a customer without a salesman by choosing one', async ({ demo, page }) => {
  const salesman = demo.shop.staff.find((row) => row.true_name === '李敏')!
  const [customer] = demo.shop.customers
  customer.manage_id = 0
  demo.shop.visitTasks = []
  await demo.open(`pages/customer/followUpProgramme/index?task_type=1&wholesaler_id=${customer.wholesaler_id}`)
  await page.getByText('请选择业务员').tap()
  await rows(page).filter({ hasText: salesman.true_name }).tap()
  await page.getByText('请选择计划跟进时间').tap()
  await pickToday(page)
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('新增成功')
  expect(demo.shop.visitTasks).toMatchObject([{ wholesaler_id: customer.wholesaler_id, manage_id: salesman.manage_id }])
})

test('a refused plan names the customers without a salesman, or says why', async ({ demo, page }) => {
  const [customer] = demo.shop.customers
  customer.manage_id = 0
  const given = encodeURIComponent(JSON.stringify([customer]))
  await demo.open(`pages/customer/followUpProgramme/index?task_type=2&wholesaler_id=${given}`)
  await page.getByText('请选择计划跟进时间').tap()
  await pickToday(page)
  await button(page, '保存').tap()
  const refusal = page.getByRole('dialog', { name: '批量安排跟进无法执行！' })
  await expect(refusal).toContainText(`${customer.name}无业务员`)
  await refusal.getByRole('button', { name: '关闭', exact: true }).last().tap()
  demo.shop.customers = demo.shop.customers.slice(1)
  await button(page, '保存').tap()
  await expect(refusal).toContainText('客户不存在')
})

test('the calendar shows the tasks of each day, and a late reply doesn’t show the wrong kind of task', async ({ demo, page }) => {
  await demo.open('pages/customer/followUpDuty/index', 'clerk')
  const day = button(page, today())
  const planned = demo.shop.visitTasks.filter((row) => row.task_type === 1 && row.plan_visit_time.startsWith(today())).length
  await expect(day).toContainText(String(planned))
  await button(page, '上一月').tap()
  await expect(page.locator('[aria-label=日历] small').first()).toBeVisible()
  await button(page, '下一月').tap()

  await page.getByText('我的任务').tap()
  await expect(rows(page).filter({ hasText: '跟进中' })).toHaveCount(1)
  const late = page.waitForResponse('**/visitTask/list?*')
  await page.route('**/visitTask/list?*', async (route) => (await new Promise((go) => setTimeout(go, 1500)), route.continue()), {
    times: 1,
  })
  await page.getByRole('tab', { name: '沟通任务' }).tap()
  await page.getByRole('tab', { name: '拜访任务' }).tap()
  await late
  await expect(rows(page).filter({ hasText: '跟进中' })).toHaveCount(1)

  await button(page, '返回').tap()
  await expect(page.getByText('我的任务')).toBeVisible()

  await test.step('left open overnight, the page goes on with the new day', async () => {
    const tomorrow = new Date(Date.now() + 32 * 3_600_000).toISOString().slice(0, 10)
    await page.clock.setFixedTime(Date.now() + 24 * 3_600_000)
    await page.evaluate(() => dispatchEvent(new Event('visibilitychange')))
    await expect(button(page, tomorrow)).toHaveAttribute('aria-pressed', 'true')
  })
})

test('a day keeps its figures while the calendar shows another month', async ({ demo, page }) => {
  demo.shop.followUps.find((row) => row.status === 1)!.status = 2
  await demo.open('pages/customer/followUpDaily/index')
  await expect(top(page).locator('dl')).toContainText('1拜访记录')
  await button(page, '上一月').tap()
  const day = page.locator('[aria-label=日历] button').filter({ has: page.locator('small') })
  await expect(day.first()).toBeVisible()
  await expect(top(page).locator('dl')).toContainText('1拜访记录')

  // The calendar already has the figures of the other days, so they are shown at once.
  await holdAnswers(page, '/visit/dateStats')
  await day.first().tap()
  await expect(top(page).locator('dd').first()).not.toHaveText('0')
})

test('nearby customers are grouped on the map, and tapping a group shows their details', async ({ demo, page }) => {
  const [first, second, ...others] = demo.shop.customers
  const config = { latitude: 28.1943, longitude: 112.9823 }
  Object.assign(first, config)
  Object.assign(second, config)
  demo.shop.customers = [first, second, ...others.map((row) => ({ ...row, latitude: 30 }))]
  await demo.open('pages/customer/clientDistribution/index')
  const map = page.locator('.leaflet-container')
  await expect(page.getByText('2附近客户')).toBeVisible()
  const { width, height } = (await map.boundingBox())!
  await map.tap({ position: { x: width / 2, y: height / 2 - 15 } })
  await expect(page.getByText(first.name)).toBeVisible()
  await button(page, '写跟进').tap()
  await page.getByRole('dialog').getByText('沟通').tap()
  await expect(top(page).getByText('跟进方式')).toBeVisible()
  await expect(top(page).getByText(first.name)).toBeVisible()
})

test('in the older visit log, a typed contact and a refused reply aren’t lost', async ({ demo, page }) => {
  const [customer] = demo.shop.customers
  await demo.open('pages/customer/customer_visit/add/index?pageType=communication')
  await page.getByPlaceholder('请输入客户名称').fill(customer.name)
  await page.getByText(customer.mobile).tap()
  await expect(page.getByLabel('联系方式')).toHaveValue(customer.mobile)
  await page.getByLabel('联系方式').fill('13900000000')
  await page.getByText('跟进人：').tap()
  await rows(page).filter({ hasText: '周婷' }).tap()
  await expect(page.getByLabel('联系方式')).toHaveValue('13900000000')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('新增成功')
  const entry = demo.shop.contactLog.at(-1)!
  expect(entry).toMatchObject({ wholesaler_name: customer.name, manage_name: '周婷', contact_name: '13900000000' })

  await page.goto('about:blank')
  await demo.open(`pages/customer/customer_visit/info/index?pageType=communication&visit_id=${entry.visit_id}`)
  await button(page, '回复').tap()
  await page.getByLabel('回复内容').fill('好的')
  await page.route('**/contact/addReply', (route) => route.fulfill({ json: { code: 500, msg: '稍后再试', data: null } }), { times: 1 })
  await page.getByRole('dialog').getByRole('button', { name: '保存' }).tap()
  await expect(page.getByLabel('回复内容')).toHaveValue('好的')
  await page.getByRole('dialog').getByRole('button', { name: '保存' }).tap()
  await expect(rows(page)).toContainText(['好的'])
})

test('a planned task that hasn’t begun can be deleted', async ({ demo, page }) => {
  const task = demo.shop.visitTasks.find((row) => !demo.shop.followUps.some((visit) => visit.visit_task_id === row.visit_task_id))!
  await demo.open(`pages/customer/followUpProgramme/edit?visit_task_id=${task.visit_task_id}`)
  await button(page, '删除').tap()
  await agree(page)
  await expect(toastOf(page)).toHaveText('删除成功')
  expect(demo.shop.visitTasks).not.toContainEqual(task)
})

import type { Page } from '@playwright/test'
import { money } from '../src/common/money'
import { agree, button, expect, test, toastOf, top } from './fixture'

const save = (page: Page) => top(page).getByRole('button', { name: '保存', exact: true }).tap()
const title = (page: Page) => top(page).getByRole('heading', { level: 1 })
const fold = (page: Page, title: string) => top(page).locator('summary').filter({ hasText: title })

test('a pasted message fills in the form for a new customer, and required fields are checked', async ({ demo, page }) => {
  demo.delay = 200
  await demo.open('pages/customer/customer/index', 'clerk')
  await button(page, '新增客户').tap()
  await page.getByText('智能识别客户信息').tap()
  await page.getByLabel('识别内容').fill('鲜满多便利店，139 2222 3333，湖南省长沙市岳麓区麓山南路186号')
  await button(page, '智能识别').tap()
  await expect(page.getByText('湖南省/长沙市/岳麓区')).toBeVisible()
  await save(page)
  await expect(top(page).getByPlaceholder('请输入客户名称')).toHaveValue('鲜满多便利店')

  await save(page)
  await expect(toastOf(page)).toHaveText('请输入登录账号')
  await expect(page.getByPlaceholder('请输入登录账号')).toBeFocused()
  await page.getByPlaceholder('请输入登录账号').fill('139 2222 3333')
  await page.getByPlaceholder('请输入密码').fill('secret88')
  await fold(page, '信用额度').tap()
  const credit = page.getByPlaceholder('请输入信用额度')
  await credit.tap()
  await page.keyboard.type('500')
  await credit.blur()
  // The first tap selects the whole amount, to replace it. The second one sets the cursor, to add a digit.
  await credit.tap({ position: { x: 2, y: 20 } })
  await credit.tap({ position: { x: (await credit.boundingBox())!.width - 2, y: 20 } })
  await page.keyboard.type('0')
  await fold(page, '信用额度').tap()
  await save(page)
  await expect(toastOf(page)).toHaveText('请输入提醒金额')
  await page.getByPlaceholder('请输入提醒额度').fill('500')
  // The phone kills the app, which never stores the password. A colleague has used the proposed customer number in the meantime.
  demo.shop.customers[0].wholesaler_sn = await page.getByPlaceholder('请输入客户编号').inputValue()
  await page.reload()
  await page.getByPlaceholder('请输入密码').fill('secret88')
  await save(page)

  await expect(title(page)).toHaveText('客户列表')
  await expect(page.getByRole('article').first()).toContainText('鲜满多便利店')
  const clerk = demo.shop.staff.find((row) => row.username === 'clerk')!
  const [customer] = demo.shop.customers
  expect(customer).toMatchObject({
    name: '鲜满多便利店',
    contact_name: '鲜满多便利店',
    mobile: '13922223333',
    user_name: '13922223333',
    district_id: 430104,
    address: '麓山南路186号',
    manage_id: clerk.manage_id,
    department_id: clerk.department_id,
    type: 2,
    credit_money: 5000,
    credit_tip_money: 500,
  })
  expect(customer.password).toMatch(/^\w+:\w{64}$/)
  expect(demo.shop.customerAddresses.at(-1)).toMatchObject({
    wholesaler_id: customer.wholesaler_id,
    is_default: 1,
    address: '麓山南路186号',
  })
})

test('users who may add customers but not see them can still save a new one', async ({ demo, page }) => {
  demo.shop.roles.find((row) => row.name === '业务员')!.purview = ['create_wholesaler']
  await demo.open('', 'clerk')
  await button(page, '新增客户').tap()
  await page.getByPlaceholder('请输入手机号').fill('13922223333')
  await page.getByPlaceholder('请输入登录账号').fill('13922223333')
  await page.getByPlaceholder('请输入密码').fill('secret88')
  await save(page)
  await expect(toastOf(page)).toHaveText('添加成功')
  await expect(title(page)).toHaveText('工作台')
  expect(demo.shop.customers[0].mobile).toBe('13922223333')
})

test('editing a customer changes only the edited fields', async ({ demo, page }) => {
  const [customer] = demo.shop.customers
  const before = structuredClone(customer)
  await demo.open(`pages/customer/customer-add/index?id=${customer.wholesaler_id}`)
  await page.getByText('智能识别客户信息').tap()
  await page.getByLabel('识别内容').waitFor()
  await save(page)
  await expect(page.getByPlaceholder('请输入客户名称')).toHaveValue(before.name)

  // Nothing has been changed, so Back asks nothing.
  await page.goBack()
  await expect(title(page)).toHaveText('工作台')
  await demo.open(`pages/customer/customer-add/index?id=${customer.wholesaler_id}`)

  await top(page).getByRole('button', { name: '省市区' }).tap()
  const region = page.locator('.van-picker-column__item--selected')
  await expect(region).toHaveText([before.province, before.city, before.district])
  await expect(page.locator('.van-picker-column')).toHaveCount(3)
  await button(page, '取消').tap()
  await page.getByPlaceholder('请输入助记码').fill('fm1')
  await page.getByRole('radio', { name: '员工' }).tap()
  await page.getByText('请选择推荐人').tap()
  await page.getByText('周婷').tap()
  await page.getByRole('radio', { name: '客户' }).tap()
  await expect(page.getByText('请选择推荐人')).toBeVisible()
  await page.getByText('请选择推荐人').tap()
  await page.getByText(demo.shop.customers[1].name).tap()
  await save(page)
  await expect(toastOf(page)).toHaveText('修改成功')
  expect(customer).toEqual({
    ...before,
    field_list: expect.anything(),
    remark_sn: 'fm1',
    recommend_type: 1,
    recommend_id: demo.shop.customers[1].wholesaler_id,
  })
})

test('a customer registration is approved with the chosen terms, or rejected with a reason', async ({ demo, page }) => {
  const { registrations, customers } = demo.shop
  const [first, second] = registrations
  // The shop uses neither credit limits nor payment periods, so missing values for them must not block the approval. Without a level,
  // the first one is preselected.
  Object.assign(first, { credit_money: null, finance_period: null, level_id: null })
  Object.assign(demo.shop.moneyInfo, { is_credit_money: 0, finance_period_status: -1 })
  await demo.open('pages/application/application/index')
  await page.getByText('待审客户').tap()
  await expect(page.getByText(`待审核客户数量: ${registrations.length}`)).toBeVisible()

  const review = (name: string) => page.getByRole('article').filter({ hasText: name }).getByRole('button', { name: '审核' }).tap()
  await review(first.name)
  await page.getByText('请选择所属部门').tap()
  await page.getByText('销售部').tap()
  await page.getByText('销售二组').tap()
  await page.getByText('请选择业务区域').tap()
  await page.getByText('武汉').tap()
  await button(page, '需冷链').tap()
  await top(page).getByRole('button', { name: '审核', exact: true }).tap()
  await agree(page)
  await expect(toastOf(page)).toHaveText('已通过')
  await expect(page.getByText(`待审核客户数量: ${registrations.length - 1}`)).toBeVisible()
  expect(customers[0]).toMatchObject({
    name: first.name,
    user_name: first.mobile,
    department_id: 3,
    business_area_id: 8,
    mark_id: [4],
    credit_money: money(0),
    status: 1,
  })

  await review(second.name)
  await top(page).getByRole('button', { name: '拒绝' }).tap()
  await page.getByPlaceholder('请输入拒绝理由').fill('不在配送范围')
  second.status = 2
  await button(page, '确定').tap()
  await expect(toastOf(page)).toContainText('该客户已审核')
  second.status = 1
  await top(page).getByRole('button', { name: '拒绝' }).tap()
  await expect(page.getByPlaceholder('请输入拒绝理由')).toHaveValue('')
  await page.getByPlaceholder('请输入拒绝理由').fill('不在配送范围')
  await button(page, '确定').tap()
  await expect(page.getByText(`待审核客户数量: ${registrations.length - 2}`)).toBeVisible()
  expect(second).toMatchObject({ status: 3, reject_remark: '不在配送范围' })
})

test('the form for a new customer survives a restart while the department is being chosen', async ({ demo, page }) => {
  await demo.open('pages/customer/customer/index')
  await button(page, '新增客户').tap()
  await page.getByPlaceholder('请输入客户名称').fill('半路面馆')
  await top(page).getByText('所属部门').tap()
  await page.getByText('仓储部').waitFor()
  await page.reload()
  demo.delay = 200
  await page.getByText('仓储部').tap()
  await expect(page.getByPlaceholder('请输入客户名称')).toHaveValue('半路面馆')
  await expect(button(page, '*所属部门: 仓储部')).toBeVisible()
})

import { agree, button, expect, loseAnswer, test, toastOf, top } from './fixture'

const LIST = 'pages/system/system_worker/index'

test('a new employee can sign in at once, and sees only the assigned warehouse', async ({ demo, page }) => {
  await demo.open(LIST)
  await button(page, '新增员工').tap()
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请选择角色')
  await top(page).getByRole('button', { name: '角色:' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '库管' }).tap()
  await page.getByPlaceholder('请输入姓名').fill('新来的')
  await page.getByPlaceholder('请输入登录账号').fill('fresh')
  await page.getByPlaceholder('6-32位').fill('123456')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请输入6-32位的数字、字母或特殊字符至少两种组合的密码')
  await page.getByPlaceholder('6-32位').fill('fresh123')
  await top(page).getByRole('button', { name: '部门:' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '仓储部' }).tap()

  const [first, second] = demo.shop.warehouses
  await top(page).getByText('指定仓库').tap()
  await button(page, '选择仓库').tap()
  await top(page).getByPlaceholder('搜索仓库名称').fill(second.name)
  await button(page, second.name).tap()
  await top(page).getByPlaceholder('搜索仓库名称').fill(first.name)
  await button(page, first.name).tap()
  await button(page, '确定').tap()
  await button(page, `移除${first.name}`).tap()
  await top(page).getByText('指定自提点').tap()
  await button(page, '选择自提点').tap()
  await top(page).getByText(demo.shop.carries[1].carry_name).tap()
  await button(page, '确定').tap()
  await expect(button(page, `移除${demo.shop.carries[1].carry_name}`)).toBeVisible()
  await button(page, '保存').tap()
  await page.getByPlaceholder('搜索员工姓名/联系电话').fill('新来的')
  await expect(top(page).getByRole('article')).toHaveCount(1)
  const staff = demo.shop.staff.at(-1)!
  expect(staff).toMatchObject({
    username: 'fresh',
    status: 1,
    scopes: {
      warehouse_status: 0,
      warehouse_ids: [second.warehouse_id],
      carry_verification_type: 2,
      carry_id: [demo.shop.carries[1].carry_id],
    },
  })

  const reply = await page.request.post(`${demo.url}/v3/manageApp/manage/login`, {
    data: { type: 1, username: 'fresh', password: 'fresh123' },
  })
  const Authorization = (await reply.json()).data.token
  const own = await page.request.get(`${demo.url}/v3/manageApp/warehouse/index`, { headers: { Authorization } })
  expect((await own.json()).data).toMatchObject([{ name: second.name }])
})

test('unbinding the phone number keeps the typed changes, and brands that failed to load stay assigned to the user', async ({
  demo,
  page,
}) => {
  const staff = demo.shop.staff.find((row) => row.username === 'sales8')!
  const [one, two] = demo.shop.brands
  demo.shop.info.order_split_type = ['3', '5']
  staff.scopes!.split_brand_id = [one.brand_id]
  await page.route('**/brand/allList*', (route) => route.abort())
  await demo.open(`pages/system/system_worker/details/index?manage_id=${staff.manage_id}`)
  await button(page, '修改').tap()
  await top(page).getByPlaceholder('请输入姓名').fill('林大燕')
  staff.email = 'colleague@shop.example'
  await button(page, '解绑').tap()
  await agree(page)
  await expect(button(page, '绑定手机号')).toBeVisible()
  await expect(top(page).getByPlaceholder('请输入姓名')).toHaveValue('林大燕')
  await page.unroute('**/brand/allList*')
  await button(page, '选择按品牌').tap()
  await button(page, two.name).tap()
  await button(page, '确定').tap()
  await loseAnswer(page, '/manage/editWorker')
  await button(page, '确定').tap()
  await expect(top(page).getByText('林大燕')).toBeVisible()
  expect(staff).toMatchObject({ true_name: '林大燕', email: 'colleague@shop.example', is_bind_mobile: -1 })
  expect(staff.scopes!.split_brand_id).toEqual([one.brand_id, two.brand_id])
})

test('deleting a salesman transfers the customers to the chosen colleague', async ({ demo, page }) => {
  const [leaving, heir] = demo.shop.staff.filter((row) => /^(clerk|sales1)$/.test(row.username))
  const customers = demo.shop.customers.filter((row) => row.manage_id === leaving.manage_id)
  await demo.open('pages/system/system-salesman/index')
  const row = (name: string) => top(page).getByRole('article').filter({ hasText: name })
  await row(leaving.true_name).getByRole('button', { name: '删除' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '转移客户' }).tap()
  await expect(row(leaving.true_name)).toHaveCount(0)
  await button(page, '返回').tap()
  await top(page).getByPlaceholder('业务员姓名/联系方式').fill(leaving.true_name)
  await page.keyboard.press('Enter')
  await expect(row(heir.true_name)).toHaveCount(0)
  await row(leaving.true_name).getByRole('button', { name: '删除' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '转移客户' }).tap()
  await row(heir.true_name).tap()
  await expect(page.getByRole('alertdialog')).toContainText(
    `将${customers.length}个客户转给${heir.true_name}？\n原为：${leaving.true_name}`,
  )
  await agree(page)
  await expect(toastOf(page)).toHaveText('删除成功')
  await expect(page.getByRole('heading', { name: '业务员管理' })).toBeVisible()
  await expect(row(leaving.true_name)).toHaveCount(0)
  expect(new Set(customers.map((customer) => customer.manage_id))).toEqual(new Set([heir.manage_id]))

  await row(heir.true_name).getByRole('button', { name: '下载二维码' }).tap()
  const code = page.getByRole('dialog').locator('img').first()
  await expect.poll(() => code.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBeGreaterThan(50)
})

for (const [username, sees] of [
  ['multi', 0],
  ['demo', 1],
] as const)
  test(`${sees ? 'the owner can' : "managers can't"} release the owner's mobile number`, async ({ demo, page }) => {
    const owner = demo.shop.staff.find((row) => row.type === 1)!
    await demo.open(`pages/system/system_worker/details/index?manage_id=${owner.manage_id}`, username)
    await button(page, '修改').tap()
    await expect(top(page).getByPlaceholder('请输入手机号码')).toHaveValue(owner.mobile)
    await expect(button(page, '解绑')).toHaveCount(sees)
  })

import type { Page } from '@playwright/test'
import { agree as sayYes, button, expect, holdAnswers, test, toastOf, top, type Demo } from './fixture'

const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })
const agree = (page: Page) => page.getByText('我已阅读并同意').tap({ position: { x: 5, y: 5 } })
const submit = (page: Page) => page.getByRole('button', { name: '登录', exact: true })

async function signIn(page: Page, demo: Demo, username: string, password = 'demo1234') {
  await page.goto(demo.url)
  await page.getByPlaceholder('请输入账号').fill(username)
  await page.getByPlaceholder('请输入密码').fill(password)
  await agree(page)
  await submit(page).tap()
}

async function signOut(page: Page) {
  await page.getByRole('button', { name: '系统', exact: true }).tap()
  await page.getByRole('button', { name: '退出登录' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).tap()
  await expect(submit(page)).toBeVisible()
}

test('users sign in by name, stay signed in after a restart, and can sign out', async ({ demo, page }) => {
  await page.goto(demo.url)
  await submit(page).tap()
  await expect(toastOf(page)).toHaveText('请填写密码')
  await page.getByPlaceholder('请输入账号').fill('clerk')
  await page.getByPlaceholder('请输入密码').fill('demo1234')
  await submit(page).tap()
  await expect(toastOf(page)).toHaveText('请确认是否已阅读并勾选《用户协议》及《隐私协议》')
  await agree(page)
  await page.getByPlaceholder('请输入密码').fill('wrong')
  await submit(page).tap()
  await expect(toastOf(page)).toHaveText('账号或密码错误')
  await page.getByPlaceholder('请输入密码').fill('demo1234')
  await page.getByPlaceholder('请输入密码').press('Enter')
  await expect(page.getByText('新增销售单')).toBeVisible()

  await page.reload()
  await expect(page.getByText('新增销售单')).toBeVisible()
  await signOut(page)
  await expect.poll(() => Object.keys(demo.world.sessions)).toEqual([])
  await expect(page.getByPlaceholder('请输入账号')).toHaveValue('clerk')
})

test('users can sign in with an SMS code, even if it begins with a zero', async ({ demo, page }) => {
  await page.goto(demo.url)
  await page.getByRole('button', { name: '手机号登录' }).tap()
  const send = page.getByRole('button', { name: '获取验证码' })
  await page.getByPlaceholder('请输入手机号').fill('1380000000')
  await send.tap()
  await expect(toastOf(page)).toHaveText('请填写正确的手机号')
  await page.getByPlaceholder('请输入手机号').fill('13800000002')
  await send.tap()
  await expect(toastOf(page)).toHaveText('请填写图形验证码')

  await expect(page.getByLabel('换一张验证码图片').locator('img')).toBeVisible()
  await page.getByPlaceholder('图形验证码').fill(Object.values(demo.world.captchas)[0])
  await send.tap()
  await expect(toastOf(page)).toHaveText('发送成功')
  await expect(page.getByText(/^\d+s后重试$/)).toBeVisible()

  // The countdown goes on after a reload.
  await page.reload()
  await page.getByRole('button', { name: '手机号登录' }).tap()
  await expect(page.getByText(/^\d+s后重试$/)).toBeVisible()

  demo.world.sms['13800000002'] = '012345'
  await page.getByPlaceholder('请输入手机号').fill('13800000002')
  await page.getByPlaceholder('短信验证码').fill('012345')
  await agree(page)
  await submit(page).tap()
  await expect(page.getByText('新增销售单')).toBeVisible()
  await signOut(page)
  await page.getByRole('button', { name: '手机号登录' }).tap()
  await expect(page.getByPlaceholder('请输入手机号')).toHaveValue('13800000002')
})

test('a double tap on the login button sends only one request', async ({ demo, page }) => {
  let requests = 0
  await page.route('**/manage/login', async (route) => {
    requests++
    await new Promise((resolve) => setTimeout(resolve, 300))
    await route.continue()
  })
  await signIn(page, demo, 'demo')
  await submit(page).tap({ force: true })
  await expect(heading(page, '工作台')).toBeVisible()
  expect(requests).toBe(1)
})

test('after switching accounts, nothing of the previous account is shown', async ({ demo, page }) => {
  const answer = await holdAnswers(page, '/home/todo')
  await signIn(page, demo, 'multi')
  await expect(heading(page, '账号列表')).toBeVisible()
  await page.getByRole('button', { name: '返回' }).tap()
  await expect(page.getByText('发货单')).toBeVisible()

  await page.getByRole('button', { name: '系统', exact: true }).tap()
  await expect(page.getByText('丰禾食品批发')).toBeVisible()
  await page.getByRole('button', { name: '切换账号' }).tap()
  // The server has already ended the old session when it gets an earlier request, whose reply arrives first.
  await page.route('**/switchoverManage', async (route) => {
    const response = await route.fetch()
    const refusal = page.waitForResponse('**/home/todo')
    answer()
    await refusal
    await route.fulfill({ response })
  })
  await page.getByRole('button', { name: '进入管理员账号' }).tap()
  await expect(heading(page, '工作台')).toBeVisible()
  await expect(page.getByText('新增销售单')).toBeVisible()
  await expect(page.getByText('发货单', { exact: true })).toHaveCount(0)
  expect(Object.values(demo.world.sessions)).toEqual([demo.world.shops[1].staff[0].manage_id])

  // The browser's history still contains pages of the previous account.
  await page.goForward()
  await expect(page).toHaveURL(/application\/application/)
  await page.getByRole('button', { name: '系统', exact: true }).tap()
  await expect(page.getByText('远记粮油')).toBeVisible()
  await expect(page.getByText('丰禾食品批发')).toHaveCount(0)
})

test('a banner asks for a phone number after it was unbound, until it is bound again', async ({ demo, page }) => {
  const staff = demo.shop.staff.find((row) => row.username === 'multi')!
  await demo.open('pages/home/home/account', 'multi')
  await page.getByRole('button', { name: '解除绑定' }).first().tap()
  const words = page.getByPlaceholder('请输入“确认解绑”字样')
  await words.fill('确认解绑 ')
  await page.getByRole('button', { name: '确认', exact: true }).tap()
  await expect(toastOf(page)).toHaveText('请填写确认解绑！')
  expect(staff.is_bind_mobile).toBe(1)
  await words.fill('确认解绑')
  await page.getByRole('button', { name: '确认', exact: true }).tap()

  await page.getByRole('button', { name: '去绑定' }).tap()
  await expect(page.getByPlaceholder('请输入新的手机号码')).toHaveValue('13800000004')
  await expect(page.getByLabel('换一张验证码图片').locator('img')).toBeVisible()
  await page.getByPlaceholder('图片验证码').fill(Object.values(demo.world.captchas)[0])
  await page.getByRole('button', { name: '获取验证码' }).tap()
  await expect(page.getByText(/^\d+s后重试$/)).toBeVisible()
  await page.getByPlaceholder('短信验证码').fill(demo.world.sms['13800000004'])
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByText('您的账号暂未绑定手机号码')).toHaveCount(0)
  expect(staff.is_bind_mobile).toBe(1)

  // On a tab page, Back leaves the app, even if the app was started with another page.
  await page.goBack()
  await expect(page).toHaveURL('about:blank')
})

test('switching accounts requires a verified phone number', async ({ demo, page }) => {
  demo.shop.staff.find((row) => row.username === 'multi')!.is_check_mobile = -1
  await demo.open('pages/system/system-menus/index', 'multi')
  await page.getByRole('button', { name: '切换账号' }).tap()
  await expect(page.getByPlaceholder('请输入新的手机号码')).toBeDisabled()
  await page.getByPlaceholder('图片验证码').fill('0000')
  await page.getByPlaceholder('短信验证码').fill('111111')
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toHaveText('短信验证码错误')
  demo.world.sms['13800000004'] = '111111'
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(heading(page, '账号列表')).toBeVisible()
})

test('a session that the server has ended leads to the login page and says why', async ({ demo, page }) => {
  const { purchase_sn } = demo.shop.purchases.find((row) => row.status === 2)!
  await demo.open(`pages/stock/procurement-list/procurement-detail/putin?purchase_sn=${purchase_sn}`)
  await expect(top(page).getByLabel('数量').first()).toBeVisible()
  demo.world.sessions = {}
  await button(page, '全部入库').tap()
  await expect(submit(page)).toBeVisible()
  await expect(toastOf(page)).toHaveText('登录已失效，请重新登录')
  // Nothing may stay on the phone, so that nobody who finds it learns what the goods cost.
  expect(await page.evaluate(() => sessionStorage.length)).toBe(0)
})

test('a new password must follow the rules and be typed twice', async ({ demo, page }) => {
  await demo.open('pages/system/system-menus/my')
  await page.getByText('修改密码').tap()
  const save = page.getByRole('button', { name: '保存' })
  const type = async (...texts: string[]) => {
    for (const [index, text] of texts.entries()) await page.locator('input[type=password]').nth(index).fill(text)
    await save.tap()
  }
  await save.tap()
  await expect(toastOf(page)).toHaveText('请输入旧密码')
  await type('demo1234', '123456', '123456')
  await expect(toastOf(page)).toHaveText('请输入6-32位的数字、字母或特殊字符至少两种组合的密码')
  await type('demo1234', 'fresh-start', 'fresh start')
  await expect(toastOf(page)).toHaveText('两次密码输入不一致')
  await type('wrong', 'fresh-start', 'fresh-start')
  await expect(toastOf(page)).toHaveText('旧密码错误')
  await type('demo1234 ', 'fresh-start', 'fresh-start')
  await expect(toastOf(page)).toHaveText('修改成功')
  await expect(heading(page, '我的')).toBeVisible()
  expect(demo.shop.staff[0].password).toBe('fresh-start')
})

test.describe('network and storage failures', () => {
  const answers: [string, { status?: number; contentType?: string; body?: string } | undefined, string][] = [
    ['no network', undefined, '网络连接失败，请检查网络后重试'],
    ['an HTML page', { status: 502, contentType: 'text/html', body: '<h1>Bad Gateway</h1>' }, '网络连接失败，请检查网络后重试'],
    ['an empty body', { status: 200, body: '' }, '网络连接失败，请检查网络后重试'],
    ['a reply without a code', { status: 200, body: '{"data":{}}' }, '发生未知错误'],
  ]
  for (const [what, answer, message] of answers) {
    test(`a login that gets ${what} shows a message and can be repeated`, async ({ demo, page }) => {
      await page.route('**/manage/**', (route) => (answer ? route.fulfill(answer) : route.abort()))
      await signIn(page, demo, 'demo')
      await expect(toastOf(page)).toHaveText(message)
      await page.unroute('**/manage/**')
      await submit(page).tap()
      await expect(page.getByText('新增销售单')).toBeVisible()
    })

    test(`an app that gets ${what} at start-up offers to load the account again`, async ({ demo, page }) => {
      await page.route('**/v3/**', (route) => (answer ? route.fulfill(answer) : route.abort()))
      await demo.open('pages/system/system-menus/index')
      await expect(toastOf(page)).toHaveText(message)
      await expect(page.getByText('暂时无法获取您的账号信息')).toBeVisible()
      await page.unroute('**/v3/**')
      await page.getByRole('button', { name: '重新加载' }).tap()
      await expect(page.getByRole('button', { name: /^\d+\s*待审核订单$/ })).toBeVisible()
    })
  }

  test('the app works while the phone’s storage is full, and warns about it', async ({ demo, page }) => {
    await page.addInitScript(() => {
      Storage.prototype.setItem = () => {
        throw new DOMException('full', 'QuotaExceededError')
      }
      ServiceWorkerContainer.prototype.getRegistration = () => Promise.reject(new DOMException('', 'SecurityError'))
    })
    await signIn(page, demo, 'demo')
    await expect(toastOf(page)).toContainText('手机存储空间已满')
    await expect(page.getByText('新增销售单')).toBeVisible()
    await page.getByRole('button', { name: '系统', exact: true }).tap()
    await expect(page.getByText('丰禾食品批发')).toBeVisible()

    // This page normally stores what is typed. It has to work without storage, too.
    await page.goBack()
    await button(page, '采购单').tap()
    await top(page).getByRole('article').filter({ hasText: '待入库' }).first().tap()
    await button(page, '入库').tap()
    const total = top(page).getByLabel('数量').first()
    await total.fill('1')
    await total.blur()
    await expect(total).toHaveValue('1')
  })

  test('unreadable data in the phone’s storage is ignored', async ({ demo, page }) => {
    await page.addInitScript(() => {
      localStorage.setItem('adminMobile', '{"user":')
      localStorage.setItem('staffRecord', '[1')
    })
    await demo.open()
    await expect(page.getByText('新增销售单')).toBeVisible()
  })
})

test('signing out needs no network', async ({ demo, page, context }) => {
  await demo.open('pages/system/system-menus/index')
  await button(page, '退出登录').waitFor()
  await context.setOffline(true)
  await button(page, '退出登录').tap()
  await sayYes(page)
  await expect(button(page, '登录')).toBeVisible()
  expect(await page.evaluate(() => localStorage.token)).toBeUndefined()
})

test('the tab bar is hidden while the on-screen keyboard is open', async ({ demo, page }) => {
  await demo.open('pages/goods/goods/index')
  const bar = page.getByRole('navigation')
  await expect(bar).toBeVisible()
  // A split screen also makes the viewport lower, but there is no on-screen keyboard.
  await page.setViewportSize({ width: 390, height: 520 })
  await expect(bar).toBeVisible()
  await page.setViewportSize({ width: 390, height: 844 })
  await page.getByPlaceholder(/^搜索/).first().focus()
  await page.setViewportSize({ width: 390, height: 520 })
  await expect(bar).toBeHidden()
  await page.setViewportSize({ width: 390, height: 844 })
  await expect(bar).toBeVisible()
  // Turning the phone also makes the viewport lower.
  await page.setViewportSize({ width: 844, height: 390 })
  await expect(bar).toBeVisible()
})

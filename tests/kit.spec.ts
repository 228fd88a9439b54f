import type { Locator } from '@playwright/test'
import { button, expect, holdAnswers, test, toastOf, top } from './fixture'

const title = (name: string) => ({ name, exact: true })

test('the back arrow and the browser’s Back lead through the same pages, also after a reload', async ({ demo, page }) => {
  await demo.open()
  const heading = (name: string) => page.getByRole('heading', title(name))
  // When the user switches to another app, the title is blurred but stays the active element. It must not get an outline.
  await expect(heading('工作台')).toBeFocused()
  await heading('工作台').dispatchEvent('blur')
  await expect(heading('工作台')).toHaveCSS('outline-style', 'none')
  await page.getByRole('button', { name: '系统', exact: true }).tap()
  await expect(heading('系统')).toBeVisible()
  await page.getByText('协议及隐私政策').tap()
  await expect(heading('协议及隐私政策')).toBeFocused()

  await page.goBack()
  await expect(page.getByRole('button', { name: '协议及隐私政策' })).toBeFocused()
  await page.getByText('关于', { exact: true }).tap()
  await expect(heading('关于')).toBeVisible()

  // The reload has removed the pages beneath. Back builds them again.
  await page.reload()
  await expect(heading('关于')).toBeVisible()
  await page.getByRole('button', { name: '返回' }).tap()
  await expect(heading('系统')).toBeVisible()
  await page.goBack()
  await expect(heading('工作台')).toBeVisible()
})

test('a list that the browser’s Back builds again after a reload is loaded once', async ({ demo, page }) => {
  await demo.open('pages/stock/warehouse/index')
  await page.getByRole('article').first().tap()
  await expect(page.getByRole('heading', title('仓库详情'))).toBeVisible()
  await page.reload()
  await expect(page.getByRole('heading', title('仓库详情'))).toBeVisible()
  let requests = 0
  page.on('request', (request) => (requests += Number(request.url().includes('/warehouse/index'))))
  await page.goBack()
  await expect(top(page).getByRole('article').first()).toBeVisible()
  expect(requests).toBe(1)
})

test('two quick Backs lead two pages back, even if the phone stalls in between', async ({ demo, page }) => {
  await demo.open()
  await page.getByRole('button', title('系统')).tap()
  await expect(page.getByRole('heading', title('系统'))).toBeVisible()
  for (const name of ['协议及隐私政策', '用户协议']) {
    await page.getByText(name).tap()
    await expect(page.getByRole('heading', title(name))).toBeVisible()
  }
  await page.evaluate(() => {
    const stall = () => {
      const end = performance.now() + 300
      while (performance.now() < end);
    }
    addEventListener('popstate', stall, { capture: true, once: true })
  })
  const browser = await page.context().newCDPSession(page)
  const { currentIndex, entries } = await browser.send('Page.getNavigationHistory')
  const back = (steps: number) => browser.send('Page.navigateToHistoryEntry', { entryId: entries[currentIndex - steps].id })
  await Promise.all([back(1), back(2)])
  await expect(page.getByRole('heading', title('系统'))).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('heading', title('工作台'))).toBeVisible()
})

test('on a page opened by its address, Back first closes an open menu, then leads to the workbench', async ({ demo, page }) => {
  await demo.open(`pages/customer/customer-detail/index?id=${demo.shop.customers[0].wholesaler_id}`)
  await page.getByRole('button', title('本月')).tap()
  // A choice made by mistake can be corrected while its rows are still loading.
  const release = await holdAnswers(page, '/wholesalerOrderList')
  await page.getByRole('dialog').getByRole('button', title('上周')).tap()
  await page.getByRole('button', title('上周')).first().tap()
  await expect(page.getByText('上月')).toBeVisible()
  release()
  // The popup closes at once, even if the code of the workbench takes long to load.
  const arrive = await holdAnswers(page, '/assets/')
  await page.goBack()
  await expect(page.getByText('上月')).toBeHidden()
  arrive()
  await expect(page.getByRole('heading', title('客户详情'))).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('heading', title('工作台'))).toBeVisible()
})

test('an unknown address opens the workbench with an error message', async ({ demo, page }) => {
  await demo.open('pages/nowhere/index')
  await expect(toastOf(page)).toContainText('页面不存在')
  await expect(page.getByRole('heading', title('工作台'))).toBeVisible()
})

test('if the code of a page fails to load, the current page stays open and a retry works', async ({ demo, page }) => {
  const heading = (name: string) => page.getByRole('heading', title(name))
  const cutOff = () => page.route(/assets\/privacy-(?!policy)/, (route) => route.abort())
  await cutOff()
  await demo.open('pages/system/system-menus/privacy')
  await expect(toastOf(page)).toContainText('页面加载失败')
  await expect(heading('工作台')).toBeVisible()

  await page.unrouteAll()
  await page.getByRole('button', title('系统')).tap()
  await page.getByText('协议及隐私政策').tap()
  await page.getByText('用户协议').tap()
  await expect(heading('用户协议')).toBeVisible()
  await cutOff()
  await page.reload()
  await page.getByRole('button', title('返回')).tap()
  await expect(toastOf(page)).toContainText('页面加载失败')
  await expect(page).toHaveURL(/user-agreement/)
  await page.unrouteAll()
  await page.getByRole('button', title('返回')).tap()
  await expect(heading('协议及隐私政策')).toBeVisible()
})

test('the second tap of a double tap is ignored on the page that the first one opened', async ({ demo, page }) => {
  await demo.open()
  await page.getByRole('button', title('系统')).tap()
  await page.getByText('协议及隐私政策').tap()
  await page.getByRole('heading', title('协议及隐私政策')).waitFor()
  const { x, y } = (await page.getByRole('button', { name: '返回' }).boundingBox())!
  for (const _ of [1, 2]) await page.touchscreen.tap(x + 10, y + 10)
  await page.getByText('关于', { exact: true }).tap()
  await expect(page.getByRole('heading', title('关于'))).toBeVisible()
})

test('a double tap on the back arrow after a reload goes back only one page', async ({ demo, page }) => {
  await demo.open()
  await page.getByRole('button', { name: '系统', exact: true }).tap()
  await expect(page.getByRole('heading', title('系统'))).toBeVisible()
  await page.reload()
  await page.route(/assets\/.*\.js/, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 300))
    await route.continue()
  })
  const { x, y } = (await page.getByRole('button', { name: '返回' }).boundingBox())!
  for (const _ of [1, 2]) await page.touchscreen.tap(x + 10, y + 10)
  await expect(page.getByRole('heading', title('工作台'))).toBeVisible()
})

test('an address opened while the app is still going back wins over the page it goes back to', async ({ demo, page }) => {
  await demo.open('pages/stock/warehouse/index')
  await expect(page.getByRole('heading', title('仓库管理'))).toBeVisible()
  const showHome = await holdAnswers(page, '/assets/application-')
  await page.getByRole('button', { name: '返回' }).tap()
  await expect(page.getByLabel('正在打开页面')).toBeVisible()

  await page.route(`${demo.url}/`, async (route) => {
    const shown = page.waitForRequest('**/home/todo')
    showHome()
    await shown
    await route.continue()
  })
  await page.goto(`${demo.url}/#/pages/stock/procurement-list/index`)
  await expect(page.getByRole('heading', title('采购单'))).toBeVisible()
})

test('a double tap on an option that closes its panel doesn’t tap what is beneath', async ({ demo, page }) => {
  await demo.open('pages/goods/goods/index')
  const list = page.getByRole('heading', title('商品列表'))
  const tapTwice = async (name: string) => {
    const box = (await page.getByRole('button', title(name)).last().boundingBox())!
    for (const _ of [1, 2]) await page.touchscreen.tap(box.x + 80, box.y + box.height / 2)
  }
  await page.getByRole('button', { name: '分享' }).first().waitFor()
  await page.getByRole('button', { name: '上下架' }).tap()
  await tapTwice('上架')
  await expect(page.getByRole('button', title('上架')).first()).toHaveAttribute('aria-expanded', 'false')
  await page.getByRole('button', { name: '筛选' }).tap()
  await page.getByText('关联供应商').tap()
  await page.getByRole('button', title('无')).waitFor()
  await tapTwice('无')
  await expect(page.getByRole('button', { name: '清除关联供应商' })).toBeVisible()
  await expect(list).toBeVisible()
  await tapTwice('确定')
  await expect(page.getByText('更多筛选')).toBeHidden()
  await expect(list).toBeVisible()
})

test('a second tap after saving or confirming is ignored by anything that has newly appeared', async ({ demo, page }) => {
  demo.delay = 400
  const tapAgain = async (target: Locator, arrived: Locator) => {
    await target.tap({ trial: true })
    const { x, y, width, height } = (await target.boundingBox())!
    const tap = () => page.touchscreen.tap(x + width / 2, y + height / 2)
    await tap()
    await arrived.waitFor()
    await page.waitForTimeout(350)
    await tap()
    await page.waitForTimeout(300)
    await expect(arrived).toBeVisible()
  }
  await demo.open('pages/stock/stock-supplier/index')
  await button(page, '新增供应商').tap()
  await top(page).getByPlaceholder('请输入供应商名称').fill('湘江水产')
  await top(page).getByPlaceholder('请输入联系人').fill('罗大江')
  await tapAgain(button(page, '保存'), top(page).getByRole('heading', title('供应商')))
  await button(page, '新增供应商').tap()
  await expect(top(page).getByPlaceholder('请输入供应商名称')).toHaveValue('')

  await page.goto('about:blank')
  await demo.open('pages/stock/stock-allot/index')
  await top(page).getByRole('article').filter({ hasText: '待出库' }).first().tap()
  await button(page, '调拨出库').tap()
  await tapAgain(page.getByRole('alertdialog').getByRole('button', title('确定')), top(page).getByRole('heading', title('调拨管理')))
})

test('if a script shared by several pages fails to load, the app restarts at the requested page', async ({ demo, page }) => {
  await demo.open('pages/stock/warehouse/index')
  await page.getByRole('button', title('新增仓库')).waitFor()
  // Until the app restarts, the browser remembers that the file failed to load, even if the server has it again.
  let isLost = true
  page.once('load', () => (isLost = false))
  await page.route(/assets\/warehouse-add.*\.js/, (route) =>
    isLost && route.request().resourceType() === 'script' ? route.abort() : route.continue(),
  )
  await page.getByRole('button', title('新增仓库')).tap()
  await expect(page.getByRole('heading', title('新增仓库'))).toBeVisible()
  expect(isLost).toBe(false)
  await page.getByRole('button', title('返回')).tap()
  await expect(page.getByRole('heading', title('仓库管理'))).toBeVisible()
})

test('a loading indicator is shown while the code of a page loads, also when the app starts', async ({ demo, page }) => {
  const comes = async (file: RegExp, open: () => Promise<unknown>, heading: string) => {
    let arrive = () => {}
    const wanted = new Promise<void>((resolve) => (arrive = resolve))
    await page.route(file, async (route) => {
      await wanted
      await route.continue()
    })
    await open()
    await expect(page.getByLabel('正在打开页面')).toBeVisible()
    arrive()
    await expect(page.getByRole('heading', title(heading))).toBeVisible()
    await expect(page.getByLabel('正在打开页面')).toBeHidden()
  }
  await comes(/assets\/screens-.*\.js/, () => demo.open('pages/stock/warehouse/index'), '仓库管理')
  await comes(/assets\/warehouse-add.*\.js/, () => page.getByRole('button', title('新增仓库')).tap(), '新增仓库')
})

test.describe('on a desktop computer', () => {
  test.use({ viewport: { width: 1440, height: 900 }, isMobile: false, hasTouch: false })

  test('a row can be swiped with the mouse, and a click still counts if the mouse moves a little', async ({ demo, page }) => {
    await Promise.all([page.waitForResponse('**/assets/mouse-*.js'), demo.open('pages/goods/goods/index')])
    const row = page.locator('.van-swipe-cell').first()
    await row.locator('img').hover()
    await page.mouse.down()
    await page.mouse.move(400, 150, { steps: 5 })
    await page.mouse.up()
    await expect(row.getByRole('button', { name: '删除' })).toBeInViewport()
    // Users in a hurry move the mouse while they click.
    for (const name of ['筛选', '确定', '批量操作']) {
      const target = page.getByRole('button', { name, exact: true })
      await target.hover({ position: { x: 10, y: 10 } })
      await page.mouse.down()
      await target.hover({ position: { x: 20, y: 30 } })
      await page.mouse.up()
    }
    await page.getByRole('button', { name: '更多' }).click()
    await expect(page.getByRole('menu').getByRole('button', { name: '关联供应商' })).toBeInViewport()
  })

  test('text in a list can be selected with the mouse', async ({ demo, page }) => {
    await Promise.all([page.waitForResponse('**/assets/mouse-*.js'), demo.open('pages/finance/fundGathering/index')])
    const row = top(page).getByRole('article').first()
    await row.hover({ position: { x: 14, y: 20 } })
    await page.mouse.down()
    const { x, y } = (await row.boundingBox())!
    await page.mouse.move(x + 60, y + 90, { steps: 30 })
    await page.mouse.up()
    expect(await page.evaluate(() => String(getSelection()))).toContain('实际收款')
  })
})

import type { Page } from '@playwright/test'
import { multiply, plain, quantity } from '@/common/money'
import { audit } from '../demo/audit'
import { withFreshOrders } from '../demo/sorting/seed'
import { wholeBrowser } from '../playwright.config'
import { agree, button, connect, expect, holdAnswers, loseAnswer, test, toastOf, top, type Demo } from './fixture'

test.use({ launchOptions: { ...wholeBrowser, args: ['--enable-features=WebBluetooth'] } })
test.beforeEach(({ demo }) => void withFreshOrders(demo.world))

/** The line that is being sorted. */
const inWork = (page: Page) => top(page).locator('article.border-brand')
const amount = (page: Page) => inWork(page).getByLabel('分拣数', { exact: true })
const store = (page: Page) => inWork(page).getByRole('button', { name: '确定' })

/** Connects the given devices, and opens the day's lines of some goods. */
async function openGoods(demo: Demo, page: Page, goods: string, devices: string[] = []): Promise<void> {
  await demo.open('pages/sorting/goodsSorting/index')
  for (const device of devices) {
    await button(page, '设置').tap()
    await button(page, device === 'SCALE-30' ? '蓝牙秤连接' : '打印机连接').tap()
    await connect(page, device)
    await page.goBack()
  }
  await page.getByText('按商品分拣', { exact: true }).tap()
  await top(page).getByPlaceholder('搜索商品名称').fill(goods)
  await top(page).getByText('田间来').filter({ hasText: goods }).tap()
  await expect(inWork(page)).toBeVisible()
}

/** Takes the goods off the scale, and puts the next ones on it. The line shows 斤, so its number is twice the weight in kilograms. */
async function weigh(demo: Demo, page: Page, weight: number): Promise<void> {
  demo.world.weight = '0.1'
  await expect(amount(page)).toHaveValue('0.2')
  demo.world.weight = String(weight)
  await expect(amount(page)).toHaveValue(String(weight * 2))
}

const linesOf = ({ shop }: Demo, goods: string) =>
  shop.orders
    .flatMap((order) => order.lines.map((line) => ({ order, line })))
    .filter(({ line }) => line.item_title.includes(goods))
    .reverse()

test('one tap saves the weight on the scale, prints the label and moves on to the next line', async ({ demo, page }) => {
  await openGoods(demo, page, '带露小白菜', ['SCALE-30', 'TQ200B-60'])
  const asked: string[] = []
  page.on('request', (request) => request.url().includes('/fresh/') && asked.push(request.url().split('/').at(-1)!.split('?')[0]))
  const lines = linesOf(demo, '带露小白菜').slice(0, 12)
  // More lines than the list loads at first.
  for (const { order, line } of lines) {
    await expect(inWork(page)).toContainText(order.order_sn)
    await expect(inWork(page)).toBeInViewport({ ratio: 1 })
    await weigh(demo, page, Number(line.unit_total) / 2 + 0.1)
    await store(page).tap()
  }
  await expect
    .poll(() =>
      lines.every(({ order, line }) =>
        order.lines.some((row) => row.order_item_id === line.order_item_id && Number(row.unit_total) === Number(line.unit_total) + 0.2),
      ),
    )
    .toBe(true)
  await expect
    .poll(() => demo.printed('TQ200B-60').filter((text) => text.startsWith('订单号')))
    .toEqual(lines.map(({ order }) => `订单号:${order.order_sn}`))
  await expect.poll(() => asked.filter((name) => name === 'setSortingPrint').length).toBe(12)
  expect(asked.filter((name) => name === 'sorting')).toHaveLength(12)
  expect(asked.filter((name) => name === 'sortDetail').length).toBeLessThan(3)
  expect(audit(demo.shop)).toEqual([])
})

test('the same goods on the scale are counted only once, until their line is reset', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  demo.shop.sorting.threshold.fresh_sorting_threshold = 0
  await openGoods(demo, page, '带露小白菜', ['SCALE-30'])
  const [first, second] = linesOf(demo, '带露小白菜')
  await weigh(demo, page, 1)
  await button(page, '累加').tap()
  await expect(inWork(page)).toContainText('2;')
  await expect(amount(page)).toHaveValue('2')
  demo.world.weight = '0.1'
  await expect(amount(page)).toHaveValue('2.2')
  // The basket is lifted off. Its weight had been tared, so the scale shows less than 0.
  demo.world.weight = '-1.2'
  await expect(amount(page)).toHaveValue('2')
  demo.world.weight = '3'
  await expect(amount(page)).toHaveValue('8')

  demo.delay = 400
  const box = (await store(page).boundingBox())!
  for (let tap = 0; tap < 3; tap++) await page.touchscreen.tap(box.x + 40, box.y + 20)
  await expect(inWork(page)).toContainText(second.order.order_sn)
  await expect(amount(page)).toHaveValue('0')
  await store(page).tap()
  await expect(page.getByRole('alertdialog')).toContainText('称重数为0，无法分拣')
  await button(page, '关闭').tap()
  await inWork(page).getByRole('button', { name: '多次分拣' }).tap()
  await expect(page.getByRole('dialog').getByLabel('分拣数')).toHaveValue('0')
  await button(page, '关闭').tap()
  expect(Object.keys(demo.shop.sorting.sorted)).toEqual([String(first.line.order_item_id)])

  await top(page).locator('article').filter({ hasText: first.order.order_sn }).getByRole('button', { name: '重置' }).tap()
  await agree(page)
  await expect(amount(page)).toHaveValue('6')
})

test('a second tap doesn’t sort the next line, unless new goods are on the scale', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  demo.shop.sorting.threshold.fresh_sorting_threshold = 0
  await openGoods(demo, page, '带露小白菜', ['SCALE-30'])
  const lines = linesOf(demo, '带露小白菜')
  const sorted = () => Object.keys(demo.shop.sorting.sorted).length
  await amount(page).fill('3')
  await store(page).tap()
  // From the second line on, the next line appears exactly where the last one was.
  await expect(inWork(page)).toContainText(lines[1].order.order_sn)
  await amount(page).fill('3')
  await store(page).tap({ trial: true })
  const { x, y } = (await store(page).boundingBox())!
  const tap = () => page.touchscreen.tap(x + 40, y + 20)
  await tap()
  await expect(inWork(page)).toContainText(lines[2].order.order_sn)
  await page.waitForTimeout(350)
  await tap()
  await page.waitForTimeout(300)
  await expect(page.getByRole('alertdialog')).toBeHidden()
  expect(sorted()).toBe(2)

  for (const count of [3, 4]) {
    await weigh(demo, page, count)
    await tap()
    await expect.poll(sorted, { intervals: [20] }).toBe(count)
  }
})

test('a small leftover weight on the scale isn’t counted, and goods added before the scale was emptied are refused', async ({
  demo,
  page,
}) => {
  demo.shop.sorting.label.is_print_tag = -1
  demo.shop.sorting.threshold.fresh_sorting_threshold = 0
  await openGoods(demo, page, '带露小白菜', ['SCALE-30'])
  const lines = linesOf(demo, '带露小白菜')
  await weigh(demo, page, 3)
  await store(page).tap()
  await expect(inWork(page)).toContainText(lines[1].order.order_sn)
  await weigh(demo, page, 0.1)
  demo.world.weight = '0.05'
  await expect(amount(page)).toHaveValue('0')
  await amount(page).fill('4')
  await store(page).tap()
  await expect(inWork(page)).toContainText(lines[2].order.order_sn)
  demo.world.weight = '2.05'
  await expect(amount(page)).toHaveValue('4.1')
  await store(page).tap()

  await expect(inWork(page)).toContainText(lines[3].order.order_sn)
  demo.world.weight = '5'
  await expect(amount(page)).toHaveValue('0')
  await store(page).tap()
  await expect(page.getByRole('alertdialog')).toContainText('请全部取下，再放上要称的商品')
  await button(page, '关闭').tap()
  await weigh(demo, page, 3)
})

test('a weight that failed to save is kept, even if the goods have been taken off the scale', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  demo.shop.sorting.threshold.fresh_sorting_threshold = 0
  await openGoods(demo, page, '带露小白菜', ['SCALE-30'])
  await weigh(demo, page, 4)
  await page.route('**/fresh/sorting', (route) => route.fulfill({ json: { code: 1, msg: '超出可发数量' } }), { times: 1 })
  await store(page).tap()
  await expect(toastOf(page)).toHaveText('超出可发数量')
  // After a refusal the scale goes on counting, so that goods can be taken off.
  await weigh(demo, page, 3)
  await page.route('**/fresh/sorting', (route) => route.abort(), { times: 1 })
  await store(page).tap()
  demo.world.weight = '0'
  await expect(toastOf(page)).toContainText('网络连接失败')
  await expect(amount(page)).toHaveValue('6')
  await store(page).tap()
  await expect(toastOf(page)).toHaveText('分拣成功！')
  expect(Object.values(demo.shop.sorting.sorted)).toHaveLength(1)
})

test('a line keeps the last weight when the scale disconnects, and the next line starts at 0', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  demo.shop.sorting.threshold.fresh_sorting_threshold = 0
  await openGoods(demo, page, '带露小白菜', ['SCALE-30'])
  const lines = linesOf(demo, '带露小白菜')
  await weigh(demo, page, 3)
  demo.switch('SCALE-30', false)
  await expect(page.getByRole('alertdialog')).toContainText('称重设备已断开连接')
  await agree(page)
  await expect(amount(page)).toHaveValue('6')
  await store(page).tap()
  await expect(inWork(page)).toContainText(lines[1].order.order_sn)
  await expect(amount(page)).toHaveValue('0')
  await store(page).tap()
  await expect(page.getByRole('alertdialog')).toContainText('称重数为0，无法分拣')
  await button(page, '关闭').tap()
  await amount(page).fill('4.5')
  await store(page).tap()
  await expect(inWork(page)).toContainText(lines[2].order.order_sn)
  await expect(amount(page)).toHaveValue(plain(lines[2].line.unit_total))

  // Users who disconnect the scale themselves want to go on without it.
  demo.switch('SCALE-30', true)
  await button(page, '蓝牙秤未连接').tap()
  await button(page, '连接').tap()
  await page.goBack()
  await weigh(demo, page, 2)
  await button(page, '蓝牙秤已连接').tap()
  await button(page, '断开').tap()
  await page.goBack()
  await expect(amount(page)).toHaveValue(plain(lines[2].line.unit_total))
})

test('added-up weights survive a restart, but the scale must be connected again before weighing', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  demo.shop.sorting.threshold.fresh_sorting_threshold = 0
  await openGoods(demo, page, '带露小白菜', ['SCALE-30'])
  const lines = linesOf(demo, '带露小白菜')
  await weigh(demo, page, 3)
  const refuses = async () => {
    await store(page).tap()
    await expect(page.getByRole('alertdialog')).toContainText('称重数为0，无法分拣')
    await button(page, '关闭').tap()
  }
  const reconnect = async () => {
    await button(page, '蓝牙秤未连接').tap()
    await button(page, '连接').tap()
    await page.getByRole('dialog').getByRole('button', { name: 'SCALE-30' }).tap()
    await button(page, '连接测试').tap()
    await expect(page.getByRole('dialog').getByText('3', { exact: true })).toBeVisible()
    await button(page, '关闭').tap()
    await page.goBack()
  }
  await page.reload()
  await expect(amount(page)).toHaveValue('0')
  await refuses()
  await reconnect()
  await expect(amount(page)).toHaveValue('6')

  await top(page)
    .locator('article')
    .nth(1)
    .tap({ position: { x: 20, y: 20 } })
  await button(page, '累加').tap()
  await page.reload()
  await expect(inWork(page)).toContainText(lines[1].order.order_sn)
  await expect(inWork(page)).toContainText('6;')
  // The scale isn't connected, and the rest of the goods may still lie on it.
  await refuses()
  await reconnect()
  // The basket whose weight was added up is still on the scale, so it doesn't count again.
  await expect(amount(page)).toHaveValue('6')
  demo.world.weight = '0.1'
  await expect(amount(page)).toHaveValue('6.2')
  demo.world.weight = '2'
  await expect(amount(page)).toHaveValue('10')
  await store(page).tap()
  await expect(inWork(page)).toContainText(lines[2].order.order_sn)
  expect(
    lines.map(({ order, line }) => order.lines.find((row) => row.order_item_id === line.order_item_id)!.unit_total).slice(0, 3),
  ).toEqual([lines[0].line.unit_total, 10, lines[2].line.unit_total])

  await page.reload()
  await amount(page).fill('5')
  await top(page)
    .locator('article')
    .nth(2)
    .tap({ position: { x: 20, y: 20 } })
  await expect(amount(page)).toHaveValue(plain(lines[2].line.unit_total))
  expect(audit(demo.shop)).toEqual([])
})

test('goods sold by the piece keep their ordered quantity, whatever the scale shows', async ({ demo, page }) => {
  demo.world.weight = '3'
  await openGoods(demo, page, '手工老豆腐', ['SCALE-30'])
  const [{ line }] = linesOf(demo, '手工老豆腐')
  await expect(top(page).getByText('蓝牙秤已连接')).toBeVisible()
  await expect(amount(page)).toHaveValue(plain(line.unit_total))
  await expect(button(page, '累加')).toBeHidden()
})

test('the number of crates of a line doesn’t change with its weight', async ({ demo, page }) => {
  const carrots = '水洗胡萝卜'
  await openGoods(demo, page, carrots, ['TQ200B-60'])
  const [{ line }, other] = linesOf(demo, carrots)
  const stored = ({ order_item_id }: typeof line) =>
    demo.shop.orders.flatMap((order) => order.lines).find((row) => row.order_item_id === order_item_id)
  const ordered = Number(line.total)
  const weight = ordered * 20 + 1.35
  const crates = inWork(page).getByLabel('分拣数（筐）')
  await amount(page).fill(String(weight))
  await expect(crates).toHaveValue(String(ordered))
  await crates.fill(String(ordered + 1))
  await expect(amount(page)).toHaveValue(String(weight))
  await store(page).tap()
  await expect(top(page).getByText(`${weight}斤${ordered + 1}筐`)).toBeVisible()
  expect(stored(line)).toMatchObject({ unit_total: weight, total: ordered + 1 })

  await inWork(page).getByRole('button', { name: '多次分拣' }).tap()
  const portions = page.getByRole('dialog')
  await portions.getByLabel('分拣数', { exact: true }).fill('21.6')
  await expect(portions.getByLabel('分拣数（筐）')).toHaveValue('1.08')
  await portions.getByLabel('分拣数（筐）').fill('1')
  await portions.getByRole('button', { name: '确定' }).tap()
  await expect(portions).toContainText('21.60斤 1.00筐')
  expect(stored(other.line)).toMatchObject({ unit_total: 21.6, total: 1 })
})

test('leaving a line with added-up weights that aren’t saved asks first', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  demo.shop.sorting.threshold.fresh_sorting_threshold = 0
  await openGoods(demo, page, '带露小白菜', ['SCALE-30'])
  const [first, second] = linesOf(demo, '带露小白菜')
  const other = top(page).locator('article').filter({ hasText: second.order.order_sn })
  await weigh(demo, page, 1)
  await button(page, '累加').tap()
  const refuses = async () => {
    await expect(page.getByRole('alertdialog')).toContainText('累加的重量还没有分拣')
    await button(page, '取消').tap()
    await expect(inWork(page)).toContainText(first.order.order_sn)
    await expect(inWork(page)).toContainText('2;')
  }
  await other.tap({ position: { x: 20, y: 20 } })
  await refuses()
  await other.getByRole('button', { name: '多次分拣' }).tap()
  await refuses()
  await page.goBack()
  await refuses()
  await store(page).tap()
  await expect(inWork(page)).toContainText(second.order.order_sn)
  await page.goBack()
  await expect(top(page).getByPlaceholder('搜索商品名称')).toBeVisible()
})

test('a weight far from the ordered one needs a confirmation, or is refused in strict shops', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  await openGoods(demo, page, '带露小白菜')
  const ordered = Number(await amount(page).inputValue())
  await amount(page).fill(String(ordered * 2))
  await store(page).tap()
  await expect(page.getByRole('alertdialog')).toContainText(
    `阈值范围: ${plain(multiply(quantity(ordered), 0.8))}斤~${plain(multiply(quantity(ordered), 1.2))}斤`,
  )
  await agree(page)
  await expect(top(page).locator('article').first()).toContainText('高于阈值')

  demo.shop.sorting.threshold.fresh_sorting_threshold_status = 1
  // Until they are loaded again, the limits of the last time apply.
  await Promise.all([page.waitForResponse('**/fresh/getSortingThreshold'), page.reload()])
  await amount(page).fill('0.1')
  await store(page).tap()
  await expect(page.getByRole('alertdialog')).toContainText('低于阈值,无法分拣')
  await button(page, '关闭').tap()
  expect(Object.keys(demo.shop.sorting.sorted)).toHaveLength(1)
})

test('a line that a colleague has just sorted isn’t changed, and its weight isn’t used for the next one', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  demo.shop.sorting.threshold.fresh_sorting_threshold = 0
  await openGoods(demo, page, '带露小白菜', ['SCALE-30'])
  for (const [at, tab] of ['全部', '待分拣'].entries()) {
    const [{ line }, next] = linesOf(demo, '带露小白菜').slice(at)
    await page.getByRole('tab', { name: tab }).tap()
    await weigh(demo, page, 2 + at)
    const { total, unit_total, total_fee, order_item_id } = line
    demo.shop.sorting.sorted[order_item_id] = { total, unit_total, total_fee, sorter_name: '许大江' }
    await store(page).tap()
    await expect(toastOf(page)).toContainText('已由许大江分拣')
    await expect(inWork(page)).toContainText(next.order.order_sn)
    await expect(amount(page)).toHaveValue('0')
  }
})

test('slow replies neither make a sorted line unsorted again nor change the line being sorted', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  /** Delays the replies from this address. They contain the data from the time of the request. */
  const hold = async (address: RegExp) => {
    let release = () => {}
    const held = new Promise<void>((resolve) => (release = resolve))
    const read = new Promise<void>((resolve) =>
      page.route(address, async (route) => {
        const response = await route.fetch()
        resolve()
        await held
        await route.fulfill({ response })
      }),
    )
    return { read, release }
  }
  const later = await hold(/sortDetail.*page=2/)
  await openGoods(demo, page, '带露小白菜')
  const lines = linesOf(demo, '带露小白菜')
  const row = (at: number) => top(page).locator('article').filter({ hasText: lines[at].order.order_sn })

  const again = await hold(/sortDetail.*page=1&/)
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await again.read
  await store(page).tap()
  await expect(inWork(page)).toContainText(lines[1].order.order_sn)
  const answered = page.waitForResponse(/sortDetail.*page=1&/)
  again.release()
  await answered
  for (const { order } of lines.slice(1, 10)) {
    await expect(inWork(page)).toContainText(order.order_sn)
    await store(page).tap()
    if (order === lines[1].order) await expect(row(0)).toContainText('已分拣')
  }
  await expect(row(9)).toContainText('已分拣')
  await row(8).getByRole('button', { name: '重置' }).tap()
  await agree(page)
  await expect(inWork(page)).toContainText(lines[8].order.order_sn)
  await store(page).tap()
  await expect(row(8)).toContainText('已分拣')
  later.release()
  await expect(inWork(page)).toContainText(lines[10].order.order_sn)
})

test('resetting a line that a colleague has sorted restores the ordered quantity', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  await openGoods(demo, page, '带露小白菜')
  const [{ order, line }] = linesOf(demo, '带露小白菜')
  const { total, unit_total, total_fee, order_item_id } = line
  demo.shop.sorting.sorted[order_item_id] = { total, unit_total, total_fee, sorter_name: '许大江' }
  await store(page).tap()
  await expect(toastOf(page)).toContainText('已由许大江分拣')
  const row = top(page).locator('article').filter({ hasText: order.order_sn })
  await expect(row).toContainText('已分拣')

  await row.getByRole('button', { name: '重置' }).tap()
  await agree(page)
  await expect(row).toContainText('未分拣')
  await amount(page).fill('1.5')
  await top(page).locator('article').nth(1).tap()
  await expect(row).toContainText(`分拣数：${Number(unit_total)}斤`)
})

test('no line is skipped when sorted lines disappear from the list of unsorted ones', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  await openGoods(demo, page, '带露小白菜')
  await page.getByRole('tab', { name: '待分拣' }).tap()
  const lines = linesOf(demo, '带露小白菜')
  for (const { order } of lines.slice(0, 14)) {
    await expect(inWork(page)).toContainText(order.order_sn)
    await expect(inWork(page)).toBeInViewport({ ratio: 1 })
    await store(page).tap()
  }
  await expect(inWork(page)).toContainText(lines[14].order.order_sn)
})

test('a portion whose reply got lost counts once, and each package gets a label', async ({ demo, page }) => {
  await openGoods(demo, page, '带露小白菜', ['TQ200B-60'])
  const [{ line }] = linesOf(demo, '带露小白菜')
  await inWork(page).getByRole('button', { name: '多次分拣' }).tap()
  await page.getByRole('radio', { name: '定值', exact: true }).tap()
  await page.getByLabel('每份分拣').fill('1.5')
  await page.getByLabel('分拣份数').fill('2')
  await loseAnswer(page, '/fresh/manySorting')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  await expect(page.getByRole('dialog')).toContainText('1.50斤 * 2 = 3.00斤')
  await expect.poll(() => demo.printed('TQ200B-60').filter((text) => text === '分拣数量:1.5斤')).toHaveLength(2)
  await page.getByLabel('分拣份数').fill('1')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  await expect(page.getByRole('dialog')).toContainText('4.50斤')
  expect(demo.shop.orders.flatMap((order) => order.lines).find((row) => row.order_item_id === line.order_item_id)).toMatchObject({
    unit_total: 4.5,
  })
})

test('a portion is added to a colleague’s quantity only after the user has seen that quantity', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  await openGoods(demo, page, '带露小白菜')
  const [{ order, line }] = linesOf(demo, '带露小白菜')
  await inWork(page).getByRole('button', { name: '多次分拣' }).tap()
  const popup = page.getByRole('dialog')
  await popup.getByLabel('分拣数').fill('2')

  const { total, unit_total, total_fee, order_item_id } = line
  demo.shop.sorting.sorted[order_item_id] = { total, unit_total, total_fee, sorter_name: '许大江' }
  Object.assign(line, { total: 7, unit_total: 7 })
  await popup.getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toHaveText('该商品已由许大江分拣7斤，请核对后再分拣')
  await expect(popup).toContainText('已分拣: 7斤')
  await expect(top(page).locator('article').filter({ hasText: order.order_sn })).toContainText('分拣数：7斤')
  expect(line.unit_total).toBe(7)
  await popup.getByRole('button', { name: '确定' }).tap()
  await expect(popup).toContainText('已分拣: 9斤')
})

test('while a portion is being saved, the next one can be typed, also for another line', async ({ demo, page }) => {
  demo.shop.sorting.label.is_print_tag = -1
  await openGoods(demo, page, '带露小白菜')
  const [first, second] = linesOf(demo, '带露小白菜')
  const sorted = () => linesOf(demo, '带露小白菜').map(({ line }) => Number(line.unit_total))
  const popup = page.getByRole('dialog')
  const open = ({ order }: typeof first) =>
    top(page).locator('article').filter({ hasText: order.order_sn }).getByRole('button', { name: '多次分拣' }).tap()
  const save = async (portion: string) => {
    await popup.getByLabel('分拣数').fill(portion)
    await popup.getByRole('button', { name: '确定' }).tap()
  }
  await open(first)
  let answer = await holdAnswers(page, '/fresh/manySorting')
  await save('2')
  await popup.getByLabel('分拣数').fill('3.5')
  answer()
  await expect(popup).toContainText('2.00斤')
  await popup.getByRole('button', { name: '确定' }).tap()
  await expect(popup).toContainText('5.50斤')

  answer = await holdAnswers(page, '/fresh/manySorting')
  await save('1')
  await button(page, '关闭').tap()
  await open(second)
  answer()
  await expect(popup.locator('.van-button--loading')).toBeHidden()
  await save('4')
  await expect.poll(() => sorted().slice(0, 2)).toEqual([6.5, 4])

  await popup.getByText('定值', { exact: true }).tap()
  const packages = popup.getByPlaceholder('0')
  answer = await holdAnswers(page, '/fresh/manySorting')
  await popup.getByLabel('每份分拣').fill('1.5')
  await packages.fill('2')
  await popup.getByRole('button', { name: '确定' }).tap()
  await packages.fill('3')
  answer()
  await expect(popup).toContainText('1.50斤 * 2')
  await expect(packages).toHaveValue('3')
})

test('printing all labels covers only the filtered lines, and sorting all lines asks first', async ({ demo, page }) => {
  await openGoods(demo, page, '带露小白菜', ['TQ200B-60'])
  const lines = linesOf(demo, '带露小白菜').slice(0, 3)
  for (const { order } of lines) {
    await expect(inWork(page)).toContainText(order.order_sn)
    await store(page).tap()
  }
  await expect.poll(() => demo.printed('TQ200B-60').filter((text) => text.startsWith('订单号'))).toHaveLength(3)
  demo.shop.sorting.sorted[lines[1].line.order_item_id].isPrinted = false
  await button(page, '一键分拣').tap()
  await expect(page.getByRole('alertdialog')).toContainText('此功能会分拣未分拣的商品，分拣量将与订货量一致')
  await button(page, '取消').tap()

  await page.goBack()
  await button(page, '筛选').tap()
  await page.getByText('打印状态').tap()
  await page.getByText('未打印', { exact: true }).tap()
  await button(page, '确定').tap()
  await top(page).getByText('田间来').filter({ hasText: '带露小白菜' }).tap()
  await button(page, '一键打印').tap()
  await expect(page.getByRole('alertdialog')).toContainText('将有1条信息被打印')
})

test('a line sorted without its label is marked, and the label can be printed later', async ({ demo, page }) => {
  await openGoods(demo, page, '带露小白菜')
  await store(page).tap()
  await button(page, '否').tap()
  const row = top(page).locator('article').first()
  await expect(row).toContainText('标签未打印')
  await row.getByRole('button', { name: '打印' }).tap()
  await button(page, '是').tap()
  await connect(page, 'TQ200B-60')
  await page.goBack()
  await row.getByRole('button', { name: '打印' }).tap()
  await expect(row).not.toContainText('标签未打印')
  await expect.poll(() => demo.printed('TQ200B-60')).not.toHaveLength(0)
})

test('labels are printed with the saved fields, in the saved order', async ({ demo, page }) => {
  await openGoods(demo, page, '带露小白菜', ['TQ200B-60'])
  await page.goBack()
  await expect(top(page).getByPlaceholder('搜索商品名称')).toBeVisible()
  await page.goBack()
  await button(page, '设置').tap()
  await button(page, '标签打印设置').tap()
  await page.getByRole('switch', { name: '订单号' }).tap()
  await button(page, '下一步').tap()
  await button(page, '下移').first().tap()
  await button(page, '保存').tap()
  await expect(button(page, '下一步')).toBeVisible()
  await expect(page.getByRole('switch', { name: '订单号' })).not.toBeChecked()
  await page.goBack()
  await page.getByText('按商品分拣', { exact: true }).tap()
  await top(page).getByText('带露小白菜').tap()
  await store(page).tap()
  await expect
    .poll(() => demo.printed('TQ200B-60').map((text) => text.split(':')[0]))
    .toEqual(['商品名称', '采', expect.any(String), '分拣数量'])
})

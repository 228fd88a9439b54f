import type { Page } from '@playwright/test'
import { quantity } from '@/common/money'
import { agree, button, expect, test, toastOf, top, type Demo } from './fixture'

/** The user edits a record (`mine`). Before it is saved, a colleague changes other fields of the same record (`theirs`). */
interface Edit {
  route: string
  record: () => object
  type: (page: Page) => Promise<void>
  mine: object
  theirs: object
  save: string
}

const openOrder = ({ shop }: Demo) => shop.orders.findLast((row) => row.status === 10 && row.order_type === 1 && row.ship_mode === 1)!
const detail = (order: { order_id: number }) => `pages/order/order-detail/index?id=${order.order_id}`
/** A section by its whole title: the goods of an order have "商品自定义信息", too. */
const section = (page: Page, title: string) =>
  top(page)
    .locator('section')
    .filter({ has: page.getByText(title, { exact: true }) })

const edits: Record<string, (demo: Demo) => Edit> = {
  'an order’s receiver'(demo) {
    const order = openOrder(demo)
    return {
      route: detail(order),
      record: () => order,
      async type(page) {
        await section(page, '收货信息').getByRole('button', { name: '修改' }).tap()
        await page.getByPlaceholder('请填写收货人').fill('吴小敏')
      },
      mine: { receiver_name: '吴小敏' },
      theirs: { receiver_district: '雨花区', receiver_district_id: 430111, receiver_address: '新仓路8号', receiver_lat: 28.1 },
      save: '保存',
    }
  },
  'a customer’s address'({ shop }) {
    const [address] = shop.customerAddresses
    return {
      route: `pages/order/order-address/index?wholesaler_id=${address.wholesaler_id}`,
      record: () => address,
      async type(page) {
        await button(page, '修改收货地址').first().tap()
        await page.getByPlaceholder('请填写收货人').fill('吴小敏')
      },
      mine: { name: '吴小敏' },
      theirs: { district: '雨花区', district_id: 430111, address: '新仓路8号' },
      save: '保存',
    }
  },
  'an order’s own fields'(demo) {
    const order = openOrder(demo)
    order.field_list = { order_field_1: '', order_field_2: '1' }
    return {
      route: detail(order),
      record: () => order.field_list!,
      async type(page) {
        await section(page, '自定义信息').getByRole('button', { name: '修改' }).tap()
        await button(page, '送达时段').tap()
        await button(page, '晚间').tap()
      },
      mine: { order_field_2: 3 },
      theirs: { order_field_1: '月底一起结' },
      save: '保存',
    }
  },
  'a category'({ shop }) {
    const [category] = shop.categories
    return {
      route: 'pages/goods/goods-category/index',
      record: () => category,
      async type(page) {
        await button(page, `编辑${category.name}`).tap()
        await page.getByPlaceholder('请输入分类名称').fill('时令蔬菜')
      },
      mine: { name: '时令蔬菜' },
      theirs: { thumb: '/media/leaves.png' },
      save: '确定',
    }
  },
  'a brand'({ shop }) {
    const [brand] = shop.brands
    return {
      route: 'pages/goods/goods-brand/index',
      record: () => shop.brands.find((row) => row.brand_id === brand.brand_id)!,
      async type(page) {
        await button(page, `编辑${brand.name}`).tap()
        await page.getByPlaceholder('请输入品牌名称').fill('湘里人家')
      },
      mine: { name: '湘里人家' },
      theirs: { is_show: -1 },
      save: '确定',
    }
  },
  'the sorting label'({ shop }) {
    return {
      route: 'pages/sorting/labelPrintSeting/index',
      record: () => shop.sorting.label,
      async type(page) {
        await top(page).getByRole('switch', { name: '分拣打印标签' }).tap()
        await button(page, '下一步').tap()
      },
      mine: { is_print_tag: -1 },
      theirs: { paperSettings: 3, shop_print_config: shop.sorting.label.shop_print_config.slice(0, 2) },
      save: '保存',
    }
  },
}

for (const [name, begin] of Object.entries(edits))
  test(`${name}: only changed fields are saved, and a colleague's changes stay`, async ({ demo, page }) => {
    const { route, record, type, mine, theirs, save } = begin(demo)
    await demo.open(route)
    await type(page)
    Object.assign(record(), theirs)
    await button(page, save).last().tap()
    await expect.poll(record).toMatchObject({ ...theirs, ...mine })
  })

test('the user is asked before overwriting a change that a colleague has just made, and addresses are saved whole', async ({
  demo,
  page,
}) => {
  const order = openOrder(demo)
  const question = page.getByRole('alertdialog')
  await demo.open(detail(order))

  await button(page, '修改运费').tap()
  await page.getByPlaceholder('请输入运费').fill('12')
  Object.assign(order, { ship_money: 20 })
  await button(page, '确定').tap()
  await question.getByRole('button', { name: '取消' }).tap()
  expect(Number(order.ship_money)).toBe(20)
  await button(page, '确定').tap()
  await question.getByRole('button', { name: '保存' }).tap()
  await expect.poll(() => Number(order.ship_money)).toBe(12)

  const { receiver_district_id } = order
  await section(page, '收货信息').getByRole('button', { name: '修改' }).tap()
  await page.getByPlaceholder('请填写详细地址').fill('五一大道1号')
  Object.assign(order, { receiver_district: '雨花区', receiver_district_id: 430111 })
  await button(page, '保存').tap()
  await question.getByRole('button', { name: '保存' }).tap()
  await expect.poll(() => order).toMatchObject({ receiver_address: '五一大道1号', receiver_district_id })
})

test('approving a purchase keeps a remark that a colleague has just written, and changing its warehouse asks first', async ({
  demo,
  page,
}) => {
  const purchase = demo.shop.purchases.find((row) => row.status === 1)!
  const [, , chosen] = demo.shop.warehouses
  await demo.open(`pages/stock/procurement-list/procurement-detail/index?purchase_sn=${purchase.purchase_sn}`)
  const pick = async () => {
    await button(page, '修改仓库').tap()
    await top(page).getByText(chosen.name).tap()
  }
  const before = purchase.warehouse_id
  await pick()
  const question = page.getByRole('alertdialog')
  await expect(question).toContainText(`仓库改为${chosen.name}？`)
  await question.getByRole('button', { name: '取消' }).tap()
  expect(purchase.warehouse_id).toBe(before)
  await pick()
  await agree(page)
  await expect.poll(() => purchase.warehouse_id).toBe(chosen.warehouse_id)

  purchase.remark = '改送后门'
  await button(page, '审核').tap()
  await agree(page)
  await expect(top(page).getByText('待入库')).toBeVisible()
  expect(purchase.remark).toBe('改送后门')
})

test('a purchase that a colleague has just changed is shown again before it can be approved', async ({ demo, page }) => {
  const purchase = demo.shop.purchases.find((row) => row.status === 1)!
  await demo.open(`pages/stock/procurement-list/procurement-detail/index?purchase_sn=${purchase.purchase_sn}`)
  await expect(button(page, '审核')).toBeVisible()
  // The user has just come back to the app. The page is refreshing, but the server read the purchase before the change.
  let arrive = () => {}
  const isRead = new Promise<void>((resolve) =>
    page.route(
      '**/purchase/purchaseShow*',
      async (route) => {
        const response = await route.fetch()
        resolve()
        await new Promise<void>((release) => (arrive = release))
        await route.fulfill({ response })
      },
      { times: 1 },
    ),
  )
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange', { bubbles: true })))
  await isRead
  await button(page, '审核').tap()
  purchase.lines[0].entered!.total = quantity(777)
  await agree(page)
  arrive()
  await expect(toastOf(page)).toHaveText('单据刚被修改，请核对后再操作')
  await expect(top(page).getByText('777').first()).toBeVisible()
  expect(purchase.status).toBe(1)
  await button(page, '审核').tap()
  await agree(page)
  await expect(top(page).getByText('待入库')).toBeVisible()
})

import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { quantity } from '../src/common/money'
import type { CustomField } from '../src/features/fields/field'
import { button, expect, swipe, test, toastOf, top, type Demo } from './fixture'

/** Starts an order with the goods of an earlier one, and opens its settlement. */
async function settle(demo: Demo, page: Page) {
  demo.shop.info.order_merge_status = -1
  await demo.open('pages/order/order-add/index?keepPrice=1', 'clerk')
  await page.getByPlaceholder('请输入客户名称').fill('福满')
  await button(page, '福满果蔬批发(朝阳店)').tap()
  await button(page, '历史订单').tap()
  await button(page, '复制订单').first().tap()
  await expect(page.getByText('已选商品清单')).toBeVisible()
  await button(page, '结算').tap()
  await expect(page.getByText('收货信息')).toBeVisible()
}

/** A long screenshot of several megabytes. */
const photo = async (page: Page) => {
  const base64 = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1000, height: 2500 })
    const context = canvas.getContext('2d')!
    const pixels = context.createImageData(1000, 2500)
    pixels.data.forEach((_, index) => (pixels.data[index] = index % 4 === 3 ? 255 : Math.random() * 255))
    context.putImageData(pixels, 0, 0)
    return canvas.toDataURL('image/png').split(',')[1]
  })
  return { name: 'photo.png', mimeType: 'image/png', buffer: Buffer.from(base64, 'base64') }
}

test('custom fields of different types are stored with the order, also pictures uploaded after a network error', async ({
  demo,
  page,
  context,
}) => {
  const select_list = ['切片', '<b>去皮</b>', '分装'].map((name, index) => ({ field_select_list_id: index + 1, name }))
  const field = (field_key: string, field_name: string, more: Partial<CustomField>): CustomField => ({
    field_key,
    field_name,
    field_type: 1,
    is_required: 0,
    is_edit: 1,
    ...more,
  })
  demo.shop.orderFields = [
    field('gate', '门牌', { is_required: 1 }),
    field('deposit', '押金', { field_type: 2 }),
    field('cut', '加工', { field_type: 4, select_list, is_required: 1 }),
    field('due', '约定时间', { field_type: 5, time_type: 2 }),
    field('door', '门头照片', { field_type: 6 }),
    field('kind', '客户类型', { is_edit: 0, quote_field_key: 'kind' }),
    field('note', '客户备注', { quote_field_key: 'missing' }),
  ]
  demo.shop.customers.find((row) => row.name.startsWith('福满'))!.field_list = { kind: '食堂' }
  await settle(demo, page)

  await button(page, '下单').tap()
  await expect(toastOf(page)).toHaveText('门牌不能为空')
  await page.getByLabel('门牌').fill('3号门')
  await page.getByLabel('押金').fill('12.345元')
  await page.getByLabel('客户备注').fill('轻放')
  await expect(page.getByLabel('客户类型')).toBeDisabled()
  await button(page, '加工').tap()
  for (const name of ['分装', '<b>去皮</b>', '切片', '切片']) await button(page, name).tap()
  await button(page, '保存').tap()
  await button(page, '约定时间').tap()
  await expect(page.getByRole('dialog').getByText(`${new Date().getFullYear()}年`)).toBeVisible()
  await button(page, '确定').tap()

  const original = await photo(page)
  const add = async (...files: { name: string; mimeType: string; buffer: Buffer }[]) => {
    await button(page, '添加图片').tap()
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('从相册中选择').tap()])
    await chooser.setFiles(files)
  }
  await add(original, { name: 'list.png', mimeType: 'image/png', buffer: Buffer.from('no picture') })
  await expect(page.getByText('第2张不是图片或已损坏,已过滤')).toBeVisible()
  await button(page, '确定').last().tap()
  await expect(button(page, '删除图片')).toHaveCount(1)
  await expect(top(page).locator('img[src*="/files/"]'), 'a long screenshot stays legible').toHaveJSProperty('naturalWidth', 800)
  await context.setOffline(true)
  await add({
    name: 'sign.bmp',
    mimeType: 'image/bmp',
    buffer: Buffer.from('Qk06AAAAAAAAADYAAAAoAAAAAQAAAAEAAAABABgAAAAAAAQAAAAAAAAAAAAAAAAAAAAAAAAA////AA==', 'base64'),
  })
  await expect(toastOf(page)).toContainText('网络连接失败')
  await context.setOffline(false)
  await button(page, '下单').tap()
  await expect(toastOf(page)).toHaveText('图片还没有上传完成')
  await button(page, '点击重试').tap()
  await expect(button(page, '点击重试')).toBeHidden()
  await expect(page.getByLabel('正在上传')).toBeHidden()

  const before = demo.shop.orders.length
  await button(page, '下单').tap()
  await expect.poll(() => demo.shop.orders.length).toBe(before + 1)
  const { field_list } = demo.shop.orders.at(-1)!
  const { door, ...texts } = field_list as Record<string, string[]>
  expect(texts).toEqual({
    gate: '3号门',
    deposit: '12.34',
    cut: [3, 2],
    due: expect.stringMatching(/^\d{4}(-\d\d){2} \d\d(:\d\d){2}$/),
    kind: '食堂',
    note: '轻放',
  })
  expect(door).toEqual(demo.shop.pictureSpace.map((row) => row.file_url).reverse())
  expect(door).toHaveLength(2)
  const sent = Buffer.from(demo.world.files[door[0].split('/').at(-1)!].base64, 'base64')
  expect(sent.length).toBeLessThan(original.buffer.length / 3)
})

test('a link to goods is copied if the browser can’t share it, also after a network error', async ({ demo, page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await demo.open('pages/goods/goods/index')
  await button(page, '分享').first().tap()
  await expect(button(page, '微信好友')).toBeEnabled()
  await context.setOffline(true)
  await page.getByText('微信小程序').tap()
  await expect(button(page, '加载失败，点击重试')).toBeVisible()
  await expect(button(page, '微信好友')).toBeDisabled()
  await context.setOffline(false)
  await button(page, '加载失败，点击重试').tap()
  await button(page, '微信好友').tap()
  await expect(page.getByText('商品分享')).toBeHidden()
  const { title, item_id } = demo.shop.goods[0]
  const copied = await page.evaluate(() => navigator.clipboard.readText())
  expect(copied).toContain(title)
  expect(copied).toContain(`/v3/web/?shop_id=1#/packageSub/pages/goodsInfo/index?item_id=${item_id}&shop_id=1`)
})

test('goods are filtered by the supplier that their orders go to', async ({ demo, page }) => {
  const supplier = demo.shop.suppliers[1]
  const mine = demo.shop.goods.filter((row) => row.status === 1).slice(4, 7)
  for (const goods of demo.shop.goods) Object.assign(goods, { split_type: 2, split_value: mine.includes(goods) ? supplier.supplier_id : 0 })
  await demo.open('pages/goods/goods/index')
  await button(page, '筛选').tap()
  await page.getByText('拆单类型').tap()
  await button(page, '按供应商').tap()
  await page.getByText('拆单标记').tap()
  await page.getByPlaceholder('搜索名称').fill(supplier.supplier_name.slice(0, 2))
  await button(page, supplier.supplier_name).tap()
  await button(page, '确定').tap()
  await expect(button(page, '分享')).toHaveCount(3)
})

test('a truck run that the shop has just added can be chosen without restarting the app', async ({ demo, page }) => {
  const open = (tab: string) => Promise.all([page.waitForResponse('**/shop/orderSplitInfo'), button(page, tab).tap()])
  await demo.open()
  await open('商品')
  demo.shop.orderSettings.custom_value_list.push({ split_type_id: 4, type_value: '晚班车', is_default: 0 })
  await open('工作台')
  await button(page, '商品').tap()
  await button(page, '筛选').tap()
  await page.getByText('拆单类型').tap()
  await button(page, '按车次').tap()
  await page.getByText('拆单标记').tap()
  await expect(button(page, '晚班车')).toBeVisible()
})

test('a line of a stored order moves to another warehouse, its receiver is changed and the order exported', async ({
  demo,
  page,
  context,
}) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const order = demo.shop.orders.find((row) => row.status === 10 && row.ship_mode === 1 && row.lines.length > 1)!
  const line = order.lines[0]
  line.mark_status = 2
  const target = demo.shop.warehouses.find((row) => row.warehouse_id !== line.warehouse_id)!
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)

  await test.step('reassign', async () => {
    await swipe(page, page.getByText(line.item_title).locator('xpath=ancestor::*[contains(@class, "van-swipe-cell")][last()]'))
    await button(page, '改派').first().tap()
    await button(page, '确定').tap()
    await expect(toastOf(page)).toHaveText('请选择拆单类型')
    await page.getByText('请选择类型').tap()
    await button(page, '按仓库').tap()
    await page.getByText('请选择标记').tap()
    await button(page, target.name).tap()
    // If the user goes back before the reply arrives, the app must not go back again.
    await page.route('**/order/reassign', async (route) => {
      await page.goBack()
      await route.continue()
    })
    await button(page, '确定').tap()
    await expect(toastOf(page)).toHaveText('改派成功')
    await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
    expect(line).toMatchObject({
      split_type: 1,
      split_value: target.warehouse_id,
      split_value_name: target.name,
      warehouse_id: target.warehouse_id,
    })
    expect(demo.shop.shipBills.some((bill) => bill.order_id === order.order_id && bill.split_value === target.warehouse_id)).toBe(true)
  })

  await test.step('receiver: leaving changes nothing, a typed address has no position', async () => {
    const block = page.locator('section').filter({ hasText: '收货信息' })
    const { receiver_name, receiver_lat } = order
    expect(receiver_lat).toBeTruthy()
    await block.getByRole('button', { name: '修改', exact: true }).tap()
    await page.getByLabel('收货人：').fill('无人')
    await page.goBack()
    await button(page, '不保存').tap()
    await expect(block).toContainText(receiver_name)
    await block.getByRole('button', { name: '修改', exact: true }).tap()
    await page.getByLabel('详细地址：').fill('麓山南路<b>2号</b>')
    await button(page, '保存').tap()
    await expect(block).toContainText('麓山南路<b>2号</b>')
    expect(order).toMatchObject({ receiver_name, receiver_address: '麓山南路<b>2号</b>', receiver_lat: '', receiver_lng: '' })
  })

  await test.step('copy', async () => {
    await page.getByText('一键复制').tap()
    await expect(toastOf(page)).toHaveText('复制成功')
    expect(await page.evaluate(() => navigator.clipboard.readText())).toContain(`单号：${order.order_sn}`)
  })

  await test.step('export, over a lost connection', async () => {
    await button(page, '导出').tap()
    await button(page, '导出Excel文档').tap()
    await expect(page.getByText('正在导出')).toBeVisible()
    await context.setOffline(true)
    await expect(page.getByText('导出失败')).toBeVisible()
    await context.setOffline(false)
    await button(page, '重试').tap()
    await expect(page.getByText('导出成功')).toBeVisible()
    const [download] = await Promise.all([page.waitForEvent('download'), button(page, '下载').tap()])
    expect(download.suggestedFilename()).toBe(`${order.order_sn}.csv`)
    expect(readFileSync(await download.path(), 'utf8')).toContain(line.item_title)
  })
})

test('voiding a completed order first names the goods that were shipped beyond stock', async ({ demo, page }) => {
  const order = demo.shop.orders.find((row) => row.status === 50)!
  const [{ item_title, item_sku_id, warehouse_id }] = order.lines
  demo.shop.info.exceed_inventory_stockout = 1
  demo.shop.stock.find((row) => row.item_sku_id === item_sku_id && row.warehouse_id === warehouse_id)!.stock = quantity(-3)
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  const voided = async (answer: string) => {
    await button(page, '作废').tap()
    await button(page, '确定').tap()
    const notice = page.getByRole('dialog').filter({ hasText: '超库存出库' })
    await expect(notice).toContainText(item_title)
    await notice.getByRole('button', { name: answer }).tap()
    await expect(notice).toBeHidden()
  }
  await voided('取消')
  expect(order.status).toBe(50)
  await voided('保存')
  await expect.poll(() => order.status).toBe(-20)
})

import type { Page } from '@playwright/test'
import { today } from '@/common/dates'
import { money, quantity } from '@/common/money'
import { audit } from '../demo/audit'
import { stockAt } from '../demo/ledger/stock'
import { attachVoucher } from '../demo/ledger/documents'
import type { Call } from '../demo/handlers'
import { DEFAULT_SCOPES } from '../demo/staff/scopes'
import { byDate } from '../demo/stock/documents'
import { transferHandlers } from '../demo/stock/transfers'
import { linksOf } from '../demo/supplier/links'
import { localTime } from '../demo/world'
import { agree, button, expect, holdAnswers, swipe, test, toastOf, top, typeCode, withoutCamera, type Demo } from './fixture'

const PUTIN = 'pages/stock/stock-putin/putin-index/index'

/** Finds goods by their title, in a picker or an editor. */
const row = (page: Page, title: string) => top(page).locator('article').filter({ hasText: title })
/** Chooses an option for a required row. */
const choose = async (page: Page, label: string, option: string) => {
  await top(page)
    .getByRole('button', { name: `*${label}` })
    .tap()
  await page.getByRole('dialog', { name: label }).getByRole('button', { name: option, exact: true }).tap()
}

/** Returns goods that are sold in boxes, and their stock in the main warehouse. */
function boxed({ shop }: Demo) {
  const [{ warehouse_id }] = shop.warehouses
  const held = (item_sku_id: number) => Number(stockAt(shop, { warehouse_id, item_sku_id })?.stock ?? 0)
  const goods = shop.goods.find(
    (row) => row.unit_type === 1 && row.sku.length === 1 && row.status === 1 && held(row.sku[0].item_sku_id) > 100,
  )!
  return { goods, title: goods.title, size: Number(goods.assist1_bsoperation), stock: () => held(goods.sku[0].item_sku_id) }
}

/** Chooses one box of these goods in the picker. */
async function pickBox(page: Page, demo: Demo) {
  const { goods, title, size } = boxed(demo)
  await button(page, '手动添加商品').tap()
  await top(page)
    .getByPlaceholder(/搜索商品/)
    .fill(title)
  const found = row(page, title).first()
  await found.getByRole('button', { name: goods.unit_name, exact: true }).tap()
  await page.getByText(`(${size}${goods.unit_name})`).last().tap()
  await found.getByRole('button', { name: '增加' }).tap()
  return found
}

test('goods entered in boxes survive a restart, and are in stock once the document is approved', async ({ page, demo }) => {
  const { size, goods, stock } = boxed(demo)
  const before = stock()
  await demo.open(PUTIN, 'store')
  await button(page, '新增入库单').tap()
  const found = await pickBox(page, demo)
  await found.getByRole('button', { name: '增加' }).tap()
  // Some barcode scanners type the code and press Enter. This must neither repeat the last tap nor change the quantity.
  await page.keyboard.type('6901234567892\n')
  await found.getByLabel('数量').last().tap()
  await page.keyboard.type('6901234567892\n')
  await expect(toastOf(page)).toContainText('条码未录入')
  // A handheld's scanner enters the whole code at once.
  await found.getByLabel('数量').last().tap()
  await page.keyboard.insertText('6901234567892')
  await page.keyboard.press('Enter')
  await expect(found.getByLabel('数量').last()).toHaveValue('2')
  await page.reload()
  await expect(top(page).getByText(`x2${goods.assist1_unit_name}`)).toBeVisible()

  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请选择入库类型!')
  await choose(page, '入库类型', '采购入库')
  await button(page, '保存').tap()
  await expect(top(page).getByText('入库列表')).toBeVisible()
  const doc = demo.shop.stockDocs.at(-1)!
  expect(doc.lines[0]).toMatchObject({ total: 2 * size, price: goods.cost_price })

  await top(page).getByText(doc.stock_sn).tap()
  await button(page, '入库').tap()
  await agree(page)
  await expect(top(page).getByText('已入库')).toBeVisible()
  expect(stock()).toBe(before + 2 * size)
  expect(audit(demo.shop)).toEqual([])
})

/** Waits until the list shows the document with this status, and opens it. */
async function stored(page: Page, status: string, sn: () => string) {
  const rows = top(page).locator('article').filter({ hasText: status })
  await expect(async () => expect(await rows.filter({ hasText: sn() }).count()).toBe(1)).toPass()
  await rows.filter({ hasText: sn() }).tap()
}

/** Picks goods with the quantity given, from a document's form or editor. */
async function pick(page: Page, title: string, total: number) {
  await button(page, '手动添加商品').last().tap()
  await top(page)
    .getByPlaceholder(/搜索商品/)
    .fill(title)
  const found = row(page, title).first()
  await found.getByLabel('数量').fill(String(total))
  await found.getByLabel('数量').blur()
  await expect(found.getByText('已选')).toBeVisible()
  await button(page, '已选好').tap()
}

test('a scanned box costs the price of all pieces in it, even if its supplier usually delivers other goods', async ({ page, demo }) => {
  const { goods, size } = boxed(demo)
  goods.cost_price = money(27)
  const supplier = demo.shop.suppliers.find(({ supplier_id }) => linksOf(demo.shop, supplier_id).every((link) => link.goods !== goods))!
  await withoutCamera(page)
  await demo.open('pages/stock/stock-putin/putin-add/index')
  await top(page).getByRole('button', { name: '供应商' }).tap()
  await top(page).getByText(supplier.supplier_name).tap()
  await button(page, '扫码添加商品').tap()
  for (let times = 0; times < 2; times++) {
    await typeCode(page, goods.sku[0].unit1_barcode!)
    await button(page, times ? '添加' : '添加并继续扫码').tap()
  }
  await button(page, '保存修改').tap()
  await expect(top(page).getByText(`x2${goods.assist1_unit_name}`)).toBeVisible()
  await expect(top(page).getByText(`小计: ￥${(27 * size * 2).toFixed(2)}`)).toBeVisible()
})

test('more goods than are in stock can’t leave the warehouse, and the page names them', async ({ page, demo }) => {
  demo.shop.info.exceed_inventory_stockout = 0
  const { title, stock } = boxed(demo)
  const before = stock()
  await demo.open('pages/stock/stock-putout/putout-index/index')
  await button(page, '新增出库单').tap()
  await expect(top(page).getByPlaceholder('请输入仓库名称')).toHaveValue('主仓库')
  await pick(page, title, before + 1)
  await choose(page, '出库类型', '报损出库')
  await button(page, '保存').tap()
  await stored(page, '待审核', () => demo.shop.stockDocs.at(-1)!.stock_sn)

  await button(page, '出库').tap()
  await agree(page)
  await expect(page.getByText(`库存不足，仅剩${before}`)).toBeVisible()
  await button(page, '关闭').tap()
  await top(page).getByRole('button', { name: '修改' }).first().tap()
  await top(page).getByLabel('数量').fill('3')
  await button(page, '保存修改').tap()
  await expect(top(page).getByText('x3')).toBeVisible()
  await button(page, '出库').tap()
  await agree(page)
  await expect(top(page).getByText('出库详情')).toBeVisible()
  expect(stock()).toBe(before - 3)
  expect(audit(demo.shop)).toEqual([])
})

for (const end of ['arrives with what came', 'returns to where it left']) {
  test(`a transfer leaves one warehouse and ${end}`, async ({ page, demo }) => {
    const { title, goods, stock } = boxed(demo)
    const [from, , to] = demo.shop.warehouses
    const there = () => Number(stockAt(demo.shop, { warehouse_id: to.warehouse_id, item_sku_id: goods.sku[0].item_sku_id })?.stock ?? 0)
    const [before, beforeThere] = [stock(), there()]
    const sn = () => demo.shop.transfers.at(-1)!.transfer_sn
    await demo.open('pages/stock/stock-allot/index')
    // The new transfer is shown even if the list was searched for another one.
    await top(page).getByPlaceholder('搜索调拨单号').fill(sn())
    await button(page, '新增调拨单').tap()
    await choose(page, '调出仓库', from.name)
    await choose(page, '调入仓库', to.name)
    await pick(page, title, 10)
    await button(page, '确定').tap()
    await stored(page, '待出库', sn)
    await button(page, '调拨出库').tap()
    await agree(page)
    await stored(page, '待入库', sn)
    expect([stock(), there()]).toEqual([before - 10, beforeThere])

    if (end.startsWith('arrives')) {
      await button(page, '调拨入库').tap()
      await top(page).getByLabel('数量').fill('8')
      await button(page, '确定入库').tap()
      await expect(top(page).getByText('差异数量：2')).toBeVisible()
      expect([stock(), there()]).toEqual([before - 10, beforeThere + 8])
    } else {
      await button(page, '作废').tap()
      await agree(page)
      await stored(page, '已作废', sn)
      expect([stock(), there()]).toEqual([before, beforeThere])
    }
    expect(audit(demo.shop)).toEqual([])
  })
}

test('a transfer is received only once if the reply gets lost, also by a user who may not see the sending warehouse', async ({
  page,
  demo,
}) => {
  const { world, shop } = demo
  const { goods } = boxed(demo)
  const [from, , to] = shop.warehouses
  const call: Call = { world, shop, staff: shop.staff[0], token: '', now: localTime() }
  const line = { item_id: goods.item_id, item_sku_id: goods.sku[0].item_sku_id, type_unit: 1, total: quantity(10) }
  const basic = { remark: '', buyer_id: 1, buyer_name: '', out_warehouse_id: from.warehouse_id, in_warehouse_id: to.warehouse_id }
  transferHandlers.addTransfer({ basic, image: [], item_info: [line as never] }, call)
  const made = shop.transfers.at(-1)!
  transferHandlers.transferOutStock(made, call)
  const scopes = { ...DEFAULT_SCOPES, warehouse_status: 0 as const, warehouse_ids: [to.warehouse_id] }
  shop.staff.find((row) => row.username === 'store')!.scopes = scopes

  await demo.open(`pages/stock/stock-allot/stock-allot-detail/index?transfer_sn=${made.transfer_sn}`, 'store')
  await expect(top(page).getByText('x10')).toBeVisible()
  await expect(top(page).getByText('库存：')).toBeHidden()
  await button(page, '调拨入库').tap()
  await top(page).getByLabel('数量').fill('8')
  let isOff = false
  await page.route('**/transfer/**', async (route) => {
    if (route.request().method() === 'POST') {
      await route.fetch()
      isOff = true
    }
    await (isOff ? route.abort() : route.continue())
  })
  await button(page, '确定入库').tap()
  await expect(button(page, '点击重试')).toBeVisible()
  isOff = false
  await page.reload()
  await expect(top(page).getByText('没有待入库的商品')).toBeVisible()
  await page.goBack()
  await expect(top(page).getByText('差异数量：2')).toBeVisible()
  expect(audit(shop)).toEqual([])
})

test('a replenishment converts boxes into pieces, and becomes a stock-in document', async ({ page, demo }) => {
  const { goods, size } = boxed(demo)
  await demo.open('pages/stock/stock-replenish/index')
  await button(page, '新增补货单').tap()
  await pickBox(page, demo)
  await button(page, '已选好').tap()
  await button(page, '保存').tap()
  await stored(page, '未生成', () => demo.shop.replenishments.at(-1)!.replen_sn)
  await expect(top(page).getByText(`x${size}${goods.unit_name}`)).toBeVisible()
  await button(page, '生成入库单').tap()
  await agree(page)
  await expect(top(page).getByText('智能补货单')).toBeVisible()
  expect(demo.shop.stockDocs.at(-1)).toMatchObject({ intype: 5, status: 0, lines: [{ total: size, price: goods.cost_price }] })

  // The reply gets lost, but the document exists.
  await page.route('**/autoAddReplenish', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await button(page, '生成补货单').tap()
  await page.getByRole('button', { name: '选择仓库 请选择仓库' }).tap()
  await top(page).getByText(demo.shop.warehouses[0].name, { exact: true }).tap()
  await page.getByRole('dialog', { name: '选择仓库' }).getByRole('button', { name: '确定' }).tap()
  await expect(page.getByRole('dialog', { name: '选择仓库' })).toBeHidden()
  const made = demo.shop.replenishments.filter((row) => row.isAutomatic)
  expect(made).toHaveLength(1)
  await expect(top(page).getByText(made[0].replen_sn)).toBeVisible()

  // The missing goods are already in an open replenishment.
  await page.unroute('**/autoAddReplenish')
  await button(page, '生成补货单').tap()
  await page.getByRole('button', { name: '选择仓库 请选择仓库' }).tap()
  await top(page).getByText(demo.shop.warehouses[0].name, { exact: true }).tap()
  await page.getByRole('dialog', { name: '选择仓库' }).getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toHaveText('低于安全库存的商品已在未生成的补货单中')
  expect(demo.shop.replenishments.filter((row) => row.isAutomatic)).toHaveLength(1)
})

test('a line shows its new batch, even if that has only dates, and looking at it changes nothing', async ({ page, demo }) => {
  demo.shop.info.is_stock_batch_status = 1
  const { title } = boxed(demo)
  await demo.open('pages/stock/stock-putin/putin-add/index')
  await pick(page, title, 3)
  await button(page, '修改').tap()
  const batch = page.getByRole('dialog', { name: '设置批次' })
  await button(page, '设置批次').tap()
  await batch.getByRole('button', { name: '生产日期' }).tap()
  const day = page.getByRole('dialog', { name: '生产日期' })
  await expect(day.getByText(`${today().slice(0, 4)}年`)).toBeVisible()
  await day.getByRole('button', { name: '确定' }).tap()
  await batch.getByRole('button', { name: '确定' }).last().tap()
  await expect(top(page).getByText(`生产日期：${today()}`)).toBeVisible()
  await button(page, '设置批次').tap()
  await batch.getByPlaceholder('请输入批次编号').fill('早市-07')
  await batch.getByRole('button', { name: '确定' }).tap()
  await expect(top(page).getByText('早市-07')).toBeVisible()
  await button(page, '设置批次').tap()
  await expect(batch.getByPlaceholder('请输入批次编号')).toHaveValue('早市-07')
  await batch.getByRole('button', { name: '确定' }).tap()
  await expect(top(page).getByText('早市-07')).toBeVisible()
})

test('the default warehouse doesn’t replace one that the user is typing', async ({ page, demo }) => {
  const place = top(page).getByPlaceholder('请输入仓库名称')
  const answer = await holdAnswers(page, '/warehouse/index')
  await demo.open('pages/stock/stock-putin/putin-add/index')
  await place.pressSequentially('冷')
  answer()
  await page.getByRole('listitem').getByText('冷链仓').tap()
  await expect(place).toHaveValue('冷链仓')
})

test('goods are offered with the stock of the default warehouse, however quickly the user asks for them', async ({ page, demo }) => {
  const { title, stock } = boxed(demo)
  const answer = await holdAnswers(page, '/warehouse/index')
  await demo.open('pages/stock/stock-replenish/replenish-add/index')
  await button(page, '手动添加商品').tap()
  await expect(page.getByRole('status')).toHaveText('加载中...')
  answer()
  await top(page)
    .getByPlaceholder(/搜索商品/)
    .fill(title)
  await expect(row(page, title).first()).toContainText(`库存: ${stock()}`)
})

test('the only warehouse of a user is filled in, even while they type in another field', async ({ page, demo }) => {
  const { name, warehouse_id } = demo.shop.warehouses[1]
  const storeman = demo.shop.staff.find((row) => row.username === 'store')!
  storeman.scopes = { ...DEFAULT_SCOPES, warehouse_status: 0, warehouse_ids: [warehouse_id] }
  const answer = await holdAnswers(page, '/warehouse/index')
  await demo.open('pages/stock/stock-putin/putin-add/index', 'store')
  await top(page).getByPlaceholder(/备注/).fill('晚到')
  answer()
  await expect(top(page).getByPlaceholder('请输入仓库名称')).toHaveValue(name)
})

test('an unfinished stock-out document stays in the drafts until it is saved', async ({ page, demo }) => {
  const { title } = boxed(demo)
  await demo.open('pages/stock/stock-putout/putout-add/index')
  await expect(top(page).getByPlaceholder('请输入仓库名称')).toHaveValue('主仓库')
  await button(page, '清除').tap()
  await button(page, '手动添加商品').tap()
  await expect(toastOf(page)).toHaveText('请选择仓库')
  await top(page).getByPlaceholder('请输入仓库名称').fill('主')
  await page.getByRole('listitem').getByText('主仓库').tap()
  await pick(page, title, 2)
  await button(page, '返回').tap()
  await button(page, '保存到草稿箱').tap()
  await expect(top(page).getByText('工作台')).toBeVisible()

  await demo.open('pages/stock/drafts/out-stock-draft/index')
  await button(page, '出库').tap()
  await expect(top(page).getByText('x2')).toBeVisible()
  await button(page, '返回').tap()
  await button(page, '出库').tap()
  await choose(page, '出库类型', '其他出库')
  await button(page, '保存').tap()
  await expect(top(page).getByText('出库列表')).toBeVisible()
  await page.goBack()
  await expect(top(page).getByText('暂无草稿～')).toBeVisible()
})

test('a cancelled document can be deleted by swiping, and vouchers show who added them', async ({ page, demo }) => {
  const { shop, world } = demo
  const doc = shop.stockDocs.toSorted(byDate).findLast((row) => row.way === 'in' && row.status === 0)!
  for (let at = 1; at <= 12; at++)
    attachVoucher({ world, shop, staff: shop.staff[1], now: '2026-12-30 10:00:00' }, { kind: 'in', id: doc.stock_id }, `第${at}张`, [])
  await demo.open(PUTIN)
  await top(page).getByText(doc.stock_sn).tap()
  await top(page).getByRole('button', { name: '凭证' }).tap()
  await expect(top(page).getByText('第1张')).toBeVisible()
  await expect(top(page).getByText(shop.staff[1].true_name)).toHaveCount(12)
  await page.goBack()
  await button(page, '取消').tap()
  await expect(page.getByRole('alertdialog').getByRole('button')).toHaveText(['返回', '确定'])
  await agree(page)
  await expect(top(page).getByText('已取消')).toBeVisible()
  await page.goBack()
  const found = top(page).locator('article').filter({ hasText: doc.stock_sn })
  await swipe(page, found)
  await button(page, '删除').tap()
  await agree(page)
  await expect(found).toHaveCount(0)
  expect(shop.stockDocs).not.toContain(doc)
})

import type { Page } from '@playwright/test'
import { audit } from '../demo/audit'
import { stockAt } from '../demo/ledger/stock'
import { agree, button, expect, test, toastOf, top, type Demo } from './fixture'

const PUTIN = 'pages/stock/stock-putin/putin-index/index'

/** The row of a goods in a picker or an editor. */
const row = (page: Page, title: string) => top(page).locator('article').filter({ hasText: title })
const choose = async (page: Page, label: string, option: string) => {
  await top(page).getByRole('button', { name: label }).tap()
  await page.getByRole('button', { name: option, exact: true }).last().tap()
}

/** Goods that come in boxes, and what the main warehouse has of them. */
function boxed({ shop }: Demo, at = 0) {
  const [{ warehouse_id }] = shop.warehouses
  const held = (item_sku_id: number) => Number(stockAt(shop, { warehouse_id, item_sku_id })?.stock ?? 0)
  const goods = shop.goods.filter((row) => row.unit_type === 1 && row.sku.length === 1 && row.status === 1 && held(row.sku[0].item_sku_id) > 100)[at]
  return { goods, title: goods.title, size: Number(goods.assist1_bsoperation), stock: () => held(goods.sku[0].item_sku_id) }
}

test('a delivery is entered in boxes, survives a killed app, and stands in stock once it is reviewed', async ({ page, demo }) => {
  const { title, size, goods, stock } = boxed(demo)
  const before = stock()
  await demo.open(PUTIN)
  await button(page, '新增入库单').tap()
  await button(page, '手动添加商品').tap()
  await top(page).getByPlaceholder(/搜索商品/).fill(title)
  const found = row(page, title).first()
  await found.getByRole('button', { name: goods.unit_name, exact: true }).tap()
  await page.getByText(`(${size}${goods.unit_name})`).last().tap()
  await found.getByRole('button', { name: '增加' }).tap()
  await found.getByRole('button', { name: '增加' }).tap()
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

import type { Page } from '@playwright/test'
import { button, expect, test, toastOf, top } from './fixture'

const tick = async (page: Page, ...rows: number[]) => {
  for (const row of rows) await top(page).getByRole('checkbox', { name: '选择' }).nth(row).tap()
}
const confirm = (page: Page) => top(page).getByRole('button', { name: '确定', exact: true }).tap()

test('a batch change sets category and supplier of the ticked goods only', async ({ demo, page }) => {
  const { goods, categories, suppliers } = demo.shop
  const [first, second, third] = goods
  const before = structuredClone(second)
  await demo.open('pages/goods/goods/index')

  await test.step('a category of any level', async () => {
    await button(page, '批量操作').tap()
    await button(page, '分类').tap()
    await expect(toastOf(page)).toContainText('请选择商品')
    await tick(page, 0, 2)
    await button(page, '分类').tap()
    await confirm(page)
    await expect(toastOf(page)).toHaveText('请选择商品分类')
    await top(page).getByRole('button', { name: '请选择商品分类' }).tap()
    await button(page, '酒水饮料').tap()
    await confirm(page)
    await confirm(page)
    await expect(toastOf(page)).toHaveText('设置成功')
    const drinks = categories.find((row) => row.name === '酒水饮料')!.category_id
    expect([first, second, third].map((row) => row.category_id)).toEqual([drinks, before.category_id, drinks])
    await expect(button(page, '批量操作')).toBeVisible()
  })

  await test.step('goods that a supplier ships are always split by supplier', async () => {
    await button(page, '批量操作').tap()
    await tick(page, 0, 2)
    await button(page, '更多').tap()
    await button(page, '拆单标记').tap()
    await top(page).getByRole('radio', { name: '供应商直供' }).tap()
    await top(page).getByRole('button', { name: '请选择供应商' }).tap()
    const shipping = suppliers.filter((row) => row.joint_status === 1)
    await expect(top(page).locator('main button')).toHaveText(shipping.map((row) => row.supplier_name))
    await button(page, shipping[0].supplier_name).tap()
    await confirm(page)
    await confirm(page)
    await expect
      .poll(() => third)
      .toMatchObject({ supply_type: 2, split_type: 2, split_value: shipping[0].supplier_id, split_value_name: shipping[0].supplier_name })
  })
  expect(second).toEqual(before)
})

test('a batch change replaces the labels of goods, but adds to their suppliers', async ({ demo, page }) => {
  const {
    goods: [first],
    suppliers,
    labels,
  } = demo.shop
  await demo.open('pages/goods/goods/index')
  await button(page, '批量操作').tap()
  await tick(page, 0)
  await button(page, '更多').tap()
  await button(page, '标签').tap()
  await top(page).getByRole('button', { name: '商品标签 选择' }).tap()
  await top(page).getByRole('checkbox', { name: labels[1].name }).tap()
  await confirm(page)
  await confirm(page)
  await expect.poll(() => first.item_label).toEqual([labels[1].item_label_id])

  const linked = first.supplier_list.length
  const other = suppliers.find((row) => !first.supplier_list.some(({ supplier_id }) => supplier_id === row.supplier_id))!
  await button(page, '批量操作').tap()
  await tick(page, 0)
  await button(page, '更多').tap()
  await button(page, '关联供应商').tap()
  await expect(top(page).getByText('温馨提示')).toBeVisible()
  await confirm(page)
  await expect(toastOf(page)).toHaveText('请选择供应商！')
  await top(page).getByText(other.supplier_name).tap()
  await confirm(page)
  await expect(button(page, '批量操作')).toBeVisible()
  expect(first.supplier_list).toHaveLength(linked + 1)
  expect(first.supplier_list.at(-1)).toMatchObject({ supplier_id: other.supplier_id, is_default: 0 })
  await button(page, '批量操作').tap()
  await expect(top(page).getByText('已选0')).toBeVisible()
})

test('goods under review can be rejected without a reason, and several can be approved at once', async ({ demo, page }) => {
  const waiting = demo.shop.goods.filter((row) => row.check_status === -1)
  await demo.open('pages/goods/goods-check/index')
  const rows = top(page).locator('article')
  await expect(rows).toHaveCount(waiting.length)
  await rows.first().getByRole('button', { name: '拒绝' }).tap()
  await top(page).getByPlaceholder('请输入拒绝原因').fill('缺少检验报告')
  await button(page, '确认').tap()
  await expect(rows.first().getByRole('button', { name: '审核' })).toHaveCount(0)
  expect(waiting[0]).toMatchObject({ check_status: 2, refuse_reason: '缺少检验报告' })
  await rows.nth(1).getByRole('button', { name: '拒绝' }).tap()
  await button(page, '确认').tap()
  await expect(rows.nth(1).getByRole('button', { name: '审核' })).toHaveCount(0)
  expect(waiting[1]).toMatchObject({ check_status: 2, refuse_reason: '' })

  await button(page, '批量操作').tap()
  await tick(page, 0, 1)
  await button(page, '审核').tap()
  await expect(page.getByText('选中2条')).toBeVisible()
  await button(page, '确认').tap()
  await expect(rows).toHaveCount(waiting.length - 2)
  expect(waiting.map((row) => row.check_status)).toEqual([1, 1, ...waiting.slice(2).map(() => -1)])
})

import type { Page } from '@playwright/test'
import { quantity } from '@/common/money'
import type { Demo } from './fixture'
import { agree, button, expect, test, toastOf, top } from './fixture'

/** Opens the newest requisition that waits for its review. */
async function openWaiting(demo: Demo, type: 1 | 2) {
  const record = demo.shop.retailRequisitions.findLast((row) => row.status === 1 && row.type === type)!
  await demo.open(`pages/shop/requisition/detail/index?id=${record.retail_requisition_id}`)
  return record
}
const pick = async (page: Page, field: string, name: string) => {
  await top(page).getByRole('button', { name: field }).tap()
  await top(page).getByText(name, { exact: true }).first().tap()
}

for (const type of [1, 2] as const) {
  test(`a store's ${type === 1 ? 'request' : 'return'} can be reduced, and becomes a transfer in the right direction`, async ({
    page,
    demo,
  }) => {
    const record = await openWaiting(demo, type)
    const lines = record.lines.length
    const own = demo.shop.retailStores.find((row) => row.retail_store_id === record.retail_store_id)!.warehouse_id
    const central = demo.shop.warehouses.find((row) => row.name === '城东前置仓')!.warehouse_id

    await top(page).getByRole('button', { name: '修改' }).first().tap()
    await top(page).getByRole('button', { name: '删除' }).first().tap()
    await agree(page)
    await button(page, '保存修改').tap()
    await expect(top(page).getByText(`共 ${lines - 1} 种商品`)).toBeVisible()

    const approve = button(page, '审核并生成调拨单')
    await approve.tap()
    record.lines[0].entered!.total = quantity(7.5)
    await pick(page, '经办人', demo.shop.staff[1].true_name)
    await button(page, '确定').tap()
    await expect(toastOf(page)).toHaveText('单据刚被修改，请核对后再操作')
    await expect(top(page).getByText('7.5').first()).toBeVisible()
    await approve.tap()
    await button(page, '确定').tap()
    await expect(toastOf(page)).toContainText('请选择')
    await pick(page, type === 1 ? '调出仓库' : '调入仓库', '城东前置仓')
    await pick(page, '经办人', demo.shop.staff[1].true_name)
    await button(page, '确定').tap()
    await expect(top(page).getByText('已通过')).toBeVisible()

    const made = demo.shop.transfers.at(-1)!
    expect([made.out_warehouse_id, made.in_warehouse_id]).toEqual(type === 1 ? [central, own] : [own, central])
    expect([made.status, made.lines.length, made.buyer_id]).toEqual([1, lines - 1, demo.shop.staff[1].manage_id])
    await expect(button(page, '拒绝')).toHaveCount(0)
  })
}

test('a refused requisition keeps the reason in its log', async ({ page, demo }) => {
  const record = await openWaiting(demo, 1)
  await button(page, '拒绝').tap()
  await top(page).getByPlaceholder('请输入拒绝原因').fill('总仓缺货')
  await button(page, '确定').tap()
  await expect(top(page).getByText('已拒绝')).toBeVisible()
  await top(page).getByText('操作日志').tap()
  await expect(top(page).getByText(/拒绝：总仓缺货/)).toBeVisible()
  expect(record.status).toBe(3)
})

// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { money, quantity, toNumber } from '@/common/money'
import { questions } from '@/kit/dialog'
import { PAGE, usePage, type Page } from '@/kit/pages'
import type { Arrival, ArrivingLine } from './purchase.api'
import { usePutIn, type PutInQuery } from './usePutIn'

const line = (purchase_item_id: number, item_title: string) =>
  ({
    purchase_item_id,
    item_title,
    type_unit: 1,
    unit_name: '袋',
    total: quantity(10),
    unit_total: quantity(10),
    ruku_total: quantity(0),
    wait_total: quantity(10),
    price: money(3),
    total_fee: money(30),
  }) as ArrivingLine

/** The purchase on the server. */
let stored: { purchase: object; purchase_item: ArrivingLine[]; stock_info: Partial<Arrival>[] }

/** Changes the purchase on the server as if `count` of a line had come in. */
function bring(purchase_item_id: number, count: number): void {
  const change = (row: ArrivingLine) => ({ ...row, ruku_total: quantity(count), wait_total: quantity(10 - count) })
  stored.purchase_item = stored.purchase_item.map((row) => (row.purchase_item_id === purchase_item_id ? change(row) : row))
  stored.stock_info.push({})
}

beforeEach(() => {
  setActivePinia(createPinia())
  sessionStorage.clear()
  for (const question of questions.value) question.answer()
  stored = {
    purchase: { status: 2, warehouse_id: 1, warehouse_name: '总仓' },
    purchase_item: [line(1, '大白菜'), line(2, '上海青')],
    stock_info: [],
  }
  vi.stubGlobal('fetch', async () => Response.json({ code: 0, msg: '', data: stored }))
})

async function open(query: Partial<PutInQuery> = {}) {
  const hooks = { show: [], hide: [], unload: [] }
  const page = { key: 1, query, hooks, guards: [], refreshers: [], listeners: new Map() } as unknown as Page
  let work!: ReturnType<typeof usePutIn>
  createApp({ setup: () => ((work = usePutIn(usePage<'pages/stock/procurement-list/procurement-detail/putin'>())), () => null) })
    .provide(PAGE, page)
    .mount(document.createElement('div'))
  await vi.waitFor(() => expect(work.moving.state).toBe('ready'))
  const refresh = () => Promise.all(page.refreshers.map(({ refresh }) => refresh()))
  return { ...work, query, refresh }
}

test.each(['', ', also after a restart'])(
  'goods that a colleague has begun to put in are no longer proposed, and the user is told%s',
  async (restart) => {
    let { moving, feeOf } = await open()
    expect(moving.lines.map((row) => toNumber(row.now))).toEqual([10, 10])
    bring(1, 4)
    if (restart) ({ moving, feeOf } = await open())
    else await moving.reload()
    expect(moving.lines.map((row) => [row.now, feeOf(row)].map(toNumber))).toEqual([
      [0, 0],
      [10, 30],
    ])
    expect(questions.value.map(({ message }) => message)).toEqual(['他人刚入库：大白菜 4袋，请核对后再入库'])
  },
)

test.each([
  ['have arrived', 1, 1],
  ['have not', 0, 0],
])('after a restart the page finds out whether goods from an unanswered request %s', async (_, came, shown) => {
  if (came) bring(1, 4)
  const { tab, query, moving } = await open({ sent: 0 })
  expect([tab.value, query.sent, questions.value.length]).toEqual([shown, undefined, 0])
  expect(toNumber(moving.lines[0].now)).toBe(came ? 6 : 10)
})

test('additional costs are added to the subtotals and prices of the lines', async () => {
  const { moving, feeOf, priceOf, setSubtotal } = await open()
  setSubtotal(moving.lines[0], money(60))
  moving.setMore([{ allocation_type: 1, allocation_fee: '9', settlement_type: 1, remark: '' }])
  expect(moving.lines.map((row) => [feeOf(row), priceOf(row)].map(toNumber))).toEqual([
    [66, 6.6],
    [33, 3.3],
  ])
})

test("goods go to the purchase's current warehouse, unless the user has chosen another one", async () => {
  const { moving, refresh } = await open()
  stored.purchase = { ...stored.purchase, warehouse_id: 2, warehouse_name: '东仓' }
  await refresh()
  await vi.waitFor(() => expect(moving.warehouse).toMatchObject({ warehouse_id: 2, name: '东仓' }))
  expect(questions.value.map(({ message }) => message)).toEqual(['采购单已修改：入库仓库 东仓，请核对后再入库'])
  await moving.show({ warehouse_id: 3, name: '西仓' })
  stored.purchase = { ...stored.purchase, warehouse_id: 1 }
  await refresh()
  expect(moving.warehouse.warehouse_id).toBe(3)
})

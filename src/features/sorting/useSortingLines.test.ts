// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { quantity } from '@/common/money'
import { PAGE, type Page } from '@/kit/pages'
import { useSortingLines, type SortingLines } from './useSortingLines'
import type { SortingLine } from './sorting'

const line = (order_item_id: number, more = {}) =>
  ({ order_item_id, type_unit: 1, unit_name: '斤', unit_total: quantity(10), sort_total: quantity(10), is_sort: 0, ...more }) as SortingLine

/** The lines on the server. `answered` runs after the server has read them, while its reply is still in flight. */
let stored: SortingLine[]
let answered = () => {}

beforeEach(() => {
  setActivePinia(createPinia())
  stored = Array.from({ length: 25 }, (_, index) => line(index + 1))
  answered = () => {}
  vi.stubGlobal('fetch', async (address: string) => {
    const { page, limit, is_sort } = Object.fromEntries(new URL(address, location.href).searchParams)
    const found = stored.filter((row) => !Number(is_sort) || (row.is_sort === 1) === (is_sort === '1'))
    const start = (Number(page) - 1) * Number(limit)
    const text = JSON.stringify({ code: 0, msg: '', data: { list: found.slice(start, start + Number(limit)), count: found.length } })
    answered()
    return new Response(text)
  })
})

/** Opens a page with all lines, or with `is_sort` -1 only those that aren't sorted yet. */
async function open(is_sort = 0) {
  const page = { query: {}, hooks: { show: [], unload: [] }, refreshers: [] } as unknown as Page
  let lines!: SortingLines
  createApp({ setup: () => ((lines = useSortingLines({ is_sort })), () => null) })
    .provide(PAGE, page)
    .mount(document.createElement('div'))
  await vi.waitFor(() => expect(lines.list.state).toBe('more'))
  return lines
}

test("a stale reply doesn't undo a line that was sorted meanwhile", async () => {
  const lines = await open()
  answered = () => lines.markSorted(lines.find(2)!, quantity(9), quantity(9))
  await lines.list.refresh()
  expect(lines.find(2)).toMatchObject({ is_sort: 1, unit_total: 9 })
  answered = () => {}
  await lines.list.refresh()
  expect(lines.find(2)).toMatchObject({ is_sort: 0 })
})

test('the next page skips no lines after lines have left the list, even if the phone doesn’t know yet that they are sorted', async () => {
  const lines = await open(-1)
  for (const id of [1, 2]) Object.assign(stored[id - 1], { is_sort: 1 })
  await lines.list.more()
  expect(lines.list.rows.map((row) => row.order_item_id)).toEqual(Array.from({ length: 20 }, (_, index) => index + 3))
})

test('a request without a reply counts as arrived once the server has its quantity', async () => {
  const lines = await open()
  Object.assign(stored[4], { is_sort: 1, unit_total: quantity(9.5) })
  expect(await lines.hasArrived(5, quantity(9.5))()).toBe(true)
  expect(await lines.hasArrived(5, quantity(10))()).toBe(false)
  expect(await lines.hasArrived(6, quantity(9.5))()).toBe(false)
})

test('adding to a line that a colleague has sorted is refused once, and shows their quantity', async () => {
  const lines = await open()
  await lines.checkSorted(lines.find(3)!)
  Object.assign(stored[2], { is_sort: 1, unit_total: quantity(8), sorter_name: '小王' })
  await expect(lines.checkSorted(lines.find(3)!)).rejects.toThrow('该商品已由小王分拣8斤，请核对后再分拣')
  expect(lines.find(3)).toMatchObject({ is_sort: 1, unit_total: 8 })
  await lines.checkSorted(lines.find(3)!)
})

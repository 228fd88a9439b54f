// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, nextTick, reactive, ref, shallowRef } from 'vue'
import { quantity } from '@/common/money'
import { questions } from '@/kit/dialog'
import { PAGE, type Page } from '@/kit/pages'
import type { SortingLines } from './useSortingLines'
import type { SortingLine } from './sorting'
import { useSortingStore } from './sorting.store'
import { useActiveLine } from './useActiveLine'

const line = (order_item_id: number, is_sort = 0) => ({ order_item_id, item_sku_id: 9, unit_name: '斤', is_sort }) as SortingLine

beforeEach(() => setActivePinia(createPinia()))

/** Opens a page with these lines. `more` are on the server, but not loaded yet. */
async function open(rows: SortingLine[], more: SortingLine[] = []) {
  const list = reactive({
    rows,
    state: more.length ? 'more' : 'end',
    query: { item_sku_id: 9 },
    more: vi.fn(async () => void Object.assign(list, { rows: [...list.rows, ...more], state: 'end' })),
  })
  const lines = { list, find: (id?: number) => list.rows.find((row) => row.order_item_id === id) } as unknown as SortingLines
  const view = { reveal: vi.fn() }
  const busy = ref(false)
  const app = createApp({}).provide(PAGE, { hooks: {}, guards: [] } as unknown as Page)
  const activeLine = app.runWithContext(() => useActiveLine(lines, shallowRef(view), busy))
  list.rows = [...rows]
  await vi.waitFor(() => expect(activeLine.active.value).toBeDefined())
  return { activeLine, list, view, busy }
}

test("after a line is sorted the next unsorted one becomes active, even if it isn't loaded yet", async () => {
  const { activeLine, list, view } = await open([line(1, 1), line(2), line(3, 1)], [line(4)])
  expect(activeLine.active.value).toBe(2)
  const activateNext = activeLine.prepareNext(list.rows[1])
  list.rows[1].is_sort = 1
  activateNext()
  await vi.waitFor(() => expect(activeLine.active.value).toBe(4))
  expect(view.reveal).toHaveBeenLastCalledWith(expect.objectContaining({ order_item_id: 4 }))
})

test('after a restart a line with added weighings is active again, and leaving it needs confirmation', async () => {
  const sorting = useSortingStore()
  sorting.added = { order_item_id: 3, item_sku_id: 9, weighings: [quantity(5)] }
  const { activeLine, list } = await open([line(1), line(2)], [line(3)])
  expect(activeLine.active.value).toBe(3)
  for (const isAgreed of [false, true]) {
    const switching = activeLine.switchTo(list.rows[0])
    await nextTick()
    questions.value[0].answer(isAgreed)
    expect([await switching, activeLine.active.value]).toEqual([isAgreed, isAgreed ? 1 : 3])
  }
  expect(sorting.added).toBeUndefined()
})

test('a line that is tapped while another one is being saved becomes active after that', async () => {
  const { activeLine, list, busy } = await open([line(1), line(2), line(3)])
  const activateNext = activeLine.prepareNext(list.rows[0])
  busy.value = true
  await activeLine.switchTo(list.rows[2])
  expect(activeLine.active.value).toBe(1)
  activateNext()
  expect(activeLine.active.value).toBe(3)
})

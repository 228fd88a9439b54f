import { expect, test } from 'vitest'
import { createApp, effectScope, reactive } from 'vue'
import type { Endpoint } from '@/kit/request'
import { jointKey, usePagedList } from './pagedList'

interface Row {
  id?: number | null
  name: string
  price_id?: number
}

/** An endpoint that returns these rows page by page. */
const listOf = (rows: Row[]) =>
  (async ({ page, limit }: { page: number; limit: number }) => ({
    code: 0,
    msg: '',
    data: { list: rows.slice((page - 1) * limit, page * limit).map((row) => ({ ...row })), count: rows.length },
  })) as unknown as Endpoint<{}, { list: Row[]; count: number }>

test.each([
  ['are told apart', (id: number) => ({ id, name: `${id}` })],
  ["lack what they're told apart by", (id: number) => ({ name: `${id}` })],
  ['have nothing there', (id: number) => ({ id: null, name: `${id}` })],
])('a paged list shows all rows, with or without a key: rows that %s', async (_, rowOf) => {
  const stored = Array.from({ length: 25 }, (_, id) => rowOf(id))
  const list = createApp({}).runWithContext(() => effectScope().run(() => usePagedList(listOf(stored), { key: 'id', lazy: true })))!
  await list.reload()
  await list.more()
  await list.more()
  await list.refresh()
  expect(list.rows.map((row) => row.name)).toEqual(stored.map((row) => row.name))
  expect((await list.latest(list.rows[7])).name).toBe('7')
})

test('a refreshed row keeps what the app has added to it, and loses what the server no longer sends', async () => {
  const stored: Row[] = [{ id: 1, name: '大米', price_id: 7 }]
  const list = createApp({}).runWithContext(() => effectScope().run(() => usePagedList(listOf(stored), { key: 'id', lazy: true })))!
  await list.reload()
  Object.assign(list.rows[0], { copies: 3 })
  delete stored[0].price_id
  await list.refresh()
  expect(list.rows).toEqual([{ id: 1, name: '大米', copies: 3 }])
})

test('a stale refresh doesn’t request all the rows that a new filter has hidden', async () => {
  const replies: ((count: number) => void)[] = []
  const endpoint = (({ limit }: { limit: number }) =>
    new Promise((resolve) =>
      replies.push((count) => resolve({ code: 0, msg: '', data: { list: Array(Math.min(limit, count)).fill({}), count } })),
    )) as unknown as Endpoint<{ name: string }, { list: Row[]; count: number }>
  const query = reactive({ name: '' })
  const list = createApp({}).runWithContext(() => effectScope().run(() => usePagedList(endpoint, { query, key: 'id', lazy: true })))!
  const opened = list.reload()
  replies[0](5000)
  await opened
  void list.refresh()
  query.name = '粮油'
  const filtered = list.reload()
  replies[2](1)
  await filtered
  replies[1](5000)
  await new Promise((done) => setTimeout(done))
  expect(replies).toHaveLength(3)
})

test('a key of several fields exists only if none of them is missing', () => {
  expect([jointKey(1, ''), jointKey(1, undefined), jointKey(null, 2)]).toEqual(['1/', undefined, undefined])
})

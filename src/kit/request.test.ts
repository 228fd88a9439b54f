import { beforeEach, expect, test, vi } from 'vitest'
import { encodeQuery, fillDefaults, get, markAndSend, post, readByPost, replyHooks, type RequestOptions } from './request'
import { storage } from './storage'
import { notice } from './toast'

const read = get('/order/index')<{ page?: number }, string>()
const price = readByPost('/order/price')<{ goods: string }, string>()
const write = post('/order/save')<{ id: number }, string>()

/** Requests under way, in the order in which they were sent. */
let sent: { url: string; answer: (reply: unknown) => void; fail: (error: Error) => void }[]
const ok = { code: 0, msg: '', data: 'done' }

beforeEach(() => {
  sent = []
  vi.stubGlobal('navigator', { onLine: true })
  notice.text = ''
  storage.set('token', 'mine')
  replyHooks.signedOut = vi.fn()
  replyHooks.shortStock = vi.fn(() => true)
  vi.stubGlobal(
    'fetch',
    (url: string) => new Promise((resolve, fail) => sent.push({ url, fail, answer: (reply) => resolve(Response.json(reply)) })),
  )
})

test('equal reads in flight share one reply, but not with reads sent before a write', async () => {
  const first = [
    read({ page: 1 }),
    read({ page: 1 }),
    read({ page: 2 }),
    price({ goods: '1' }),
    price({ goods: '1' }),
    price({ goods: '2' }),
  ]
  expect(sent).toHaveLength(4)
  const saving = write({ id: 1 })
  sent[4].answer(ok)
  await saving
  void read({ page: 1 })
  expect(sent).toHaveLength(6)
  sent.forEach(({ answer }) => answer(ok))
  expect((await Promise.all(first)).map(({ data }) => data)).toEqual(first.map(() => 'done'))
})

test('a write is refused only while an equal one is under way', async () => {
  const saving = [write({ id: 1 }), write({ id: 2 })]
  await expect(write({ id: 1 })).rejects.toMatchObject({ kind: 'repeated' })
  expect(notice.text).toBe('')
  sent.forEach(({ answer }) => answer(ok))
  await Promise.all(saving)
  void write({ id: 1 })
  expect(sent).toHaveLength(3)
})

test("a late reply to an old session shows no message and doesn't sign out the new session", async () => {
  const late = read()
  storage.set('token', 'next')
  sent[0].answer({ code: 1001, msg: '登录已失效' })
  await expect(late).rejects.toMatchObject({ kind: 'outdated' })
  expect(notice.text).toBe('')
  expect(replyHooks.signedOut).not.toHaveBeenCalled()
})

const short = [{ item_title: '大米', item_sku: '25kg', item_sku_sn: '1', error_msg: '库存不足' }]

test.each<[what: string, reply: unknown, options: RequestOptions, told: string, hook?: keyof typeof replyHooks]>([
  ['a refusal', { code: 500, msg: '没有权限' }, {}, '没有权限'],
  ['a refusal that its caller shows', { code: 500, msg: '没有权限' }, { hideMsg: true }, ''],
  ['an ended session', { code: 1001, msg: '登录已失效' }, { hideMsg: true }, '', 'signedOut'],
  ['short stock', { code: 500, msg: short }, {}, '', 'shortStock'],
  ['short stock that its caller shows', { code: 500, msg: short }, { hideMsg: true }, ''],
  ['a list without reasons', { code: 500, msg: [{ item_title: '大米' }] }, {}, '发生未知错误'],
  ['no answer in time', new DOMException('', 'TimeoutError'), {}, '网络连接超时,请稍后再试'],
  ['no answer in time in Safari', new DOMException('', 'AbortError'), {}, '网络连接超时,请稍后再试'],
])('the message for a failed request: %s', async (_, reply, options, told, hook) => {
  const asking = read({}, options)
  if (reply instanceof Error) sent[0].fail(reply)
  else sent[0].answer(reply)
  await expect(asking).rejects.toThrow()
  expect(notice.text).toBe(told)
  for (const name of ['signedOut', 'shortStock'] as const) expect(replyHooks[name]).toHaveBeenCalledTimes(name === hook ? 1 : 0)
})

test.each<[before: boolean, after: boolean, kind: string, mayHaveArrived: boolean, error?: Error]>([
  [false, false, 'offline', false],
  // The request may have been sent before the connection was lost, or after it came back.
  [true, false, 'network', true],
  [false, true, 'network', true],
  // A timeout means that the request was sent: without any network it would have failed at once.
  [false, false, 'timeout', true, new DOMException('', 'TimeoutError')],
])(
  'a write that fails, online %s before and %s after: %s',
  async (before, after, kind, mayHaveArrived, error = new TypeError('Failed to fetch')) => {
    const look = (replyHooks.writeUnanswered = vi.fn(async () => {}))
    const copy = { isSent: false }
    Object.assign(navigator, { onLine: before })
    const saving = markAndSend(
      copy,
      () => {},
      () => write({ id: 3 }),
    )
    expect(copy.isSent).toBe(true)
    Object.assign(navigator, { onLine: after })
    sent[0].fail(error)
    await expect(saving).rejects.toMatchObject({ kind })
    expect([copy.isSent, look.mock.calls.length]).toEqual([mayHaveArrived, mayHaveArrived ? 1 : 0])
  },
)

test('a query carries lists as JSON and leaves out what is missing', () => {
  expect(decodeURIComponent(encodeQuery({ ids: [1, 2], search: '', status: 0, start: undefined, end: null }))).toBe(
    '?ids=[1,2]&search=&status=0',
  )
  expect(encodeQuery({})).toBe('')
})

const tree: { name: string; children: object[] } = { name: '', children: [] }
tree.children = [tree]

test.each([
  ['a missing text', {}, { remark: '' }, { remark: '' }],
  ['nothing at all', null, { list: [{ name: '' }] }, { list: [] }],
  ['every row', [{ name: null }, { name: '甲' }], [{ name: '' }], [{ name: '' }, { name: '甲' }]],
  ['pictures in one text', { images: 'a.png,b.png' }, { images: [] }, { images: ['a.png', 'b.png'] }],
  ['an empty list in the place of a record', { info: [] }, { info: { name: '' } }, { info: { name: '' } }],
  ['a record that may be an empty list', { terms: { day: 1 } }, { terms: [] }, { terms: { day: 1 } }],
  ['a number as text', { status: '1' }, { status: -1 }, { status: 1 }],
  ['a text that is no number', { status: '无' }, { status: -1 }, { status: '无' }],
  ['0, which is there', { total: 0, sold: false }, { total: '', sold: true }, { total: 0, sold: false }],
  ['a tree', [{ children: [{ name: '叶' }] }], [tree], [{ name: '', children: [{ name: '叶', children: [] }] }]],
  ['what has no blank', { max_total: null }, {}, { max_total: null }],
])('a reply gets its missing fields and the right types: %s', (_, given, blank, expected) =>
  expect(fillDefaults(given, blank)).toEqual(expected),
)

test('callers that share a reply all get it with its missing fields filled in', async () => {
  const show = get('/order/show')<{}, { images: string[] }>({ images: [] })
  const shown = [show(), show()]
  sent[0].answer({ ...ok, data: { images: null } })
  expect((await Promise.all(shown)).map(({ data }) => data.images)).toEqual([[], []])
})

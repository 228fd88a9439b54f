import { config } from './config'
import { storage } from './storage'
import { toast } from './toast'

/** What the server answers to everything. Lists carry their total in `count` or inside `data`. */
export interface Reply<D = unknown> {
  code: number
  msg: string
  data: D
  count?: number
}

/** What every list that comes page by page takes. */
export interface Paging {
  page?: number
  limit?: number
}

/** What most of them give. */
export interface Rows<T> {
  list: T[]
  count: number
}

/** The server's reasons when goods are short: they come in the place of `msg`. */
export interface ShortStock {
  item_title: string
  item_sku: string
  item_sku_sn: string
  error_msg: string
}

export interface RequestOptions {
  /** The caller shows the failure itself. */
  hideMsg?: boolean
  /** What an equal question under way will be told is too old. */
  fresh?: boolean
  /** Told how much of an upload is on the server, from 0 to 1. */
  progress?: (share: number) => void
  /** Speaks for a session that has just ended; the request outlives the restart of the app. */
  token?: string
}

type Arguments<P> = {} extends P ? [params?: P, options?: RequestOptions] : [params: P, options?: RequestOptions]

export interface Endpoint<P, D, M = {}> {
  (...args: Arguments<P>): Promise<Reply<D> & M>
  method: 'GET' | 'POST'
  path: string
  /** Only for the type checker: what the demo supplier's routes are typed by. */
  readonly types?: { params: P; data: D; more: M }
}
export type DataOf<E> = E extends { types?: { data: infer D } } ? D : never

/** What stands for what a server leaves out of `T`: a list's one row stands for all. A tree's blank holds itself. */
export type Blank<T> = T extends symbol // money and quantities
  ? ''
  : T extends readonly (infer Row)[]
    ? [] | [Blank<Row>]
    : T extends object
      ? { [K in keyof T]?: Blank<T[K]> }
      : T

/** In place: nobody else has the reply yet. Fields without a blank stay as they are. */
export function whole(value: unknown, blank: unknown): unknown {
  const isEmpty = value === undefined || value === null || value === ''
  if (Array.isArray(blank)) {
    // Some records come as an empty list where they hold nothing.
    if (!isEmpty && typeof value === 'object' && !Array.isArray(value)) return value
    // One picture can come as its address alone, several as a text with commas.
    const rows = Array.isArray(value) ? value : isEmpty ? [] : String(value).split(',')
    return blank.length ? rows.map((row) => whole(row, blank[0])) : rows
  }
  if (typeof blank === 'object' && blank !== null) {
    const record = (isEmpty || Array.isArray(value) ? {} : value) as Record<string, unknown>
    for (const name in blank) record[name] = whole(record[name], blank[name as keyof typeof blank])
    return record
  }
  if (isEmpty) return blank
  return typeof blank === 'number' && Number.isFinite(Number(value)) ? Number(value) : value
}

/**
 * A request that brought nothing usable. The user has been told, unless `hideMsg` was asked for, so a page
 * catches it only to do something else: what nobody catches ends silently in the app's last handler.
 */
export class RequestFailure extends Error {
  constructor(
    /** `offline`: it never left the phone */
    readonly kind: 'refused' | 'offline' | 'network' | 'timeout' | 'repeated' | 'outdated',
    message: string,
    readonly reply?: Reply,
  ) {
    super(message)
  }
}

export const isRefused = (error: unknown): error is RequestFailure => error instanceof RequestFailure && error.kind === 'refused'

/** Sent, but without an answer: what it asked for may have been done. */
export const isUnanswered = (error: unknown) => error instanceof RequestFailure && (error.kind === 'network' || error.kind === 'timeout')

export const isOffline = (error: unknown) => error instanceof RequestFailure && error.kind === 'offline'

/** What a page opens with whether it comes or not: `await dataOr(suppliers({}, { hideMsg: true }), [])`. */
export const dataOr = <D>(request: Promise<Reply<D>>, without: NoInfer<D>): Promise<D> =>
  request.then(
    ({ data }) => data,
    () => without,
  )

/**
 * For a write that got no answer: `ship(form).catch(unlessDone(hasLeft, '发货成功'))` counts it as done when `isDone` finds
 * its result on the server. Whatever becomes of that question, the write stays without an answer.
 */
export const unlessDone =
  (isDone: () => Promise<boolean>, msg: string) =>
  async (error: unknown): Promise<Reply<null>> => {
    if (!(isUnanswered(error) && (await isDone().catch(() => false)))) throw error
    return { code: 0, msg, data: null }
  }

/**
 * Sends what nobody should send twice unawares. That it `isSent` is noted with `keep` before the phone can end the app, and stays
 * noted until a try has surely left nothing behind. One that never left the phone says nothing of an earlier one.
 */
export async function sendMarked<T>(copy: { isSent?: boolean }, keep: () => void, send: () => Promise<T>): Promise<T> {
  const wasSent = copy.isSent
  copy.isSent = true
  keep()
  try {
    return await send()
  } catch (error) {
    if (!(error instanceof RequestFailure) || isRefused(error) || isOffline(error)) {
      copy.isSent = wasSent && isOffline(error)
      keep()
    }
    throw error
  }
}

/** What the app does on replies that concern more than their caller. Set once at start-up. */
export const replyHooks = {
  signedOut: (_reason: string) => {},
  /** Answers whether something on screen shows the list. */
  shortStock: (_goods: ShortStock[]): boolean => false,
  /** A write got no answer: ends when the page on show has asked the server again. */
  inDoubt: async (): Promise<void> => {},
}

const TIMEOUT = 30_000
/** And a second more for every 50 kB: a video takes its time. */
const UPLOAD_TIMEOUT = 20_000

/**
 * Answers stay out of the browser's cache: the phone may get lost. A server elsewhere sees to that itself, as older iPhones would
 * want it to allow more headers.
 */
const cache = config.baseUrl.startsWith('/') ? 'no-store' : 'default'

/** Equal questions under way share one reply, but never across a write, after which the older reply is stale. */
const reads = new Map<string, Promise<Reply>>()
// What was asked before the network went may never be answered.
globalThis.addEventListener?.('online', () => reads.clear())
const writes = new Set<string>()
/** When the last change was sent, by the clock of events. */
export let lastSent = 0

function reader(method: 'GET' | 'POST', path: string) {
  return <P = {}, D = unknown, M = {}>(blank?: Blank<D>): Endpoint<P, D, M> => {
    const call = (params: P | undefined, options: RequestOptions = {}) => {
      const [url, body] = method === 'GET' ? [path + encodeQuery(params ?? {})] : [path, JSON.stringify(params ?? {})]
      const key = `${url}&${body}&${options.hideMsg ?? false}`
      let reply = options.fresh ? undefined : reads.get(key)
      if (!reply) {
        reply = send(method, url, body, options, blank).finally(() => {
          if (reads.get(key) === reply) reads.delete(key)
        })
        reads.set(key, reply)
      }
      return reply
    }
    return Object.assign(call as unknown as Endpoint<P, D, M>, { method, path })
  }
}

/**
 * `get('/warehouse/index')<Query, Warehouse[]>()` declares an endpoint that is read with a query. What servers may leave out
 * and the app reckons with gets its blank there: `…([{ address: '' }])`.
 */
export const get = (path: string) => reader('GET', path)

/** The same for a question that is too long for an address: it travels as a JSON body, but changes nothing. */
export const ask = (path: string) => reader('POST', path)

/**
 * An endpoint that changes something. It takes a JSON body; an equal one under way is a double tap and is refused.
 * A third type tells what the reply carries beside its `data`. Without an answer it fails once the page on show has
 * asked the server again, so that nobody taps a second time for what was done.
 */
export function post(path: string) {
  return <P = {}, D = unknown, M = {}>(blank?: Blank<D>): Endpoint<P, D, M> => {
    const call = async (params?: P, options: RequestOptions = {}) => {
      const body = JSON.stringify(params ?? {})
      const key = `${path}&${body}`
      if (writes.has(key)) throw new RequestFailure('repeated', '请勿重复提交')
      writes.add(key)
      lastSent = performance.now()
      try {
        return (await send('POST', path, body, options, blank)) as Reply<D> & M
      } catch (error) {
        reads.clear()
        if (isUnanswered(error)) await replyHooks.inDoubt()
        throw error
      } finally {
        writes.delete(key)
        reads.clear()
      }
    }
    return Object.assign(call as unknown as Endpoint<P, D, M>, { method: 'POST' as const, path })
  }
}

/** Sends one file as the multipart field "file". */
export function upload<D>(path: string, file: Blob, name = 'file', options: RequestOptions = {}): Promise<Reply<D>> {
  return sendForm(path, { file: new File([file], name, { type: file.type }) }, options)
}

/** Sends a file together with other fields. */
export function sendForm<D>(path: string, fields: Record<string, File | string>, options: RequestOptions = {}): Promise<Reply<D>> {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  const size = Object.values(fields).reduce((bytes, value) => bytes + (value instanceof File ? value.size : 0), 0)
  return send('POST', path, form, options, undefined, UPLOAD_TIMEOUT + size / 50) as Promise<Reply<D>>
}

/** A list or a record travels as JSON text, anything else as it is; what is missing is left out. */
export function encodeQuery(params: object): string {
  const query = new URLSearchParams()
  for (const [key, value] of Object.entries(params)) {
    if (value === undefined || value === null) continue
    query.append(key, typeof value === 'object' ? JSON.stringify(value) : String(value))
  }
  const text = query.toString()
  return text && `?${text}`
}

async function send(
  method: string,
  url: string,
  body: BodyInit | undefined,
  options: RequestOptions,
  blank: unknown,
  timeout = TIMEOUT,
): Promise<Reply> {
  const token = options.token ?? storage.get('token')
  const headers: Record<string, string> = {}
  if (token) headers.Authorization = token
  if (typeof body === 'string') headers['Content-Type'] = 'application/json'

  // A server on this very phone answers all the same.
  const wasOffline = !navigator.onLine
  let reply: Reply
  try {
    const address = config.baseUrl + url
    const response = await (options.progress
      ? fetchWatched(address, { method, headers, body: body as FormData, timeout, progress: options.progress })
      : fetch(address, { method, headers, body, cache, signal: AbortSignal.timeout(timeout), keepalive: options.token !== undefined }))
    reply = await readReply(response)
  } catch (error) {
    if (token !== storage.get('token')) throw new RequestFailure('outdated', '')
    // Nothing else ends a request early; Safari calls it an abort.
    const timedOut = error instanceof DOMException
    const text = timedOut ? '网络连接超时,请稍后再试' : '网络连接失败，请检查网络后重试'
    if (!options.hideMsg) toast(text)
    throw new RequestFailure(timedOut ? 'timeout' : wasOffline && !navigator.onLine ? 'offline' : 'network', text)
  }

  // A reply to the session before this one concerns nobody any more.
  if (token !== storage.get('token')) throw new RequestFailure('outdated', '')
  if (reply.code === 0) return blank === undefined ? reply : { ...reply, data: whole(reply.data, blank) }

  const goods = shortStockOf(reply.msg)
  const shown = goods.length > 0 && !options.hideMsg && replyHooks.shortStock(goods)
  const text = goods.length
    ? goods.map((row) => `${row.item_title}${row.item_sku ? ` ${row.item_sku}` : ''}：${row.error_msg}`).join('\n')
    : (typeof reply.msg === 'string' && reply.msg) || '发生未知错误'
  if (!shown && !options.hideMsg) toast(text)
  if (reply.code === 1001 && token) replyHooks.signedOut(text)
  throw new RequestFailure('refused', text, reply)
}

interface Watched {
  method: string
  headers: Record<string, string>
  body: FormData
  timeout: number
  progress: (share: number) => void
}

/** The browser's `fetch` doesn't tell how far an upload has got. */
function fetchWatched(address: string, { method, headers, body, timeout, progress }: Watched): Promise<Response> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open(method, address)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    request.timeout = timeout
    const start = performance.now()
    request.upload.onprogress = ({ loaded, total }) => {
      // Several share a slow line: none is given up while it moves on.
      request.timeout = performance.now() - start + timeout
      progress(loaded / total)
    }
    request.onload = () => resolve(new Response(request.responseText, { status: request.status }))
    request.ontimeout = () => reject(new DOMException('', 'TimeoutError'))
    request.onerror = () => reject(new TypeError('network'))
    request.send(body)
  })
}

/** A proxy's error page or an empty body is a failed request, not a reply. */
async function readReply(response: Response): Promise<Reply> {
  const reply: unknown = await response.json()
  if (!response.ok && !(reply as Reply | null)?.msg) throw new Error(`HTTP ${response.status}`)
  if (typeof reply !== 'object' || reply === null) throw new Error('no reply')
  return reply as Reply
}

function shortStockOf(msg: unknown): ShortStock[] {
  return Array.isArray(msg) && msg[0]?.item_title && msg[0]?.error_msg ? (msg as ShortStock[]) : []
}

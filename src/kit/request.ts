import { config } from './config'
import { storage } from './storage'
import { toast } from './toast'

/** The format of every response. Lists carry their total in `count` or inside `data`. */
export interface Reply<D = unknown> {
  code: number
  msg: string
  data: D
  count?: number
}

/** Query of every paged list. */
export interface Paging {
  page?: number
  limit?: number
}

/** Response data of most paged lists. */
export interface Rows<T> {
  list: T[]
  count: number
}

/** One of the goods that are short. The server sends a list of them in place of `msg`. */
export interface ShortStock {
  item_title: string
  item_sku: string
  item_sku_sn: string
  error_msg: string
}

export interface RequestOptions {
  /** Shows no message on failure, because the caller does. */
  hideMsg?: boolean
  /** Sends a new request even if an equal one is in flight, whose reply would be out of date. */
  fresh?: boolean
  /** Called with the uploaded share, from 0 to 1. */
  progress?: (share: number) => void
  /** Replaces the current token, for a session that has just ended. The request then outlives a reload of the app. */
  token?: string
}

type Arguments<P> = {} extends P ? [params?: P, options?: RequestOptions] : [params: P, options?: RequestOptions]

export interface Endpoint<P, D, M = {}> {
  (...args: Arguments<P>): Promise<Reply<D> & M>
  method: 'GET' | 'POST'
  path: string
  /** Never set: it only carries the types for the demo supplier's routes. */
  readonly types?: { params: P; data: D; more: M }
}
export type DataOf<E> = E extends { types?: { data: infer D } } ? D : never

/**
 * Default values for what a server may leave out of `T`. In a list, one row holds the defaults of all rows. The defaults of a
 * tree contain themselves.
 */
export type Defaults<T> = T extends symbol // money and quantities
  ? ''
  : T extends readonly (infer Row)[]
    ? [] | [Defaults<Row>]
    : T extends object
      ? { [K in keyof T]?: Defaults<T[K]> }
      : T

/**
 * Fills in the defaults from `defaults`, converts texts to numbers where the default is a number, and returns the result. Changes
 * `value` in place, which is safe, because no caller has the reply yet. Fields without a default stay as they are.
 */
export function fillDefaults(value: unknown, defaults: unknown): unknown {
  const isEmpty = value === undefined || value === null || value === ''
  if (Array.isArray(defaults)) {
    // A record's default is an empty list if some servers send one for a record without content. A record with content stays as it is.
    if (!isEmpty && typeof value === 'object' && !Array.isArray(value)) return value
    // Servers may send pictures as one text: a single address, or several separated by commas.
    const rows = Array.isArray(value) ? value : isEmpty ? [] : String(value).split(',')
    return defaults.length ? rows.map((row) => fillDefaults(row, defaults[0])) : rows
  }
  if (typeof defaults === 'object' && defaults !== null) {
    const record = (isEmpty || Array.isArray(value) ? {} : value) as Record<string, unknown>
    for (const name in defaults) record[name] = fillDefaults(record[name], defaults[name as keyof typeof defaults])
    return record
  }
  if (isEmpty) return defaults
  return typeof defaults === 'number' && Number.isFinite(Number(value)) ? Number(value) : value
}

/**
 * A request that failed. The user has already seen a message, so callers catch it only if they have more to do. There is no message
 * with `hideMsg`, nor for the kinds `repeated` and `outdated`. The app's global error handler ignores this error.
 */
export class RequestFailure extends Error {
  constructor(
    /** `offline`: it never left the phone; `repeated`: an equal write was in flight; `outdated`: the user has signed out or in since */
    readonly kind: 'refused' | 'offline' | 'network' | 'timeout' | 'repeated' | 'outdated',
    message: string,
    readonly reply?: Reply,
  ) {
    super(message)
  }
}

export const isRefused = (error: unknown): error is RequestFailure => error instanceof RequestFailure && error.kind === 'refused'

/** The request was sent but got no answer, so the server may or may not have processed it. */
export const isUnanswered = (error: unknown) => error instanceof RequestFailure && (error.kind === 'network' || error.kind === 'timeout')

export const isOffline = (error: unknown) => error instanceof RequestFailure && error.kind === 'offline'

/** Returns the data of the reply, or `fallback` if the request fails: `await dataOr(suppliers({}, { hideMsg: true }), [])`. */
export const dataOr = <D>(request: Promise<Reply<D>>, fallback: NoInfer<D>): Promise<D> =>
  request.then(
    ({ data }) => data,
    () => fallback,
  )

/**
 * Returns the result of a request that the app can do without, or `fallback` if the server refuses it. If no reply comes it throws,
 * so that the user can try again.
 */
export async function unlessRefused<T, F = undefined>(request: Promise<T>, fallback?: F): Promise<T | F> {
  try {
    return await request
  } catch (error) {
    if (isRefused(error)) return fallback as F
    throw error
  }
}

/**
 * Handles a write that got no answer: `ship(form).catch(unlessDone(hasLeft, '发货成功'))` treats it as successful if `isDone` finds
 * its result on the server. Otherwise, or if `isDone` fails too, the original error is thrown again.
 */
export const unlessDone =
  (isDone: () => Promise<boolean>, msg: string) =>
  async (error: unknown): Promise<Reply<null>> => {
    if (!(isUnanswered(error) && (await isDone().catch(() => false)))) throw error
    return { code: 0, msg, data: null }
  }

/**
 * Sends something that must not be sent twice by mistake. `draft.isSent` is saved with `keep` before sending, because the phone
 * may close the app at any time, and reset if the server has certainly saved nothing. If the request never left the phone, an
 * earlier attempt may still have succeeded, so `isSent` keeps its old value.
 */
export async function markAndSend<T>(draft: { isSent?: boolean }, keep: () => void, send: () => Promise<T>): Promise<T> {
  const wasSent = draft.isSent
  draft.isSent = true
  keep()
  try {
    return await send()
  } catch (error) {
    if (!(error instanceof RequestFailure) || isRefused(error) || isOffline(error)) {
      draft.isSent = wasSent && isOffline(error)
      keep()
    }
    throw error
  }
}

/** Callbacks for replies that concern the whole app, not only the caller. Set once at start-up. */
export const replyHooks = {
  signedOut: (_reason: string) => {},
  /** Shows the goods that are short. Returns whether it did. */
  shortStock: (_goods: ShortStock[]): boolean => false,
  /** Called when a write got no answer. Resolves when the current page has reloaded its data. */
  writeUnanswered: async (): Promise<void> => {},
}

const TIMEOUT = 30_000
/** Plus one second for every 50 kB, because videos take longer. */
const UPLOAD_TIMEOUT = 20_000

/**
 * Keeps responses out of the browser's cache, in case the phone gets lost. A server on another host has to send `Cache-Control`
 * itself, because with `no-store` older iPhones add request headers that this server would have to allow.
 */
const cache = config.baseUrl.startsWith('/') ? 'no-store' : 'default'

/** Reads in flight. Equal ones share one reply, but not across a write, because that makes the older reply stale. */
const reads = new Map<string, Promise<Reply>>()
// Requests from before the connection was lost may never be answered, so new ones must not wait for them.
globalThis.addEventListener?.('online', () => reads.clear())
/** Call it before reading what must be current: equal reads no longer share the reply to a request that was sent earlier. */
export const stopSharingReads = () => reads.clear()
const writes = new Set<string>()
/** When the last write was sent, comparable with an event's `timeStamp`. */
export let lastWriteTime = 0

function declareRead(method: 'GET' | 'POST', path: string) {
  return <P = {}, D = unknown, M = {}>(defaults?: Defaults<D>): Endpoint<P, D, M> => {
    const call = (params: P | undefined, options: RequestOptions = {}) => {
      const [url, body] = method === 'GET' ? [path + encodeQuery(params ?? {})] : [path, JSON.stringify(params ?? {})]
      const key = `${url}&${body}&${options.hideMsg ?? false}`
      let reply = options.fresh ? undefined : reads.get(key)
      if (!reply) {
        reply = send(method, url, body, options, defaults).finally(() => {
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
 * Declares an endpoint that is read with a query: `get('/warehouse/index')<Query, Warehouse[]>()`. Fields that the app needs
 * but servers may leave out get their defaults here: `…([{ address: '' }])`.
 */
export const get = (path: string) => declareRead('GET', path)

/** Declares an endpoint that only reads, but takes its parameters as a JSON body, because they are too long for a URL. */
export const readByPost = (path: string) => declareRead('POST', path)

/**
 * Declares an endpoint that changes something, with a JSON body. While a request is in flight, an equal one is refused as a
 * double tap. The third type argument adds fields that the reply has beside `data`. A request without an answer fails only
 * after the current page has reloaded its data, so that users see what was done before they try again.
 */
export function post(path: string) {
  return <P = {}, D = unknown, M = {}>(defaults?: Defaults<D>): Endpoint<P, D, M> => {
    const call = async (params?: P, options: RequestOptions = {}) => {
      const body = JSON.stringify(params ?? {})
      const key = `${path}&${body}`
      if (writes.has(key)) throw new RequestFailure('repeated', '请勿重复提交')
      writes.add(key)
      lastWriteTime = performance.now()
      try {
        return (await send('POST', path, body, options, defaults)) as Reply<D> & M
      } catch (error) {
        reads.clear()
        if (isUnanswered(error)) await replyHooks.writeUnanswered()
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

/** Sends a file together with other fields. `defaults` is as in `get`. */
export function sendForm<D>(
  path: string,
  fields: Record<string, File | string>,
  options: RequestOptions = {},
  defaults?: Defaults<D>,
): Promise<Reply<D>> {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  const size = Object.values(fields).reduce((bytes, value) => bytes + (value instanceof File ? value.size : 0), 0)
  return send('POST', path, form, options, defaults, UPLOAD_TIMEOUT + size / 50) as Promise<Reply<D>>
}

/** Returns the query string. Lists and records are sent as JSON; `undefined` and `null` are left out. */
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
  defaults: unknown,
  timeout = TIMEOUT,
): Promise<Reply> {
  const token = options.token ?? storage.get('token')
  const headers: Record<string, string> = {}
  if (token) headers.Authorization = token
  if (typeof body === 'string') headers['Content-Type'] = 'application/json'

  // The request is sent even when offline, because a server on the phone itself would still answer.
  const wasOffline = !navigator.onLine
  let reply: Reply
  try {
    const address = config.baseUrl + url
    const response = await (options.progress
      ? fetchWithProgress(address, { method, headers, body: body as FormData, timeout, progress: options.progress })
      : fetch(address, { method, headers, body, cache, signal: AbortSignal.timeout(timeout), keepalive: options.token !== undefined }))
    reply = await readReply(response)
  } catch (error) {
    if (token !== storage.get('token')) throw new RequestFailure('outdated', '')
    // Only the timeout aborts requests. Its error has another name in Safari, so only the type is checked.
    const timedOut = error instanceof DOMException
    const text = timedOut ? '网络连接超时,请稍后再试' : '网络连接失败，请检查网络后重试'
    if (!options.hideMsg) toast(text)
    throw new RequestFailure(timedOut ? 'timeout' : wasOffline && !navigator.onLine ? 'offline' : 'network', text)
  }

  // The user has signed out or in since the request was sent, so its reply is ignored.
  if (token !== storage.get('token')) throw new RequestFailure('outdated', '')
  if (reply.code === 0) return defaults === undefined ? reply : { ...reply, data: fillDefaults(reply.data, defaults) }

  const goods = shortStockOf(reply.msg)
  const shown = goods.length > 0 && !options.hideMsg && replyHooks.shortStock(goods)
  const text = goods.length
    ? goods.map((row) => `${row.item_title}${row.item_sku ? ` ${row.item_sku}` : ''}：${row.error_msg}`).join('\n')
    : (typeof reply.msg === 'string' && reply.msg) || '发生未知错误'
  if (!shown && !options.hideMsg) toast(text)
  if (reply.code === 1001 && token) replyHooks.signedOut(text)
  throw new RequestFailure('refused', text, reply)
}

interface UploadRequest {
  method: string
  headers: Record<string, string>
  body: FormData
  timeout: number
  progress: (share: number) => void
}

/** Like `fetch`, but reports the progress of uploads, which `fetch` can't. */
function fetchWithProgress(address: string, { method, headers, body, timeout, progress }: UploadRequest): Promise<Response> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open(method, address)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    request.timeout = timeout
    const start = performance.now()
    request.upload.onprogress = ({ loaded, total }) => {
      // Extend the timeout on progress: on a slow connection, several uploads at once take longer.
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

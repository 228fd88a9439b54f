import type { DataOf, Endpoint } from '@/kit/request'
import type { Shop, Staff, World } from './world'

/** The context of a request. `shop` and `staff` are missing if a route that needs no session is called without one. */
export interface Call {
  world: World
  shop: Shop
  staff: Staff
  token: string
  /** the origin of the request's URL; missing when the seed calls a handler */
  origin?: string
  /** when the request came, in the server's local time: "yyyy-mm-dd hh:MM:ss" */
  now: string
}

/** Thrown to refuse a request. The app shows `msg` to the user. */
export class Refusal extends Error {
  constructor(
    readonly msg: unknown,
    readonly code = 500,
    readonly data: unknown = null,
  ) {
    super(String(msg))
  }
}

/** An answer with fields beside its `data`: the total of a list, a message after a write, or others that its endpoint declares. */
export class Answer<D, M = {}> {
  constructor(
    readonly data: D,
    readonly more: { count?: number | { count: number }; msg?: string } & M,
  ) {}
}

/** The answer to a write: no data, only a message for the user. */
export const done = (msg = '操作成功') => new Answer(null, { msg })

type Given<D, M> = Answer<D, M> | ({} extends M ? D : never)
export type Handler<P, D, M = {}> = (params: P, call: Call) => Given<D, M> | Promise<Given<D, M>>

type ParamsOf<E> = E extends { types?: { params: infer P } } ? P : never
type MoreOf<E> = E extends { types?: { more: infer M } } ? M : never

/** One handler for every endpoint that an `*.api.ts` module declares: a missing or a wrong one does not compile. */
export type Handlers<Api> = {
  [K in keyof Api as Api[K] extends Endpoint<any, any> ? K : never]: Handler<ParamsOf<Api[K]>, DataOf<Api[K]>, MoreOf<Api[K]>>
}

export interface ServerRoute {
  method: string
  path: string
  handler: Handler<any, unknown>
  /** Open to callers without a session. */
  open: boolean
}

/** Returns the routes of an `*.api.ts` module. `open` names those that need no session. */
export function createRoutes<Api extends object>(api: Api, handlers: Handlers<Api>, open: (keyof Handlers<Api>)[] = []): ServerRoute[] {
  return Object.entries(handlers as unknown as Record<string, Handler<any, unknown>>).map(([name, handler]) => {
    const endpoint = api[name as keyof Api] as Endpoint<unknown, unknown>
    return { method: endpoint.method, path: endpoint.path, handler, open: (open as string[]).includes(name) }
  })
}

/** Refuses the request if the staff member has none of these rights. Super administrators have all rights. */
export function needRight(call: Call, ...tags: string[]): void {
  if (!tags.some((tag) => hasRight(call, tag))) throw new Refusal('没有权限')
}

/** The row with this id, as in `needRow(shop.orders, 'order_id', id, '订单不存在')`; refuses when there is none. */
export function needRow<K extends string, T extends { [P in K]: unknown }>(rows: T[], key: K, id: unknown, refusal: string): T {
  const row = rows.find((other) => String(other[key]) === String(id))
  if (!row) throw new Refusal(refusal)
  return row
}

/**
 * Wraps handlers so that they refuse staff without the right (of several, one is enough). Staff whose role shows `card` on the
 * first tab may call them without the right, because the card leads there.
 */
export function withRight<H extends object>(tag: string | string[], handlers: H, card = ''): H {
  const guarded = Object.entries(handlers as Record<string, Handler<any, unknown>>).map(([name, handler]) => [
    name,
    (params: unknown, call: Call) => {
      if (!showsCard(call, card)) needRight(call, ...[tag].flat())
      return handler(params, call)
    },
  ])
  return Object.fromEntries(guarded) as H
}

/** Whether a staff member's first tab has the card. */
export const showsCard = ({ shop, staff }: Call, card: string): boolean =>
  staff.type === 1 || shop.roles.some((role) => role.role_id === staff.role_id && role.home_data.includes(card))

export function hasRight({ shop, staff }: Call, tag: string): boolean {
  if (staff.type === 1) return true
  return shop.roles.some((role) => role.role_id === staff.role_id && role.purview.includes(tag))
}

/**
 * Returns one page of rows, each converted by `show`, with the total. Returns all rows if the query asks for no page. `NoInfer`:
 * rows that aren't what the endpoint declares don't compile.
 */
export function page<T, R = T>(
  rows: T[],
  query: { page?: number; limit?: number },
  show = (row: T): R => row as unknown as R,
): { list: NoInfer<R>[]; count: number } {
  const [number, limit] = [Number(query.page ?? 0), Number(query.limit ?? 10)]
  if (!Number.isInteger(number) || number < 0 || !Number.isInteger(limit) || limit < 1) throw new Refusal('分页参数不正确')
  const from = (number - 1) * limit
  return { list: (number ? rows.slice(from, from + limit) : rows).map((row) => show(row)), count: rows.length }
}

/** Like `page`, but answers with the rows as a plain array and the total beside it. */
export function barePage<T, R = T>(...given: Parameters<typeof page<T, R>>): Answer<NoInfer<R>[]> {
  const { list, count } = page(...given)
  return new Answer(list, { count })
}

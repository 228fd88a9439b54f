import type { DataOf, Endpoint } from '@/kit/request'
import type { Shop, Staff, World } from './world'

/** What a route knows of its request besides the parameters. Routes that need no session get no staff. */
export interface Call {
  world: World
  shop: Shop
  staff: Staff
  token: string
  /** Where the request came to; a seed answers none. */
  origin?: string
  /** The request's local time as "yyyy-mm-dd hh:MM:ss". */
  now: string
}

/** A refusal as the user reads it. */
export class Refusal extends Error {
  constructor(
    readonly msg: unknown,
    readonly code = 500,
    readonly data: unknown = null,
  ) {
    super(String(msg))
  }
}

/** An answer that carries more than its data: a total beside a bare list, a message after a write, what its endpoint declares. */
export class Answer<D, M = {}> {
  constructor(
    readonly data: D,
    readonly more: { count?: number | { count: number }; msg?: string } & M,
  ) {}
}

/** What a change answers with: a word for the user. */
export const done = (msg = '操作成功') => new Answer(null, { msg })

type Given<D, M> = Answer<D, M> | ({} extends M ? D : never)
export type Handler<P, D, M = {}> = (params: P, call: Call) => Given<D, M> | Promise<Given<D, M>>

type ParamsOf<E> = E extends { types?: { params: infer P } } ? P : never
type MoreOf<E> = E extends { types?: { more: infer M } } ? M : never

/** One handler for every endpoint that an interface module declares: a missing or a wrong one does not compile. */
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

/** The routes of an interface module. `open` names those that need no session. */
export function serve<Api extends object>(api: Api, handlers: Handlers<Api>, open: (keyof Handlers<Api>)[] = []): ServerRoute[] {
  return Object.entries(handlers as unknown as Record<string, Handler<any, unknown>>).map(([name, handler]) => {
    const endpoint = api[name as keyof Api] as Endpoint<unknown, unknown>
    return { method: endpoint.method, path: endpoint.path, handler, open: (open as string[]).includes(name) }
  })
}

/** Refuses staff with none of these rights, as the server would; a super administrator has them all. */
export function need(call: Call, ...tags: string[]): void {
  if (!tags.some((tag) => hasRight(call, tag))) throw new Refusal('没有权限')
}

/** The row with this id, as in `needRow(shop.orders, 'order_id', id, '订单不存在')`; refuses when there is none. */
export function needRow<K extends string, T extends { [P in K]: unknown }>(rows: T[], key: K, id: unknown, refusal: string): T {
  const row = rows.find((other) => String(other[key]) === String(id))
  if (!row) throw new Refusal(refusal)
  return row
}

/** The same handlers for staff with the right alone (or one of several), or with a role that shows the `card` of the first tab that leads there. */
export function withRight<H extends object>(tag: string | string[], handlers: H, card = ''): H {
  const guarded = Object.entries(handlers as Record<string, Handler<any, unknown>>).map(([name, handler]) => [
    name,
    (params: unknown, call: Call) => {
      if (!showsCard(call, card)) need(call, ...[tag].flat())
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

/** One page of rows in the most common shape, each as `show` gives it; all of them when no page is asked for. */
export function page<T, R = T>(
  rows: T[],
  query: { page?: number; limit?: number },
  show = (row: T): R => row as unknown as R,
): { list: R[]; count: number } {
  const [number, limit] = [Number(query.page ?? 0), Number(query.limit ?? 10)]
  if (!Number.isInteger(number) || number < 0 || !Number.isInteger(limit) || limit < 1) throw new Refusal('分页参数不正确')
  const from = (number - 1) * limit
  return { list: (number ? rows.slice(from, from + limit) : rows).map((row) => show(row)), count: rows.length }
}

/** The same as a bare list, with the total beside it. */
export function barePage<T, R = T>(...given: Parameters<typeof page<T, R>>): Answer<R[]> {
  const { list, count } = page(...given)
  return new Answer(list, { count })
}

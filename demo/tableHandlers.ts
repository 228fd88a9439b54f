import type { Paging } from '@/kit/request'
import {
  attachVoucher,
  createNumber,
  DOCUMENTS,
  log,
  logsOf,
  needStatus,
  vouchersOf,
  type ActionContext,
  type Ref,
  type StoredDoc,
} from './ledger/documents'
import { filterRows, type RowFilters } from './filters'
import { barePage, done, needRow, page, Refusal, type Call } from './handlers'
import { nextId, type Shop } from './world'

type Tables = { [N in keyof Shop as Shop[N] extends object[] ? N : never]: Shop[N] extends (infer T)[] ? T & object : never }

/**
 * The standard handlers of a table: `const brands = tableHandlers('brands', 'brand_id', '品牌')`, then `createBrand: brands.add`.
 * `show` completes a record before it is sent, `check` refuses or corrects one before it is stored. `show` is also called
 * before storing, because it throws if fields are missing.
 */
export function tableHandlers<N extends keyof Tables, K extends keyof Tables[N] & string, S = Tables[N]>(
  table: N,
  key: K,
  name: string,
  own: {
    show?: (row: Tables[N], call: Call) => S
    check?: (row: Tables[N], call: Call) => void
    isUsed?: (row: Tables[N], shop: Shop) => boolean
  } = {},
) {
  type T = Tables[N]
  type Key = { [P in K]: T[K] }
  const rowsOf = (shop: Shop) => shop[table] as unknown as T[]
  const show = own.show ?? ((row: T) => row as unknown as S)
  const find = (shop: Shop, id: unknown): T => needRow(rowsOf(shop), key, id, `${name}不存在或已删除`)

  return {
    find,
    /** Answers with the rows as a plain array, and the total beside it. */
    list:
      <Q extends Paging>(filters: RowFilters<T, Q>) =>
      (query: Q, call: Call) => {
        return barePage(filterRows(rowsOf(call.shop), query, filters), query, (row) => show(row, call))
      },
    info: (params: Key, call: Call) => show(find(call.shop, params[key]), call),
    add(form: Omit<T, K>, call: Call) {
      const row = { ...form, [key]: nextId(call.world) } as T
      own.check?.(row, call)
      show(row, call)
      rowsOf(call.shop).push(row)
      return done('新增成功')
    },
    edit(form: Partial<T> & Key, call: Call) {
      const row = find(call.shop, form[key])
      const changed = { ...row, ...form }
      own.check?.(changed, call)
      show(changed, call)
      Object.assign(row, changed)
      return done('修改成功')
    },
    remove(params: Key, call: Call) {
      const row = find(call.shop, params[key])
      if (own.isUsed?.(row, call.shop)) throw new Refusal(`该${name}正在使用，不能删除`)
      rowsOf(call.shop).splice(rowsOf(call.shop).indexOf(row), 1)
      return done('删除成功')
    },
  }
}

/**
 * The handlers that all kinds of documents share. Documents are found by their key or their number, and can be changed as long
 * as their status is `open`: `const transfers = documentHandlers('transfer', { open: 1 })`.
 */
export function documentHandlers<Kind extends StoredDoc>(
  kind: Kind,
  own: { open: number; isOf?: (row: Tables[(typeof DOCUMENTS)[Kind]['table']]) => boolean },
) {
  type Own = (typeof DOCUMENTS)[Kind]
  type D = Tables[Own['table']]
  type K = Own['key'] & keyof D
  type S = Own['number'] & keyof D
  type Named = { [P in K]?: number | '' } & { [P in S]?: string }
  const { open } = own
  const { table, name } = DOCUMENTS[kind]
  const [key, number] = [DOCUMENTS[kind].key as K, DOCUMENTS[kind].number as S]
  const rowsOf = (shop: Shop) => shop[table] as unknown as (D & { status: number })[]
  const refOf = (row: { [P in K]: D[K] }): Ref => ({ kind, id: Number(row[key]) })
  const find = (shop: Shop, named: Named): D & { status: number } => {
    const row = rowsOf(shop).find((other) => (named[number] ? other[number] === named[number] : other[key] === Number(named[key])))
    if (!row || own.isOf?.(row) === false) throw new Refusal(`${name}不存在或已删除`)
    return row
  }
  function change(call: ActionContext, named: Named, fields: Partial<D>, remark: string): void {
    const row = find(call.shop, named)
    needStatus(row, open)
    Object.assign(row, fields)
    log(call, refOf(row), remark)
  }

  return {
    refOf,
    find: find as (shop: Shop, named: Named) => D,
    change,
    /** Stores a new document. `image`: photos taken while it was entered; they become its first voucher. */
    add(call: ActionContext, entered: Omit<D, K | S | 'status' | 'created'>, image: string[] = []): D {
      const id = nextId(call.world)
      const row = { ...entered, [key]: id, [number]: createNumber(kind, call, id), status: open, created: call.now } as unknown as D & {
        status: number
      }
      rowsOf(call.shop).push(row)
      log(call, refOf(row), `新增${name}`)
      if (image.length) attachVoucher(call, refOf(row), '', image)
      return row
    },
    cancel(named: Named & { remark?: string }, call: Call) {
      change(
        call,
        named,
        { status: -1, ...(named.remark !== undefined && { remark: named.remark }) } as unknown as Partial<D>,
        `取消${name}`,
      )
      return done('取消成功')
    },
    remove(named: Named, { shop }: Call) {
      const row = find(shop, named)
      if (row.status !== -1) throw new Refusal(`只能删除已取消的${name}`)
      Object.assign(shop, { [table]: rowsOf(shop).filter((other) => other !== row) })
      return done('删除成功')
    },
    logs: (shop: Shop, row: D) =>
      logsOf(shop, refOf(row)).map(({ created, true_name, remark }) => ({ created, true_name, content: remark })),
    vouchers: (query: Named & Paging, { shop }: Call) => page(vouchersOf(shop, refOf(find(shop, query))), query).list,
    addVoucher(form: Named & { content: string; image: string[] }, call: Call) {
      if (form.image.length > 6) throw new Refusal('最多上传6张图片')
      attachVoucher(call, refOf(find(call.shop, form)), form.content.slice(0, 200), form.image)
      return done('添加成功')
    },
  }
}

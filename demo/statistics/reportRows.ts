import { compare, type Money } from '@/common/money'
import type { ReportQuery } from '@/features/statistics/data.api'
import type { Paging } from '@/kit/request'
import { salesLinesOf, type SalesLine } from '../salesLines'
import { goodsOf } from '../goods/records'
import { groupBy } from '../ledger/documents'
import { customerById } from '../names'
import { by, filterRows, type RowFilters, exactly, search, since, until } from '../filters'
import { withBelow } from '../trees'
import type { Shop } from '../world'

/** Filters that all reports have in common. Each report adds its own text searches. */
export type ReportFilters = Omit<ReportQuery, 'page' | 'limit' | 'order_by'> & {
  status?: unknown
  category_id?: unknown
  brand_id?: unknown
  level_id?: unknown
  warehouse_id?: unknown
  time?: unknown
}

type Own<Q> = { [K in Exclude<keyof Q, keyof ReportFilters | keyof Paging>]-?: (line: SalesLine, value: NonNullable<Q[K]>) => boolean } & {
  status?: (line: SalesLine, states: unknown) => boolean
}

/** Returns the lines that match a report's filters. Cancelled orders only count if the query names their status. */
export function filterSalesLines<Q extends ReportFilters>(shop: Shop, query: Q, own: Own<Q>): SalesLine[] {
  const day = Number(query.time_type) === 2 ? 'accounting_date' : 'created'
  const customers = new Map(shop.customers.map((row) => [row.wholesaler_id, row]))
  const departments = new Map(shop.staff.map((row) => [row.manage_id, row.department_id]))
  const below = {
    departments: withBelow(shop.departments, 'department_id', [Number(query.department_id)]),
    areas: withBelow(shop.businessAreas, 'business_area_id', [Number(query.business_area_id || query.area_id)]),
    categories: withBelow(shop.categories, 'category_id', [Number(query.category_id)]),
  }
  const inArea = (line: SalesLine, id: unknown) =>
    !Number(id) || below.areas.includes(customers.get(line.wholesaler_id)?.business_area_id ?? 0)
  const known: RowFilters<SalesLine, ReportFilters> = {
    time_type: () => true,
    time: () => true,
    start: since(day),
    end: until(day),
    manage_id: by('manage_id'),
    warehouse_id: by('warehouse_id'),
    department_id: (line, id) => !Number(id) || below.departments.includes(departments.get(line.manage_id) ?? 0),
    business_area_id: inArea,
    area_id: inArea,
    level_id: (line, id) => !Number(id) || customers.get(line.wholesaler_id)?.level_id === Number(id),
    category_id: (line, id) => !Number(id) || below.categories.includes(goodsOf(shop, line.item_sku_id)?.category_id ?? 0),
    brand_id: (line, id) => !Number(id) || goodsOf(shop, line.item_sku_id)?.brand_id === Number(id),
    order_type: ({ order }, types) => Boolean(order && exactly('type')(order, types)),
    status: ({ order }, states) =>
      Boolean(
        order &&
        exactly('status')(
          order,
          [states].flat().flatMap((state) => String(state).split(',')),
        ),
      ),
  }
  const isNamed = [query.status ?? ''].flat().some((status) => status !== '')
  const lines = salesLinesOf(shop).filter(({ order }) => isNamed || !order || order.status > 0)
  return filterRows(lines, query, { ...known, ...own } as unknown as RowFilters<SalesLine, Q>)
}

export const matchesCustomer = (shop: Shop) => (line: SalesLine, text: string) => {
  const customer = customerById(shop, line.wholesaler_id)
  return Boolean(customer && search('name', 'wholesaler_sn', 'contact_name', 'mobile')(customer, text))
}

/** Groups lines into rows. `order`: the figure to sort by, and 1 = smallest first, -1 = largest first */
export function groupRows<F, K, R extends object>(
  lines: F[],
  key: (line: F) => K,
  row: (lines: F[], key: K) => R,
  order?: [figure: (row: R) => Money, direction: number],
): R[] {
  const rows = [...groupBy(lines, key)].map(([own, group]) => row(group, own))
  return order ? rows.sort((a, b) => compare(order[0](a), order[0](b)) * order[1]) : rows
}

/** Returns the sort direction for a report's `order_by`: odd numbers mean the smallest first. */
export const sortDirection = (order_by: unknown) => (Number(order_by) % 2 ? 1 : -1)

/** The path of a goods' category, from the top. */
export function categoryPath({ categories }: Shop, id: number | undefined): string[] {
  const row = categories.find((other) => other.category_id === id)
  return row ? [...categoryPath({ categories } as Shop, row.parent_id), row.name] : []
}

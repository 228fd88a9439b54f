import type { Context } from 'hono'
import { yuan } from '@/common/money'
import type { PrintKind, Table } from '@/features/print/catalogue'
import { asPrintedOrder, order } from '@/features/print/kinds/order'
import { asPrintedReturn, returnOrder } from '@/features/print/kinds/returnOrder'
import { markup, type Markup } from '@/features/print/markup'
import type { PrintLine, PrintRecord } from '@/features/print/record'
import type { Column } from '@/features/print/template'
import { findCustomer } from '../customer/records'
import { statementOf } from '../finance/statements'
import { findOrder } from '../order/checks'
import { printedReturn } from '../print/documents'
import { printedOrder } from '../print/orders'
import { Refusal, type Call } from '../serve'
import { localTime, type World } from '../world'
import type { SharedDocument } from './links'

const STYLE = `body{max-width:800px;margin:0 auto;padding:16px;font:14px/1.7 sans-serif;color:#1d2129;overflow-wrap:anywhere}
h1{margin:0 0 12px;font-size:18px;text-align:center}p{display:inline-block;margin:0 20px 0 0}
div{margin:12px 0;overflow-x:auto}table{width:100%;border-collapse:collapse;font-size:13px;text-align:center}
th,td{min-width:36px;padding:4px;border:1px solid #c9cdd4}th{background:#f2f3f5;white-space:nowrap}.left{text-align:left}.apart span{margin:0 8px}`

/** A document as its customer reads it on his phone: what its sheet has, one below the other. */
export function sharedPage(c: Context, world: World) {
  const document = world.shared[c.req.param('key') ?? '']
  const shop = document && world.shops.find((row) => row.staff.some((staff) => staff.manage_id === document.manage_id))
  if (!shop) return c.html(pageOf('链接已失效', markup``), 404)
  const staff = shop.staff.find((row) => row.manage_id === document.manage_id)!
  try {
    return c.html(contentOf({ world, shop, staff, token: '', now: localTime() }, document))
  } catch (error) {
    // Deleted since.
    if (error instanceof Refusal) return c.html(pageOf('链接已失效', markup``), 404)
    throw error
  }
}

function contentOf(call: Call, document: SharedDocument): string {
  if (document.kind === 'order') return sheetOf(order, asPrintedOrder(printedOrder(call, findOrder(call.shop, document.id))))
  if (document.kind === 'return') return sheetOf(returnOrder, asPrintedReturn(printedReturn(call, document.id)))
  return accountsOf(call, document)
}

const pageOf = (title: string, content: Markup): string =>
  markup`<!doctype html><html lang="zh"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><meta name="robots" content="noindex"><title>${title}</title><style>${STYLE}</style><h1>${title}</h1>${content}</html>`
    .text

const tableOf = (titles: string[], rows: Markup[], foot?: Markup) =>
  markup`<div><table><thead><tr>${titles.map((title) => markup`<th>${title}</th>`)}</tr></thead><tbody>${rows}</tbody><tfoot>${foot}</tfoot></table></div>`
const rowOf = (cells: unknown[]) => markup`<tr>${cells.map((cell) => markup`<td>${cell}</td>`)}</tr>`

/** The parts of the kind's built-in sheet, from top to bottom. */
function sheetOf({ builtIn, elements }: PrintKind, record: PrintRecord): string {
  const parts = builtIn.panels[0].printElements.toSorted((a, b) => a.options.top - b.options.top || a.options.left - b.options.left)
  const content = parts.map(({ tid, options }) => {
    const element = elements[tid]
    if ('cells' in element) return goodsOf(element, options.columns![0], record)
    const text = 'text' in element && !options.hideTitle && element.text(record)
    return text ? markup`<p>${(element as { label: string }).label}：${text}</p>` : ''
  })
  return pageOf(String(record.title), markup`${content}`)
}

/** A phone has no room for columns that say nothing. */
function goodsOf({ cells, footer }: Table, all: Column[], record: PrintRecord): Markup {
  const contentOf = ({ columnId }: Column, line: PrintLine) => (cells[columnId!] ? cells[columnId!](line) : line[columnId!])
  const columns = all.filter((column) => record.item_info.some((line) => contentOf(column, line)))
  return tableOf(
    columns.map(({ title }) => title),
    record.item_info.map((line) => rowOf(columns.map((column) => contentOf(column, line)))),
    footer?.(
      columns.map(({ columnId }) => columnId!),
      record.item_info,
      record,
    ),
  )
}

function accountsOf({ shop }: Call, { id, start = '', end = '' }: SharedDocument): string {
  const bill = statementOf(shop, id, start, end)
  const facts = {
    客户名称: findCustomer(shop, id).name,
    财务日期: `${start} - ${end}`,
    上期结余: yuan(bill.opening_balance),
    账期内应收: yuan(bill.receivable_money_sum),
    账期内实收: yuan(bill.receipt_money_sum),
    期末结余: yuan(bill.closing_balance),
  }
  const rows = bill.list.map((row) =>
    rowOf([
      row.receipt_time.slice(0, 10),
      row.relation_sn,
      row.receipt_type_name,
      yuan(row.receivable_money),
      yuan(row.receipt_money),
      yuan(row.closing_balance),
    ]),
  )
  return pageOf(
    `${shop.info.shop_name}对账单`,
    markup`${Object.entries(facts).map(([label, value]) => markup`<p>${label}：${value}</p>`)}${tableOf(
      ['财务日期', '单号', '类型', '应收增加', '应收减少', '期末余额'],
      rows,
    )}`,
  )
}

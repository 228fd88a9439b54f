import type { Context } from 'hono'
import { money, yuan } from '@/common/money'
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
import { Refusal, type Call } from '../handlers'
import { localTime, type World } from '../world'
import type { SharedDocument } from './links'

/** Amounts never wrap. Names and document numbers may. */
const STYLE = `body{max-width:800px;margin:0 auto;padding:12px;font:14px/1.7 sans-serif;color:#1d2129;overflow-wrap:anywhere}
h1{margin:0 0 8px;font-size:18px;text-align:center}p{display:inline-block;margin:0 20px 0 0}
dl{display:flex;margin:0 0 12px;padding:8px 0;border-radius:8px;background:#f2f3f5;text-align:center}dl div{flex:1;margin:0}
dt{font-size:12px;color:#6b7785}dd{margin:0;font-size:17px;font-weight:600;white-space:nowrap}
div{margin:12px 0;overflow-x:auto}table{width:100%;border-collapse:collapse;font-size:12px;line-height:1.5;text-align:center;font-variant-numeric:tabular-nums}
th,td{padding:4px 3px;border:1px solid #c9cdd4;overflow-wrap:normal}th{background:#f2f3f5;font-weight:500}tbody td{white-space:nowrap}
tbody td.text{min-width:48px;white-space:normal;overflow-wrap:anywhere}small{color:#6b7785}.left{text-align:left}td div{margin:0}.apart span{margin:0 6px;white-space:nowrap}`

/** Returns the web page of a shared document for the customer's phone: the content of the printed sheet, in one column. */
export function sharedPage(c: Context, world: World) {
  const document = world.shared[c.req.param('key') ?? '']
  const shop = document && world.shops.find((row) => row.staff.some((staff) => staff.manage_id === document.manage_id))
  if (!shop) return c.html(pageOf('链接已失效', markup``), 404)
  const staff = shop.staff.find((row) => row.manage_id === document.manage_id)!
  try {
    return c.html(contentOf({ world, shop, staff, token: '', now: localTime() }, document))
  } catch (error) {
    // The document was deleted after it had been shared.
    if (error instanceof Refusal) return c.html(pageOf('链接已失效', markup``), 404)
    throw error
  }
}

function contentOf(call: Call, document: SharedDocument): string {
  if (document.kind === 'order') {
    const stored = findOrder(call.shop, document.id)
    const due: Record<string, string> = stored.status > 0 ? { 未付金额: yuan(stored.unpaid_money) } : {}
    return sheetOf(order, asPrintedOrder(printedOrder(call, stored)), { 订单总计: yuan(stored.total_payed), ...due })
  }
  if (document.kind === 'return') {
    const record = asPrintedReturn(printedReturn(call, document.id))
    return sheetOf(returnOrder, record, { 退货金额: yuan(money(record.total_fee)) })
  }
  return accountsOf(call, document)
}

const pageOf = (title: string, content: Markup): string =>
  markup`<!doctype html><html lang="zh"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><meta name="robots" content="noindex"><title>${title}</title><style>${STYLE}</style><h1>${title}</h1>${content}</html>`
    .text

const tableOf = (titles: string[], rows: Markup[], foot?: Markup) =>
  markup`<div><table><thead><tr>${titles.map((title) => markup`<th>${title}</th>`)}</tr></thead><tbody>${rows}</tbody><tfoot>${foot}</tfoot></table></div>`
/** `texts`: indexes of the cells that may wrap */
const rowOf = (cells: unknown[], texts: number[]) =>
  markup`<tr>${cells.map((cell, at) => (texts.includes(at) ? markup`<td class="text">${cell}</td>` : markup`<td>${cell}</td>`))}</tr>`

/** Shows the status and the most important sums first, then the parts of the built-in sheet from top to bottom. */
function sheetOf({ builtIn, elements }: PrintKind, record: PrintRecord, sums: Record<string, string>): string {
  const [, status] = Object.entries(elements).find(([tid]) => tid.endsWith('.status'))!
  const details = { ...('text' in status && { [status.label]: status.text(record) }), ...sums }
  const top = markup`<dl>${Object.entries(details).map(([label, text]) => markup`<div><dt>${label}</dt><dd>${text}</dd></div>`)}</dl>`
  const parts = builtIn.panels[0].printElements.toSorted((a, b) => a.options.top - b.options.top || a.options.left - b.options.left)
  const content = parts.map(({ tid, options }) => {
    const element = elements[tid]
    if ('cells' in element) return goodsOf(element, options.columns![0], record)
    const text = 'text' in element && !options.hideTitle && element.text(record)
    return text ? markup`<p>${(element as { label: string }).label}：${text}</p>` : ''
  })
  return pageOf(String(record.title), markup`${top}${content}`)
}

const TEXTS = ['item_title', 'remark']

/**
 * Returns the table of goods, narrow enough for a phone: without codes and empty columns, with
 * each specification next to its title and the number of boxes below the weight.
 */
function goodsOf({ cells, footer }: Table, all: Column[], record: PrintRecord): Markup {
  const printed = (field: string, line: PrintLine) => (cells[field] ? cells[field](line) : line[field])
  function contentOf({ columnId: field }: Column, line: PrintLine): unknown {
    const content = printed(field!, line)
    const sku = field === 'item_title' && printed('sku_name', line)
    if (sku && sku !== '无') return markup`${content} <small>${sku}</small>`
    const [weight, boxes] = field === 'total' ? String(content).split('(') : []
    return boxes ? markup`${weight}<br>(${boxes}` : content
  }
  const columns = all
    .filter(({ columnId }) => !['sku_sn', 'barcode', 'sku_name'].includes(columnId!))
    .filter((column) => record.item_info.some((line) => contentOf(column, line)))
  const texts = columns.flatMap(({ columnId }, at) => (TEXTS.includes(columnId!) ? at : []))
  return tableOf(
    columns.map(({ title }) => title),
    record.item_info.map((line) =>
      rowOf(
        columns.map((column) => contentOf(column, line)),
        texts,
      ),
    ),
    footer?.(
      columns.map(({ columnId }) => columnId!),
      record.item_info,
      record,
    ),
  )
}

function accountsOf({ shop }: Call, { id, start = '', end = '' }: SharedDocument): string {
  const bill = statementOf(shop, id, start, end)
  const details = {
    客户名称: findCustomer(shop, id).name,
    财务日期: `${start} - ${end}`,
    上期结余: yuan(bill.opening_balance),
    账期内应收: yuan(bill.receivable_money_sum),
    账期内实收: yuan(bill.receipt_money_sum),
    期末结余: yuan(bill.closing_balance),
  }
  const rows = bill.list.map((row) =>
    rowOf(
      [
        row.receipt_time.slice(0, 10),
        row.relation_sn,
        markup`${row.receipt_type_name} <small>${row.remark}</small>`,
        yuan(row.receivable_money),
        yuan(row.receipt_money),
        yuan(row.closing_balance),
      ],
      [1, 2],
    ),
  )
  return pageOf(
    `${shop.info.shop_name}对账单`,
    markup`${Object.entries(details).map(([label, value]) => markup`<p>${label}：${value}</p>`)}${tableOf(
      ['财务日期', '单号', '类型', '应收增加', '应收减少', '期末余额'],
      rows,
    )}`,
  )
}

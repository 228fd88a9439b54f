import { now } from '@/common/dates'
import { add, compare, money, plain, quantity, subtract, sum, yuan, type Money } from '@/common/money'
import { AUXILIARY_UNIT, chosenUnitName, lineBarcode } from '@/common/units'
import { GIFT, quantityText, specification } from '@/features/document/lines/line'
import type { PrintLine, PrintRecord } from '@/features/print/record'
import type { ReceiptGoods, ReceiptLine, Size } from '../commands/lines'
import type { ReceiptConfig, ReceiptType } from './receipts.api'
import { ROWS, type Row } from './rows'

/** Rows per goods table. CPCL printers end a page after each table, and pages have to stay short. */
const ROWS_PER_TABLE = 5

const isSent = (value: unknown) => value !== undefined && value !== null && value !== ''
const isOn = (config: ReceiptConfig, flag: string) => Number(config[flag as 'show_']) === 1
const sizeOf = (config: ReceiptConfig, flag: string) =>
  ([1, 2, 3].find((size) => size === Number(config[`${flag}_size` as 'show_'])) ?? 1) as Size

/**
 * Returns the lines of a receipt, with the fields that the configuration shows. Pictures that haven't loaded are left out, and
 * so are separators with nothing between them.
 */
export function receiptOf(type: ReceiptType, config: ReceiptConfig, record: PrintRecord): ReceiptLine[] {
  const { shop_logo_location: place = 0 } = config
  const hasLogo = isOn(config, 'show_shop_logo')
  const shown = { ...config, show_shop_logo_top: Number(hasLogo && place === 1), show_shop_logo_bottom: Number(hasLogo && place === 2) }
  const lines = ROWS[type].flatMap((row) => linesOf(row, shown, record))
  return lines.filter(({ kind }, index) => kind !== 'rule' || (index > 0 && lines[index - 1].kind !== 'rule'))
}

function linesOf(row: Row, config: ReceiptConfig, record: PrintRecord): ReceiptLine[] {
  if (row === 'rule') return [{ kind: 'rule' }]
  if (row === 'goods') return tables(config, record.item_info)
  if ('picture' in row)
    return isOn(config, row.flag) && record[row.picture] ? [{ kind: 'picture', source: String(record[row.picture]) }] : []
  if ('text' in row)
    return !row.flags.length || row.flags.some((flag) => isOn(config, flag))
      ? [{ kind: 'text', text: row.text, align: row.text ? 'center' : 'left' }]
      : []

  const [first, second] = row.fields.filter(({ flag }) => isOn(config, flag))
  if (!first || (first.value === 'custom_text' && !config.custom_text) || (first.value === 'settled' && !record.settled)) return []
  const text = ({ label, value, isAmount }: typeof first) =>
    label + (isAmount && isSent(record[value]) ? yuan(record[value] as Money) : String(record[value] ?? ''))
  const own = { title: config.title, custom_text: config.custom_text }[first.value]
  return [
    {
      kind: 'text',
      text: own || text(first),
      size: sizeOf(config, first.flag),
      align: first.align,
      ...(second && { rightText: text(second) }),
    },
  ]
}

function tables(config: ReceiptConfig, lines: PrintLine[]): ReceiptLine[] {
  const [price, fee] = [isOn(config, 'show_price'), isOn(config, 'show_total_fee')]
  const numbers = (total: string, ofPrice: string, ofFee: string) => [total, ...(price ? [ofPrice] : []), ...(fee ? [ofFee] : [])]
  const head: ReceiptGoods = { title: '商品', numbers: numbers('数量', '单价', '小计'), isHead: true }
  const rows = lines.map((line) => ({
    title: titleOf(line),
    numbers: numbers(
      line.type_unit === AUXILIARY_UNIT ? quantityText(line as Parameters<typeof quantityText>[0]) : plain(line.total),
      yuan(line.price),
      yuan(line.total_fee),
    ),
    code: { 1: lineBarcode(line) || String(line.item_barcode ?? ''), 2: line.sku_sn }[Number(config.show_item_code)],
  }))
  const all = lines.length ? [head, ...rows] : []
  const size = Number(config.show_table_size) === 2 ? 2 : 1
  return Array.from({ length: Math.ceil(all.length / ROWS_PER_TABLE) }, (_, index) => ({
    kind: 'goods',
    size,
    rows: all.slice(index * ROWS_PER_TABLE, (index + 1) * ROWS_PER_TABLE),
  }))
}

/** "可口可乐  330ml(箱)" */
function titleOf(line: PrintLine): string {
  const values = [line.mulspec1_value, line.mulspec2_value, line.mulspec3_value].filter(Boolean).join('')
  const unit = chosenUnitName(line)
  return `${line.is_gift === 1 ? GIFT : ''}${line.item_title}  ${values || (specification(line) ?? '')}${unit && `(${unit})`}`
}

/**
 * Returns an address in four lengths: whole, then without province, without city and without district. The server may already
 * have put these names into `receiver_address`.
 */
export function addressesOf(record: object): string[] {
  const { receiver_province, receiver_city, receiver_district, receiver_address } = record as Record<string, string | undefined>
  const region = [receiver_province, receiver_city, receiver_district].map((name) => name ?? '')
  const address = receiver_address ?? ''
  const fullAddress = address.startsWith(region.join('')) ? address : region.join('') + address
  return region.reduce((shorter, name) => [...shorter, shorter.at(-1)!.slice(name.length)], [fullAddress])
}

const DOCUMENT_NAMES: Record<ReceiptType, string> = { order: '订货单', shipBill: '发货单', returnOrder: '退货单' }

/** Returns the values that all receipts compute from their record. */
export function sumsOf(type: ReceiptType, record: PrintRecord) {
  const amount = (field: string) => money(record[field])
  const title = String(record.title || record.company_name || '')
  const discountTotal = add(amount('discount_money'), amount('integral_money'), amount('coupon_money'), amount('order_reduction_money'))
  const isKnown = ['total_payed', 'paid_money', 'unpaid_money'].every((field) => isSent(record[field])) && !(Number(record.status) < 0)
  const settled = subtract(amount('total_payed'), add(amount('paid_money'), amount('unpaid_money')))
  return {
    title: title.endsWith('单') ? title : title + DOCUMENT_NAMES[type],
    date_time: record.date_time || now(),
    receiver_address: addressesOf(record)[0],
    discountTotal,
    // Discounts that were granted at payment, and what was paid with returned goods.
    settled: isKnown && compare(settled, 0) > 0 ? settled : undefined,
    // `total_payed` includes the tax, goods and freight alone don't.
    order_money: isSent(record.total_payed) ? add(amount('total_payed'), discountTotal) : add(amount('total_fee'), amount('ship_money')),
    order_total: plain(sum(record.item_info, (line) => quantity(line.total))),
  }
}

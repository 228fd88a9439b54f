import { isZero, plain, quantity } from '@/common/money'
import { AUXILIARY_UNIT, chosenUnitName, lineBarcode } from '@/common/units'
import { GIFT } from '@/features/document/lines/line'
import { counted, total } from '../cells'
import type { PrintLine, PrintRecord } from '../record'

/** Texts that several kinds share, and the conversion of the server's records into `PrintRecord`s. */

export const textByCode =
  (field: string, texts: Record<string, string>, other = '') =>
  (record: PrintRecord) =>
    texts[String(record[field])] ?? other

export const orderStatusWord = textByCode(
  'status',
  { '-20': '已作废', '-10': '已取消', 10: '待审核', 20: '待财务审核', 30: '待发货', 40: '已发货', 50: '已完成' },
  '待审核',
)
export const financeStatusWord = textByCode('finance_status', { '-1': '已取消', 1: '未付款', 2: '部分付款', 3: '已付款' }, '未付款')
export const payStatusWord = textByCode('pay_status', { 1: '现付', 2: '预付', 3: '后付' })

/**
 * Converts a server record for printing. Numbers its lines and gives them the decimals of the document. The lines are changed
 * in place, because copying many of them would take too long.
 */
export function asPrinted(record: Record<string, unknown>, lines: PrintLine[], more: Record<string, unknown> = {}): PrintRecord {
  const item_num_accuracy = Number(record.item_num_accuracy ?? 0)
  for (const [at, line] of lines.entries()) {
    line.index = at + 1
    line.item_num_accuracy = item_num_accuracy
    line.subtotal ??= line.total_fee
    line.barcode = lineBarcode(line)
    if (line.is_gift === 1) line.item_title = GIFT + line.item_title
  }
  return { ...record, ...more, item_num_accuracy, item_info: lines }
}

const AMOUNTS = ['total_fee', 'ship_money', 'discount_money', 'integral_money', 'coupon_money', 'order_reduction_money', 'total_payed']
export const moneyInfo = (record: Record<string, unknown>) => [Object.fromEntries(AMOUNTS.map((field) => [field, record[field]]))]

const PLACE = ['receiver_province', 'receiver_city', 'receiver_district', 'receiver_address']
export const receiverAddress = (record: Record<string, unknown>) => PLACE.map((field) => record[field] ?? '').join('')

/** Returns the sum of all quantities, regardless of their units. */
export const goodsNumber = (record: PrintRecord) => plain(total(record.item_info, counted))

/** Converts weighed goods to their weight, if it is known, for documents that have no room for both the weight and the number of boxes. */
export function inWeight(line: PrintLine): PrintLine {
  if (line.type_unit !== AUXILIARY_UNIT) return line
  return isZero(line.unit_total)
    ? { ...line, unit_name: chosenUnitName(line) }
    : { ...line, type_unit: 1, total: quantity(line.unit_total) }
}

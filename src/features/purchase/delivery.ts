import { add, compare, plain, subtract, yuan, type Quantity } from '@/common/money'
import { chosenUnitName } from '@/common/units'
import type { ArrivingLine } from './purchase.api'

type Counted = { line: ArrivingLine; count: Quantity }

/** Fields to remember of a line, to notice later if more has come in or the line was corrected. */
export const REMEMBERED_FIELDS = ['purchase_item_id', 'item_title', 'sku_name', 'type_unit', 'total', 'price', 'ruku_total'] as const
export type KnownLine = Pick<ArrivingLine, (typeof REMEMBERED_FIELDS)[number]>

const nameOf = ({ item_title, sku_name }: KnownLine) => (sku_name && sku_name !== '无' ? `${item_title} ${sku_name}` : item_title)
const textOf = ({ line, count }: Counted) => `${nameOf(line)} ${plain(count)}${chosenUnitName(line)}`
const byId = (lines: KnownLine[]) => new Map(lines.map((line) => [line.purchase_item_id, line]))

/** Returns the lines of which more has come in since `before`, and how much. */
export function arrivedSince(before: KnownLine[], now: ArrivingLine[]): Counted[] {
  const earlierLines = byId(before)
  return now
    .map((line) => ({ line, count: subtract(line.ruku_total, earlierLines.get(line.purchase_item_id)?.ruku_total) }))
    .filter(({ count }) => compare(count, 0) > 0)
}

/** Describes the lines that were added, removed or changed in quantity, unit or price, as they are now. */
function changesSince(before: KnownLine[], now: ArrivingLine[]): string[] {
  const earlierLines = byId(before)
  const currentLines = byId(now)
  const facts = (line?: KnownLine) => line && [line.type_unit, plain(line.total), plain(line.price)].join()
  return [
    ...now
      .filter((line) => facts(line) !== facts(earlierLines.get(line.purchase_item_id)))
      .map((line) => `${textOf({ line, count: line.total })} ￥${yuan(line.price)}`),
    ...before.filter((line) => !currentLines.has(line.purchase_item_id)).map((line) => `${nameOf(line)} 已删除`),
  ]
}

/**
 * Returns messages for a user who is about to put goods in: a colleague may have put in the same delivery or corrected the purchase.
 * `place`: the name of the purchase's new warehouse, if it has changed.
 */
export function messagesSince(before: KnownLine[], now: ArrivingLine[], place?: string): string[] {
  const changes = [...(place === undefined ? [] : [`入库仓库 ${place || '未指定'}`]), ...changesSince(before, now)]
  const arrived = arrivedSince(before, now).map(textOf)
  return [
    ...(changes.length ? [`采购单已修改：${changes.join('、')}，请核对后再入库`] : []),
    ...(arrived.length ? [`他人刚入库：${arrived.join('、')}，请核对后再入库`] : []),
  ]
}

/** Returns the lines as they will be after `arrival` has come in. */
export const withArrival = (lines: ArrivingLine[], arrival: { purchase_item_id?: number; now: Quantity }[]): ArrivingLine[] =>
  lines.map((line) => ({
    ...line,
    ruku_total: add(line.ruku_total, arrival.find((row) => row.purchase_item_id === line.purchase_item_id)?.now),
  }))

/** Returns a message if a colleague put in goods while this page's request was in flight. The same goods may have been booked twice. */
export function concurrentArrival(expected: ArrivingLine[], now: ArrivingLine[]): string | undefined {
  const arrived = arrivedSince(expected, now).map(textOf)
  return arrived.length ? `他人同时入库了：${arrived.join('、')}，请核对` : undefined
}

/** Lists what is missing from a delivery of all remaining goods: "大白菜 缺3袋". */
export const missingGoods = (rows: (ArrivingLine & { now: Quantity })[]): string[] =>
  rows
    .filter((line) => compare(line.now, line.wait_total) < 0)
    .map((line) => `${nameOf(line)} 缺${plain(subtract(line.wait_total, line.now))}${chosenUnitName(line)}`)

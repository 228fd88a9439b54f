import { expect, test } from 'vitest'
import { specification } from '@/features/document/lines/line'
import { amount, conversion, firstAmount, inUnits, unit, unitCells } from './cells'
import type { Table } from './catalogue'
import { inWeight } from './kinds/common'
import { deliver } from './kinds/deliver'
import { pageRow, remarkRow, wordsRow } from './footers'
import { markup } from './markup'
import type { PrintLine } from './record'

/** Bottles, of which 6 make a pack and 12 a box. */
const bottles = {
  unit_type: 1,
  unit_name: '瓶',
  assist1_unit_id: 2,
  assist1_name: '提',
  assist1_bsoperation: 6,
  assist2_unit_id: 3,
  assist2_name: '箱',
  assist2_bsoperation: 12,
}
/** Meat: in boxes, priced by what they weigh. */
const meat = {
  unit_type: 2,
  unit_name: 'kg',
  assist_unit_id: 4,
  assist_unit_name: '箱',
  type_unit: 4,
  total: 5,
  unit_total: 12.5,
  item_num_accuracy: 2,
}
const line = (fields: object) => ({ item_num_accuracy: 0, ...fields }) as unknown as PrintLine

const received = (line: PrintLine) => `${Number(inWeight(line).total)}${unit(inWeight(line))}`
const ordered = (deliver.elements['deliver.item_info'] as Table).cells.xiaomi

test.each<[string, (line: PrintLine) => unknown, object, string]>([
  ['a quantity with the document’s decimals', amount, { total: 3, item_num_accuracy: 2 }, '3.00'],
  ['weighed goods with their pieces', amount, meat, '12.50(5.00箱)'],
  ['boxes that a warehouse counts without weighing them', amount, { ...meat, assist_unit_name: undefined }, '5.00'],
  ['the unit of a weight', unit, meat, 'kg'],
  ['boxes that came in without being weighed', received, { ...meat, unit_total: undefined, stock_total: 5 }, '5箱'],
  ['what was weighed is never rounded', amount, { ...meat, unit_total: 2.5, item_num_accuracy: 0 }, '2.5(5箱)'],
  ['what was weighed, in its own unit', unitCells.little_unit_name, { ...meat, unit_total: 8.4, item_num_accuracy: 0 }, '8.4(kg)'],
  ['as first ordered, in another unit', firstAmount, { ...bottles, type_unit: 1, original_type_unit: 2, original_total: 2 }, '2(提)'],
  [
    'weighed goods as first ordered',
    firstAmount,
    { ...meat, original_total: 4, original_unit_total: 10, original_type_unit: 4 },
    '10.00(4.00箱)',
  ],
  ['27 bottles', inUnits, { ...bottles, unit_total: 27 }, '2箱3瓶'],
  ['30 bottles', inUnits, { ...bottles, unit_total: 30 }, '2箱1提'],
  ['24 bottles', inUnits, { ...bottles, unit_total: 24 }, '2箱'],
  ['no bottles', inUnits, { ...bottles, unit_total: 0 }, ''],
  ['goods in one unit', inUnits, { unit_type: -1, unit_name: '袋', unit_total: 8 }, '8袋'],
  ['what a pack holds', conversion, { ...bottles, type_unit: 2 }, '1提 ≈ 6瓶'],
  ['3 boxes in bottles', unitCells.little_unit_name, { ...bottles, type_unit: 3, total: 3 }, '36(瓶)'],
  ['3 boxes in packs', unitCells.assist1_name, { ...bottles, type_unit: 3, total: 3 }, '6(提)'],
  ['a unit that the goods don’t have', unitCells.assist_unit_name, { ...bottles, type_unit: 3, total: 3 }, '--'],
  ['pieces of weighed goods', unitCells.assist_unit_name, meat, '5.00(箱)'],
  ['what was ordered', ordered, { total: 2, order_price: 5 }, '10.00'],
  ['what it was billed at', ordered, { total: 2.33, order_price: 5, total_fee: 11.67 }, '11.67'],
  ['61 eggs by the tray', ordered, { ...bottles, type_unit: 2, total: 10.17, unit_total: 61, order_price: 6 }, '61.00'],
  ['a gift', ordered, { total: 2, order_price: 5, is_gift: 1 }, '0.00'],
  ['goods without specifications', specification, { sku_name: '无' }, ''],
])('a printed cell: %s', (_, print, fields, text) => expect(print(line(fields))).toBe(text))

const textOf = (row: { text: string }) =>
  row.text
    .replaceAll('&nbsp;', '')
    .replace(/<td colspan="1"[^>]*>/g, '|')
    .replace(/<td colspan="(\d)"[^>]*>/g, '|$1×')
    .replace(/<[^>]+>/g, '')

test.each([
  [
    'a remark between its label and the sums',
    remarkRow(['index', 'sku_sn', 'item_title', 'unit_name', 'total', 'price'], { total: 3 }, '轻放'),
    '|备注:|2×轻放|本页合计|3|',
  ],
  ['without room for the remark', remarkRow(['index', 'total'], { total: 3 }, '轻放'), '|本页合计|3'],
  ['without room for any label', remarkRow(['total', 'price'], { total: 3 }, '轻放'), '|3|'],
  ['without a column to sum up', remarkRow(['index', 'price'], { total: 3 }, '轻放'), ''],
  ['sums of a page', pageRow(['index', 'item_title', 'total_sum', 'total'], { total: 3, total_sum: '9.99' }), '|本页合计||9.99|3'],
  [
    'words that are rounded before',
    wordsRow(['index', 'item_title', 'total_sum'], { total_sum: '10.00' }, 9.999),
    '|2×总计(大写): 壹拾元整|10.00',
  ],
])('a printed footer: %s', (_, row, text) => expect(textOf(row)).toBe(text))

test('text is escaped, markup is not', () => {
  expect(markup`<td title="${'"x"'}">${['<b>', markup`<i>${'&'}</i>`]}</td>`.text).toBe(
    '<td title="&quot;x&quot;">&lt;b&gt;<i>&amp;</i></td>',
  )
})

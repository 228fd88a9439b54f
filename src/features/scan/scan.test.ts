// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { lineArithmetic } from '@/common/lineArithmetic'
import { money, multiply, quantity } from '@/common/money'
import type { OpenDocument } from '@/features/document/openDocuments'
import type { DocumentLine } from '@/features/document/lines/line'
import { orderKind } from '@/features/order/order.store'
import { addScanned, withScanned } from './scan'

beforeEach(() => setActivePinia(createPinia()))

const bag = { unit_id: 1, type_unit: 1, name: '袋', bsoperation: quantity(1), price: money(5) }
const box = { unit_id: 2, type_unit: 2, name: '箱', bsoperation: quantity(12), price: money(55) }
const crate = { unit_id: 3, type_unit: 3, name: '托', bsoperation: quantity(480), price: money(2000) }
const goods = {
  item_sku_id: 7,
  item_title: '米',
  unit_type: 1,
  unit_name: '袋',
  purchase_price: money(6),
  cost_price: money(4),
  unit_info: [bag, box],
  barcode: '690',
  unit1_barcode: '1690',
}

const order = { kind: orderKind, head: {}, isStored: false } as OpenDocument
/** A document that has only one line for each specification, whatever its unit. */
const stock = {
  head: {},
  isStored: false,
  kind: {
    entry: {
      offers: (row: typeof goods) => [{ ...row, type_unit: 1, total: quantity(0), price: row.cost_price }],
      lines: lineArithmetic<DocumentLine>({}, (_, unit) => multiply(money(4), unit.bsoperation)),
      edits: {},
    },
  },
} as unknown as OpenDocument
/** A stock count: its lines have no units. */
const count = {
  ...stock,
  kind: { entry: { ...stock.kind.entry, offers: ({ unit_info: _units, ...row }: typeof goods) => [{ ...row, total: quantity(0) }] } },
} as unknown as OpenDocument

const line = (fields: object) => ({ item_sku_id: 7, type_unit: 1, total: 3, price: 4, total_fee: 12, ...fields }) as unknown as DocumentLine
const special = line({ total: 9, price: 1, total_fee: 9, is_bargain: 1 })
const scan = (doc: OpenDocument, documentLines: DocumentLine[], codes: string[], row: object = goods) =>
  codes.reduce((rows, code) => addScanned(rows, row, code, { doc, documentLines, decimals: 2 }), [] as ReturnType<typeof addScanned>)

test.each([
  ['new goods', order, [line({ item_sku_id: 8 })], ['690'], [{ type_unit: 1, total: 1, price: 5, total_fee: 5 }]],
  ['a carton', order, [], ['1690'], [{ type_unit: 2, total: 1, price: 55 }]],
  [
    'a carton beside a bag',
    order,
    [],
    ['690', '1690', '690'],
    [
      { type_unit: 1, total: 2 },
      { type_unit: 2, total: 1 },
    ],
  ],
  ['goods that the order has', order, [line({})], ['690', '690'], [{ total: 4, price: 4, total_fee: 16 }]],
  [
    'goods that it has with units at everybody’s prices',
    order,
    [line({ unit_info: [bag, { ...box, price: money(99) }] })],
    ['690'],
    [{ total: 3, price: 4, unit_info: [{ price: 5 }, { price: 55 }] }],
  ],
  ['goods that it has by the box, found by their name', order, [line({ type_unit: 2, total: 4 })], ['米'], [{ type_unit: 2, total: 4 }]],
  ['goods that it has at a special price only', order, [special], ['690'], [{ total: 1, price: 5, is_bargain: -1 }]],
  [
    'pieces of goods that are ordered by the box or crate only',
    order,
    [line({ type_unit: 2, total: 3 })],
    ['690', '690'],
    [{ type_unit: 2, total: 4 }],
    { unit_info: [box, crate] },
  ],
  ['cartons and a bag into a count', count, [], ['1690', '690', '1690'], [{ total: 25 }]],
  ['a carton into a line of bags', stock, [line({ total: 5 })], ['690', '1690'], [{ type_unit: 1, total: 17, total_fee: 68 }]],
  [
    'a bag into a line of cartons',
    stock,
    [line({ type_unit: 2, total: 2, unit_info: [bag, box] })],
    ['米', '690'],
    [{ type_unit: 1, total: 25, price: 4 }],
  ],
  [
    'a carton into a line of crates',
    stock,
    [line({ type_unit: 3, total: 2 })],
    ['米', '1690'],
    [{ type_unit: 2, total: 81, price: 48 }],
    { unit_info: [bag, box, crate] },
  ],
])('scanning %s', (_, doc, documentLines, codes, lines, row?: object) =>
  expect(scan(doc, documentLines, codes, { ...goods, ...row }).map(({ line }) => line)).toMatchObject(lines),
)

test('scanned goods start with their minimum quantity and the price of the scanned unit', () => {
  const [minimum] = scan(order, [], ['690'], { ...goods, unit_type: -1, unit_info: [bag], quantity: 5 })
  expect(minimum.line).toMatchObject({ total: 5, total_fee: 25 })
  const [unpriced] = scan(order, [], ['1690'], { ...goods, unit_info: [bag, { ...box, price: undefined }] })
  expect(unpriced.line).toMatchObject({ price: 72 })
  const [weighed] = scan(order, [], ['690'], { ...goods, unit_name: undefined, unit_type: 2, assist_bsoperation: quantity(12.5) })
  expect(weighed.line).toMatchObject({ type_unit: 4, total: 1, unit_total: 12.5, unit_name: '袋', total_fee: 62.5 })
})

test('scanned goods replace their own line, but not the line with the special price', () => {
  const documentLines = [special, line({}), line({ item_sku_id: 8 })]
  const lines = withScanned(documentLines, scan(order, documentLines, ['690', '690']), orderKind.entry.keyOf as never)
  expect(lines.map(({ item_sku_id, total, is_bargain }) => [item_sku_id, total, is_bargain === 1])).toEqual([
    [7, 9, true],
    [8, 3, false],
    [7, 4, false],
  ])
  // A stored document may have the same goods from two batches.
  const batches = [line({ inventory_batch_id: 1 }), line({ inventory_batch_id: 2 }), line({ item_sku_id: 8 })]
  expect(withScanned(batches, scan(stock, batches, ['690', '690'])).map((row) => [row.inventory_batch_id, row.total])).toEqual([
    [2, 4],
    [1, 3],
    [undefined, 3],
  ])
})

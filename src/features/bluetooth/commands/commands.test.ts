import { expect, test } from 'vitest'
import { sortingLabel } from '../label/sortingLabel'
import { cpclLabel, cpclReceipt, type LabelItem } from './cpcl'
import { escpos } from './escpos'
import { gbk } from './gbk'
import type { ReceiptGoods, ReceiptLine } from './lines'

const WIDE = { pageSize: 80, count: 48 }
const NARROW = { pageSize: 58, count: 32 }

/** Bytes as text: GBK characters and printable ones as they are, all others as `<1b>`. */
const read = (bytes: Uint8Array) =>
  new TextDecoder('gbk')
    .decode(bytes)
    .replace(/\r\n/g, '↵')
    .replace(/\p{Cc}/gu, (code) => `<${code.charCodeAt(0).toString(16).padStart(2, '0')}>`)

const PLAIN = '<1b>E<00><1d>!<00><1b>a<00>'
const BOLD = '<1b>E<01><1d>!<00><1b>a<00>'
const receipt = (rows: ReceiptGoods[]): ReceiptLine[] => [{ kind: 'goods', rows }]
const HEAD: ReceiptGoods = { title: '商品', numbers: ['数量', '单价', '小计'], isHead: true }
const blanks = (count: number) => ' '.repeat(count)

test('text is encoded in GBK, with question marks for characters that GBK lacks', () => {
  expect([...gbk('订￥A（€😀\u{e5}')]).toEqual([0xb6, 0xa9, 0xa3, 0xa4, 0x41, 0xa3, 0xa8, ...gbk('€'), 0x3f, 0x3f])
})

test.each<[string, ReceiptLine[], { pageSize: number; count: number }, string]>([
  ['a field', [{ kind: 'text', text: '订单编号:DD1' }], WIDE, `${PLAIN}订单编号:DD1↵`],
  ['size and place', [{ kind: 'text', text: '送货单', size: 3, align: 'center' }], WIDE, '<1b>E<00><1d>!<11><1b>a<01>送货单↵'],
  ['40 letters', [{ kind: 'text', text: 'x'.repeat(40) }], NARROW, `${PLAIN}${'x'.repeat(29)}↵${'x'.repeat(11)}↵`],
  ['20 characters', [{ kind: 'text', text: '货'.repeat(20) }], NARROW, `${PLAIN}${'货'.repeat(15)}↵${'货'.repeat(5)}↵`],
  [
    'characters of double width',
    [{ kind: 'text', text: '货'.repeat(20), size: 3 }],
    NARROW,
    `<1b>E<00><1d>!<11><1b>a<00>${'货'.repeat(8)}↵${'货'.repeat(8)}↵${'货'.repeat(4)}↵`,
  ],
  [
    'letters of double width',
    [{ kind: 'text', text: 'x'.repeat(40), size: 3 }],
    WIDE,
    `<1b>E<00><1d>!<11><1b>a<00>${'x'.repeat(23)}↵${'x'.repeat(17)}↵`,
  ],
  ['wide brackets', [{ kind: 'text', text: '（'.repeat(16) }], NARROW, `${PLAIN}${'（'.repeat(15)}↵（↵`],
  ['an empty text', [{ kind: 'text', text: '' }], WIDE, PLAIN],
  ['a remark with a command in it', [{ kind: 'text', text: '备注:小心\n\x1b@轻放' }], WIDE, `${PLAIN}备注:小心↵@轻放↵`],
  ['a pair', [{ kind: 'text', text: '应收:10.00', rightText: '件数:3' }], NARROW, `${PLAIN}应收:10.00${blanks(6)}件数:3↵`],
  [
    'a pair too long for its line',
    [{ kind: 'text', text: '应收:123456789012.00', rightText: '件数:1234567' }],
    NARROW,
    `${PLAIN}应收:123456789012.00↵件数:1234567↵`,
  ],
  ['a rule', [{ kind: 'rule' }], WIDE, `${PLAIN}${'-'.repeat(48)}↵`],
  ['the heads of a table', receipt([HEAD]), WIDE, `${BOLD}商品${blanks(18)}  数量    单价    小计    ↵`],
  [
    'a long title beside its numbers',
    receipt([{ title: '货'.repeat(12), numbers: ['2', '5.00', '10.00'], code: '690' }]),
    WIDE,
    `${BOLD}${'货'.repeat(11)}  2       5.00    10.00   ↵货↵690↵`,
  ],
  [
    'a unit that no longer fits beside its title',
    receipt([{ title: `${'货'.repeat(10)}(箱)`, numbers: ['2', '5.00', '10.00'] }]),
    WIDE,
    `${BOLD}${'货'.repeat(10)}    2       5.00    10.00   ↵(箱)↵`,
  ],
  [
    'large amounts',
    receipt([{ title: '茅台', numbers: ['2', '10000.00', '20000.00'] }]),
    WIDE,
    `${BOLD}茅台${blanks(17)}  2       10000.00 20000.00↵`,
  ],
  [
    'narrow paper',
    receipt([HEAD, { title: '可口可乐', numbers: ['2', '5.00', '10.00'], code: '690' }]),
    NARROW,
    `${BOLD}商品    数量    单价    小计    ↵可口可乐↵690↵${blanks(8)}2       5.00    10.00   ↵`,
  ],
  [
    'numbers wider than the paper',
    receipt([{ title: '鱼', numbers: ['1234.5kg(100箱)', '10000.00', '20000.00'] }]),
    NARROW,
    `${BOLD}鱼↵${blanks(16)}1234.5kg(100箱) ↵${blanks(15)}10000.00 20000.00↵`,
  ],
  ['a barcode', [{ kind: 'barcode', value: '690' }], WIDE, ''],
])('ESC/POS: %s', (_, lines, paper, printed) => {
  expect(read(escpos(lines, paper))).toBe(`<1b>@${printed}<0a><0a>`)
})

test('ESC/POS: a picture is sent as it is', () => {
  const dots = Uint8Array.from({ length: 7200 }, (_, index) => index % 256)
  const bytes = [...escpos([{ kind: 'picture', source: '', dots }], WIDE)]
  expect(bytes.slice(2, 13)).toEqual([0x1b, 0x61, 1, 0x1d, 0x76, 0x30, 0, 30, 0, 240, 0])
  expect(bytes.slice(13, 7213)).toEqual([...dots])
  expect(bytes.slice(7213)).toEqual([0x1b, 0x4a, 3, 0x1b, 0x40, 0x0d, 0x0a, 0x0a, 0x0a])
})

const page = (height: number, width: number, ...commands: string[]) =>
  [`! 0 200 200 ${height} 1`, `PAGE-WIDTH ${width}`, 'ZPROTATE0', 'IN-DOTS', ...commands, 'PRINT', ''].join('↵')
const styled = ['SETBOLD 0', 'SETMAG 1 1', 'LEFT']

test.each<[string, ReceiptLine[], { pageSize: number; count: number }, string]>([
  [
    '60 letters',
    [{ kind: 'text', text: 'x'.repeat(60) }],
    WIDE,
    page(111, 640, ...styled, `T 8 0 0 0 ${'x'.repeat(45)}`, `T 8 0 0 37 ${'x'.repeat(15)}`, 'T 8 0 0 74  ', 'FORM'),
  ],
  [
    'large letters',
    [{ kind: 'text', text: '货'.repeat(8), size: 3 }],
    NARROW,
    page(165, 464, 'SETBOLD 0', 'SETMAG 2 2', 'LEFT', `T 8 0 0 0 ${'货'.repeat(7)}`, 'T 8 0 0 64 货', 'T 8 0 0 128  ', 'FORM'),
  ],
  ['an empty text', [{ kind: 'text', text: '' }], WIDE, page(74, 640, ...styled, 'T 8 0 0 37  ', 'FORM')],
  [
    'a rule ends a page',
    [{ kind: 'rule' }],
    WIDE,
    page(37, 640, ...styled, `T 8 0 0 0 ${'-'.repeat(48)}`) + page(37, 640, 'T 8 0 0 0  ', 'FORM'),
  ],
  [
    'a remark with a command in it',
    [{ kind: 'text', text: '小心\r\nPRINT' }],
    WIDE,
    page(111, 640, ...styled, 'T 8 0 0 0 小心', 'T 8 0 0 37 PRINT', 'T 8 0 0 74  ', 'FORM'),
  ],
  [
    'a tall table',
    [{ kind: 'goods', size: 2, rows: [HEAD, { title: '可乐', numbers: ['2', '5.00', '10.00'] }] }],
    WIDE,
    page(
      101,
      640,
      'SETBOLD 1',
      'SETMAG 1 2',
      'LEFT',
      `T 8 0 0 0 商品${blanks(18)}  数量    单价    小计    `,
      `T 8 0 0 51 可乐${blanks(18)}  2       5.00    10.00   `,
    ) + page(37, 640, 'T 8 0 0 0  ', 'FORM'),
  ],
  [
    'a picture',
    [{ kind: 'picture', source: '', dots: new Uint8Array(7200).fill(0x0f) }],
    WIDE,
    page(250, 640, 'LEFT', `EG 30 240 168 0 ${'0f'.repeat(7200)}`) + page(37, 640, 'T 8 0 0 0  ', 'FORM'),
  ],
])('CPCL receipt: %s', (_, lines, paper, printed) => {
  expect(read(cpclReceipt(lines, paper))).toBe(printed)
})

test.each<[string, LabelItem, string[]]>([
  ['a text is cut where the label ends', { text: 'x'.repeat(40) }, [...styled, `T 8 0 0 16 ${'x'.repeat(30)}`]],
  ['so are characters', { text: '货'.repeat(20) }, [...styled, `T 8 0 0 16 ${'货'.repeat(15)}`]],
  ['and large ones sooner', { text: 'x'.repeat(40), size: 3 }, ['SETBOLD 0', 'SETMAG 2 2', 'LEFT', `T 8 0 0 16 ${'x'.repeat(15)}`]],
  ['one with a height is not', { text: 'x'.repeat(40), height: 40, left: 10.2, top: 50 }, [...styled, `T 8 0 10 50 ${'x'.repeat(40)}`]],
  ['a line break is a blank', { text: '轻放\nPRINT\x00' }, [...styled, 'T 8 0 0 16 轻放 PRINT']],
  ['a barcode has its number below', { text: '690123', isBarcode: true }, [...styled, 'B 128 1 1 62 0 16 690123', 'T 8 0 0 84 690123']],
])('CPCL label: %s', (_, item, commands) => {
  const next = { text: '后', top: 200 }
  const printed = read(cpclLabel({ width: 400, height: 240, offset: 16, items: [item, next] }))
  expect(printed).toBe(
    [
      '! 16 200 200 240 1',
      'PAGE-WIDTH 400',
      'ZPROTATE0',
      'IN-DOTS',
      'NW',
      ...commands,
      ...styled,
      'T 8 0 0 200 后',
      'FS',
      'FORM',
      'PRINT',
      '',
    ].join('↵'),
  )
})

test('the sorting label has the fields that are switched on, in their order', () => {
  const field = (name: string, showLabel: number, size: 1 | 3, draggable = true) => ({
    field: name,
    label: name.toUpperCase(),
    showLabel,
    size,
    draggable,
  })
  const shop_print_config = [
    field('total', 1, 3),
    field('remark', 1, 1, false),
    field('barcode_name', 1, 1),
    field('name', 0, 1),
    field('gone', 1, 1),
  ]
  expect(
    sortingLabel({ paperSettings: 2, shop_print_config }, { total: 2.5, remark: '辣', barcode_name: '69', name: '白菜', gone: null }),
  ).toEqual({
    width: 480,
    height: 320,
    offset: 16,
    items: [
      { text: 'TOTAL:2.5', size: 3 },
      { text: '69', isBarcode: true },
      { text: '白菜', size: 1 },
      { text: 'GONE:', size: 1 },
    ],
  })
})

test('long names on a sorting label wrap only if all fields still fit, goods before customers', () => {
  const title = '去皮前腿肉（热鲜，当日凌晨屠宰，去骨去皮修整）'
  const customer = '城东第三实验小学食堂（北门收货，七点前）'
  const config = (...fields: string[]) => ({
    paperSettings: 1,
    shop_print_config: fields.map((field) => ({ field, label: '', showLabel: -1, size: 1 as const, draggable: true })),
  })
  const printed = (...fields: string[]) =>
    read(cpclLabel(sortingLabel(config(...fields), { item_title: title, wholesaler_name: customer, order_sn: 'DD1' })))
      .split('↵')
      .filter((command) => command.startsWith('T 8'))
      .map((command) => command.split(' ').slice(3))
      .map(([, top, ...text]) => [Number(top), text.join(' ')])
  const below = ['order_sn', 'order_sn', 'order_sn']

  expect(printed('wholesaler_name', 'item_title', 'order_sn')).toEqual([
    [16, customer.slice(0, 15)],
    [53, customer.slice(15)],
    [90, title.slice(0, 15)],
    [127, title.slice(15)],
    [164, 'DD1'],
  ])
  expect(printed('wholesaler_name', 'item_title', ...below).map(([, text]) => text)).toEqual([
    customer.slice(0, 15),
    title.slice(0, 15),
    title.slice(15),
    'DD1',
    'DD1',
    'DD1',
  ])
  expect(printed('wholesaler_name', 'item_title', 'order_sn', ...below).map(([, text]) => text)).toEqual([
    customer.slice(0, 15),
    title.slice(0, 15),
    'DD1',
    'DD1',
    'DD1',
    'DD1',
  ])
})

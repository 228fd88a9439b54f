import type { TemplateType } from '@/features/print/print.api'
import { builtIn, type Panel, type PlacedOptions } from '@/features/print/template'

type Elements = Parameters<typeof builtIn>[1]
type Columns = Parameters<typeof builtIn>[2]

/** Returns a sheet of the shop's own: the built-in one on other paper and with other styles. */
function panel(
  prefix: string,
  paper: Partial<Panel>,
  elements: Elements,
  columns: Columns,
  looks: Record<string, Partial<PlacedOptions>> = {},
): Panel {
  const [sheet] = builtIn(prefix, elements, columns).panels
  const printElements = sheet.printElements.map(({ tid, options }) => ({ tid, options: { ...options, ...looks[tid.split('.')[1]] } }))
  return { ...sheet, ...paper, printElements }
}

const HALF_A4 = { height: 148.5, paperHeader: 15, paperFooter: 400, paperNumberTop: 402 }
const TRIPLICATE = { width: 241, height: 140, paperHeader: 14, paperFooter: 375, paperNumberLeft: 640, paperNumberTop: 378 }

const goods: Columns = {
  index: ['序号', 4],
  item_title: ['商品名称', 18],
  sku_name: ['规格', 8],
  total: ['数量', 8],
  unit_name: ['单位', 5],
}
const priced: Columns = { ...goods, price: ['单价', 7], subtotal: ['小计', 9], remark: ['备注', 8] }
const plainTitle = { title: { backgroundColor: 'transparent', fontSize: 16 } }

const withCodes = panel(
  'order',
  { paperHeader: 20, paperFooter: 805 },
  [
    ['company_logo', 24, 16, 44, 44],
    ['title', 80, 24, 435],
    ['qr_code', 528, 16, 44, 44],
    ['order_sn', 24, 72, 160],
    ['created', 216, 72, 160],
    ['order_serial_number', 442, 66, 130, 20],
    ['name', 24, 90, 350],
    ['mobile', 442, 90, 130],
    ['receiver_address', 24, 108, 540],
    ['order_field_2', 24, 126, 200],
    ['item_info', 24, 146, 548, 90],
    ['rmb', 24, 246, 300],
    ['total_payed', 442, 246, 130],
    ['agent', 24, 264, 150],
    ['date_time', 216, 264, 180],
    ['wechat_share_code', 500, 266, 72, 72],
  ],
  {
    index: ['序号', 4],
    item_cover: ['图片', 7],
    item_title: ['商品名称', 16],
    sku_name: ['规格', 7],
    total: ['数量', 7],
    unit_name: ['单位', 5],
    price: ['单价', 7],
    subtotal: ['小计', 8],
    total_weight: ['重量小计', 8],
  },
  { ...plainTitle, order_serial_number: { hideTitle: true, fontSize: 16, fontWeight: '700', textAlign: 'right', lineHeight: 20 } },
)

const triplicate = (prefix: string, customer: string, columns: Columns) =>
  panel(
    prefix,
    TRIPLICATE,
    [
      ['title', 24, 14, 636, 24],
      [customer, 24, 44, 300],
      ['created', 480, 44, 180],
      ['receiver_address', 24, 60, 430],
      ['receiver_mobile', 480, 60, 180],
      ['item_info', 24, 78, 636, 90],
      ['agent', 24, 176, 150],
      ['company_mobile', 240, 176, 180],
      ['company_name', 480, 176, 180],
    ],
    columns,
    { title: { ...plainTitle.title, lineHeight: 24 } },
  )

const forPicking = panel(
  'order',
  HALF_A4,
  [
    ['title', 20, 14],
    ['order_sn', 20, 50, 160],
    ['name', 216, 50, 350],
    ['item_info', 20, 68, 555, 60],
  ],
  goods,
  plainTitle,
)
const forCustomer = panel(
  'order',
  HALF_A4,
  [
    ['title', 20, 14],
    ['order_sn', 20, 50, 160],
    ['name', 216, 50, 350],
    ['item_info', 20, 68, 555, 60],
    ['company_name', 20, 136, 200],
    ['company_mobile', 400, 136, 170],
  ],
  priced,
  plainTitle,
)
forPicking.printElements[3].tid = 'order.item_info1'

export const TEMPLATES: [type: TemplateType, name: string, panels: Panel[]][] = [
  ['order', '销售单（带二维码）', [withCodes]],
  ['order', '三联单 241×140', [triplicate('order', 'name', priced)]],
  ['order', '仓库联＋客户联', [forPicking, forCustomer]],
  [
    'dispatch_bill',
    '配送三联单 241×140',
    [triplicate('deliver_bill', 'wholesaler_name', { ...goods, order_price: ['单价', 7], total_fee: ['小计', 9], remark: ['备注', 8] })],
  ],
  [
    'putin',
    '入库单（带批次）',
    [
      panel(
        'putin',
        {},
        [
          ['title', 20, 14],
          ['stock_sn', 20, 50, 160],
          ['supplier_name', 216, 50, 170],
          ['add_time', 430, 50, 145],
          ['item_info', 20, 68, 555, 60],
          ['rmb', 20, 136, 300],
          ['total_fee', 430, 136, 145],
        ],
        {
          index: ['序号', 4],
          item_title: ['商品名称', 16],
          unit_name: ['单位', 5],
          price: ['进价', 7],
          total: ['数量', 7],
          total_fee: ['小计', 8],
          stock_batch_sn: ['批次', 9],
          maturity_time: ['到期时间', 9],
        },
      ),
    ],
  ],
]

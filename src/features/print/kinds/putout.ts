import { money, plain, yuan } from '@/common/money'
import { printPutoutStorageInfo } from '@/features/stock/print.api'
import { withPrefix, type Cells, type Footer, type PrintElement, type PrintKind } from '../catalogue'
import { amount, counted, total, unit } from '../cells'
import { pageRow, wordsRow } from '../footers'
import { markup } from '../markup'
import { saleputoutNetworkPrint } from '../print.api'
import type { PrintLine } from '../record'
import { builtIn } from '../template'
import { asPrinted, payStatusWord } from './common'

const cells: Cells = { unit_name: unit, total: amount, total_sum: ({ total_fee }) => total_fee ?? 0 }

const footer: Footer = (columns, page, { item_info }) => {
  const fee = (lines: PrintLine[]) => money(total(lines, (line) => line.total_fee))
  const sums = (lines: PrintLine[]) => ({ total: plain(total(lines, counted)), total_sum: yuan(fee(lines)) })
  return markup`${pageRow(columns, sums(page))}${wordsRow(columns, sums(item_info), fee(item_info))}`
}

const shared: Record<string, PrintElement | string> = {
  stock_sn: '出库单号',
  title: '名称',
  created: '出库时间',
  status_name: '出库状态',
  intype_name: '出库类型',
  warehouse_name: '出库仓库',
  remark: '备注',
  wholesaler_sn: '客户编码',
  contact_name: '联系人',
  manage_name: '业务员',
  manage_mobile: '业务员电话',
  pay_status: { label: '结算方式', text: payStatusWord },
  wholesaler_last_receipt: '期末余额',
  wholesaler_remark: '客户备注',
  business_area_name: '业务区域',
  item_info: { cells, footer },
  item_info1: { cells },
  user_name: '收货人',
  user_mobile: '收货电话',
  user_address: '收货地址',
  date_time: '打印时间',
  agent: '操作人',
  buyer_name: '经办人',
}

/** Creates the kind for goods that left a warehouse, for a customer or for another reason. */
const putout = (
  type: 'saleputout' | 'otherputout',
  title: string,
  own: Pick<PrintKind, 'elements' | 'builtIn'>,
  decimals?: number,
): PrintKind => ({
  template: type,
  async load([stock_sn]) {
    const { stock, stock_item } = (await printPutoutStorageInfo({ stock_sn })).data
    return [asPrinted({ ...stock, item_num_accuracy: decimals ?? stock.item_num_accuracy }, stock_item, { title })]
  },
  print: (request, stock_sn) => saleputoutNetworkPrint({ ...request, stock_sn, type }),
  ...own,
})

export const saleputout = putout('saleputout', '销售出库单', {
  elements: withPrefix('saleputout', {
    ...shared,
    order_sn: { label: '关联单号', text: ({ other_sn }) => other_sn },
    wholesaler_name: '客户名称',
    mobile: '联系电话',
    company_name: '公司名称',
    company_address: '公司地址',
  }),
  builtIn: builtIn(
    'saleputout',
    [
      ['title', 18, 12],
      ['stock_sn', 18, 48, 136.5],
      ['created', 216, 48, 142.5],
      ['date_time', 427.5, 48, 144],
      // Elements below the table move down with its last row.
      ['item_info', 16.5, 67.5, 553.5, 85.5],
      ['agent', 15, 160.5, 118.5],
      ['remark', 16.5, 177, 553.5],
    ],
    {
      index: ['序号', 34.21],
      sku_sn: ['商品编码', 67.97],
      item_title: ['商品名称', 123.72],
      sku_name: ['商品规格', 129.09],
      unit_name: ['单位', 42.68],
      total: ['数量', 46.3],
      price: ['单价', 53.02],
      total_sum: ['小计', 53.02],
    },
    { header: 6 },
  ),
})

export const otherputout = putout(
  'otherputout',
  '其他出库单',
  {
    elements: withPrefix('otherputout', shared),
    builtIn: builtIn(
      'otherputout',
      [
        ['title', 18, 12],
        ['stock_sn', 19.5, 48, 136.5],
        ['created', 216, 48, 133.5],
        ['date_time', 433.5, 48, 139.5],
        ['item_info', 19.5, 67.5, 555, 75],
        ['agent', 18, 150, 118.5],
      ],
      {
        index: ['序号', 38.2],
        sku_sn: ['商品编码', 75.91],
        item_title: ['商品名称', 138.16],
        sku_name: ['商品规格', 144.16],
        unit_name: ['单位', 47.66],
        total: ['数量', 51.7],
        price: ['单价', 59.2],
        total_sum: ['小计', 59.2],
      },
      { header: 3, footer: 805 },
    ),
  },
  2,
)

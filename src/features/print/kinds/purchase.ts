import { fixed, isZero, plain, quantity } from '@/common/money'
import { isWeighed } from '@/features/document/lines/line'
import { purchasePrintShow } from '@/features/purchase/print.api'
import { withPrefix, type PrintKind } from '../catalogue'
import { total, unit } from '../cells'
import { remarkRow } from '../footers'
import { purchaseNetworkPrint } from '../print.api'
import type { PrintLine } from '../record'
import { builtIn } from '../template'
import { asPrinted } from './common'

/** "3", or for weighed goods "12.5(5箱)" */
const bought = (line: PrintLine) =>
  isWeighed(line)
    ? `${plain(line.total)}(${plain(quantity(line.assist_total))}${line.assist_unit_name})`
    : isZero(line.total)
      ? ''
      : plain(line.total)

export const purchase: PrintKind = {
  template: 'purchase',
  async load([purchase_sn]) {
    const { data } = await purchasePrintShow({ purchase_sn })
    return data.map(({ purchase, purchase_item }) => asPrinted(purchase, purchase_item, { title: '采购单' }))
  },
  print: (request, purchase_sn) => purchaseNetworkPrint({ ...request, purchase_sn }),
  elements: withPrefix('purchase', {
    purchase_sn: '采购单号',
    title: '名称',
    created: '采购时间',
    true_name: '采购员',
    delivery_time: '交货日期',
    warehouse_name: '采购仓库',
    supplier_name: '供应商',
    remark: '备注',
    mobile: '供应商电话',
    address: '地址',
    phone: '座机',
    item_info: {
      cells: { unit_name: unit, total: bought },
      footer(columns, page, { remark }) {
        const sums = Object.fromEntries(
          ['total', 'ruku_total', 'subtotal'].map((field) => [
            field,
            fixed(
              total(page, (line) => line[field]),
              2,
            ),
          ]),
        )
        return remarkRow(columns, sums, remark)
      },
    },
    company_name: '公司名称',
    company_mobile: '公司电话',
    company_address: '公司地址',
    total_fee: '采购总额',
    other_price: '其他金额',
    unpaid_price: '本单待付金额',
    date_time: '打印时间',
    agent: '操作人',
  }),
  builtIn: builtIn(
    'purchase',
    [
      ['title', 22.5, 16.5],
      ['purchase_sn', 22.5, 55.5, 171],
      ['supplier_name', 223.5, 55.5, 187.5],
      ['created', 429, 55.5, 147],
      ['item_info', 22.5, 76.5, 553.5, 67.5],
      ['other_price', 22.5, 159, 105],
      ['agent', 427.5, 159, 147],
      ['remark', 22.5, 178.5, 552],
    ],
    {
      index: ['序号', 55.35],
      sku_sn: ['商品编码', 110.7],
      item_title: ['商品名称', 110.7],
      sku_name: ['商品规格', 110.7],
      unit_name: ['单位', 110.7],
      total: ['数量', 55.35],
    },
    { header: 7.5 },
  ),
}

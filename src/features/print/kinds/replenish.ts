import { money, multiply, plain, roundMoney, yuan } from '@/common/money'
import { replenishPrintInfo } from '@/features/stock/print.api'
import { withPrefix, type PrintKind } from '../catalogue'
import { total, unit } from '../cells'
import { remarkRow, wordsRow } from '../footers'
import { markup } from '../markup'
import { replenishNetworkPrint } from '../print.api'
import type { PrintLine } from '../record'
import { builtIn } from '../template'
import { asPrinted, inWeight } from './common'

const withSubtotal = (line: PrintLine) => ({ ...line, subtotal: line.total_fee ?? roundMoney(multiply(money(line.price), line.total)) })

export const replenish: PrintKind = {
  template: 'replenish',
  async load([replen_sn]) {
    const { replenish, replenish_item } = (await replenishPrintInfo({ replen_sn })).data
    return [asPrinted(replenish, replenish_item.map(inWeight).map(withSubtotal), { title: '智能补货单' })]
  },
  print: (request, replen_sn) => replenishNetworkPrint({ ...request, replen_sn }),
  elements: withPrefix('replenish', {
    replen_sn: '补货单号',
    title: '名称',
    created: '补货时间',
    supplier_name: '供应商',
    warehouse_name: '补货仓库',
    remark: '备注',
    total_fee: '补货总额',
    other_price: '其他金额',
    item_info: {
      cells: { unit_name: unit },
      footer(columns, page, { item_info, remark }) {
        const [count, fee] = [
          (lines: PrintLine[]) => plain(total(lines, (line) => line.total)),
          (lines: PrintLine[]) => money(total(lines, (line) => line.subtotal)),
        ]
        const sums = remarkRow(columns, { total: count(page), subtotal: plain(fee(page)) }, remark)
        return sums.text
          ? markup`${sums}${wordsRow(columns, { total: count(item_info), subtotal: yuan(fee(item_info)) }, fee(item_info))}`
          : sums
      },
    },
    true_name: '补货员',
    agent: '操作人',
    date_time: '打印时间',
    company_name: '公司名称',
    company_mobile: '公司电话',
    company_address: '公司地址',
  }),
  builtIn: builtIn(
    'replenish',
    [
      ['title', 22.5, 16.5],
      ['replen_sn', 22.5, 54, 171],
      ['supplier_name', 222, 54, 187.5],
      ['created', 424.5, 54, 151.5],
      ['item_info', 21, 73.5, 555, 76.5],
      ['other_price', 19.5, 156, 105],
      ['total_fee', 222, 156, 103.5],
      ['agent', 424.5, 156, 84],
      ['remark', 19.5, 175.5, 556.5],
    ],
    {
      index: ['序号', 42.31],
      sku_sn: ['商品编码', 84.62],
      item_title: ['商品名称', 84.62],
      sku_name: ['商品规格', 84.62],
      unit_name: ['单位', 84.62],
      total: ['数量', 42.31],
      price: ['单价', 42.31],
      subtotal: ['小计(元)', 84.62],
    },
    { header: 6, footer: 808.5 },
  ),
}

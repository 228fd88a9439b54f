import { timeFormat } from '@/common/dates'
import { fixed, money, yuan } from '@/common/money'
import { useUserStore } from '@/features/session/user.store'
import { batchStockPrintInfo, stockPrintInfo } from '@/features/stock/print.api'
import { withPrefix, type PrintKind } from '../catalogue'
import { total, unit } from '../cells'
import { remarkRow } from '../footers'
import { putinNetworkPrint } from '../print.api'
import { builtIn } from '../template'
import { asPrinted, inWeight } from './common'

export const putin: PrintKind = {
  template: 'putin',
  async load(stock_sn) {
    const entries =
      stock_sn.length > 1 ? (await batchStockPrintInfo({ stock_sn })).data : [(await stockPrintInfo({ stock_sn: stock_sn[0] })).data]
    const head = { title: '入库单', agent: useUserStore().manageInfo.info?.true_name, date_time: timeFormat(null, 'yyyy-mm-dd hh:MM:ss') }
    return entries.map(({ stock, stock_item }) => asPrinted(stock, stock_item.map(inWeight), head))
  },
  print: (request, stock_sn) => putinNetworkPrint({ ...request, stock_sn }),
  elements: withPrefix('putin', {
    title: '名称',
    stock_sn: '入库单号',
    other_sn: '关联单号',
    add_time: '入库时间',
    warehouse_name: '入库仓库',
    status_name: '入库状态',
    intype_name: '入库类型',
    supplier_name: '供应商',
    remark: '备注',
    item_info: {
      cells: { unit_name: unit },
      footer: (columns, page, { remark }) =>
        remarkRow(
          columns,
          {
            total: fixed(
              total(page, (line) => line.total),
              2,
            ),
            total_fee: yuan(money(total(page, (line) => line.total_fee))),
          },
          remark,
        ),
    },
    company_name: '公司名称',
    total_fee: { label: '金额合计', text: ({ total_fee }) => yuan(money(total_fee)) },
    rmb: '金额大写合计',
    date_time: '打印时间',
    buyer_name: '经办人',
    agent: '操作人',
  }),
  builtIn: builtIn(
    'putin',
    [
      ['title', 19.5, 16.5],
      ['stock_sn', 19.5, 55.5, 165],
      ['warehouse_name', 255, 55.5, 133.5],
      ['add_time', 430.5, 55.5, 142.5],
      ['item_info', 18, 73.5, 553.5, 61.5],
      ['remark', 19.5, 145.5, 178.5],
      ['agent', 241.5, 145.5, 117],
      ['date_time', 430.5, 145.5, 138],
    ],
    {
      index: ['序号', 39.09],
      sku_sn: ['商品编码', 155.65],
      item_title: ['商品名称', 78.18],
      sku_name: ['商品规格', 78.18],
      unit_name: ['单位', 78.18],
      price: ['进货单价', 85.15],
      total: ['数量', 39.09],
    },
    { header: 6 },
  ),
}

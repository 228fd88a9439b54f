import { momentText } from '@/common/dates'
import { fixed, money, yuan } from '@/common/money'
import { returnOrderPrintInfo } from '@/features/chargeback/print.api'
import { specification } from '@/features/document/lines/line'
import { pictures, withPrefix, type PrintKind } from '../catalogue'
import { amount, counted, inUnits, precise, total, unit } from '../cells'
import { row } from '../footers'
import { returnOrderNetworkPrint } from '../print.api'
import type { PrintRecord } from '../record'
import { builtIn } from '../template'
import { asPrinted, moneyInfo, payStatusWord, receiverAddress, textByCode } from './common'

export const asPrintedReturn = (record: PrintRecord) =>
  asPrinted(record, record.item_info, {
    receiver_address: receiverAddress(record),
    money_info: moneyInfo(record),
    shiped: momentText(record.shiped as string),
  })

export const returnOrder: PrintKind = {
  template: 'returnorder',
  async load([id]) {
    const { data } = await returnOrderPrintInfo({ return_order_id: Number(id) })
    return [asPrintedReturn(data)]
  },
  print: (request, return_order_id) => returnOrderNetworkPrint({ ...request, return_order_id }),
  elements: withPrefix('return_order', {
    return_order_sn: '退货单号',
    title: '退单名称',
    order_sn: '关联单号',
    created: '退单时间',
    remark: '退单备注',
    warehouse_name: '退货仓库',
    salesman_name: '业务员',
    shiped: '发货日期',
    express_sn: '物流单号',
    express_name: '物流公司',
    status: {
      label: '退单状态',
      text: textByCode(
        'status',
        { '-20': '已作废', '-10': '已取消', 10: '待审核', 20: '待发货', 30: '待收货', 40: '已发货', 50: '已完成' },
        '待审核',
      ),
    },

    'order.wholesaler_sn': '客户编码',
    name: '客户名称',
    contact_name: '联系人',
    mobile: '联系电话',
    'order.manage_name': '业务员',
    'order.manage_mobile': '业务员电话',
    pay_status: { label: '结算方式', text: payStatusWord },
    'order.wholesaler_last_receipt': '期末余额',
    'order.wholesaler_remark': '客户备注',
    'order.business_area_name': '业务区域',

    total_fee: '退货金额',
    rmb: '金额大写',
    return_money: '退款金额',
    total_payed: '已退金额',
    item_info: {
      cells: { sku_name: specification, unit_name: unit, unit_change: inUnits, total: amount },
      footer: (columns, page, { item_num_accuracy = 0 }) =>
        row(columns, {
          index: '本页合计',
          total: precise(total(page, counted), item_num_accuracy),
          total_fee: yuan(money(total(page, (line) => line.total_fee))),
          total_weight: fixed(
            total(page, (line) => line.total_weight),
            2,
          ),
        }),
    },
    company_mobile: '公司电话',
    company_name: '公司名称',
    company_address: '公司地址',
    date_time: '打印时间',
    agent: '操作人',
    ...pictures('company_logo'),
  }),
  builtIn: builtIn(
    'return_order',
    [
      ['title', 18, 12],
      ['return_order_sn', 21, 51, 136.5],
      ['created', 433.5, 51, 141],
      ['mobile', 465, 69, 108],
      ['name', 19.5, 70.5, 304.5],
      ['company_address', 18, 91.5, 360],
      ['item_info', 18, 112.5, 556.5, 76.5],
      ['remark', 18, 210, 556.5, 16.5],
    ],
    {
      index: ['序号', 41.11],
      barcode: ['商品条码', 64.62],
      item_title: ['商品名称', 81.83],
      sku_name: ['商品规格', 65.72],
      unit_name: ['单位', 36.63],
      total: ['数量', 39.5],
      price: ['单价', 44.39],
      total_fee: ['小计(元)', 86.06],
      remark: ['备注', 96.63],
    },
  ),
}

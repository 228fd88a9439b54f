import { timeFormat } from '@/common/dates'
import { useUserStore } from '@/features/session/user.store'
import { specification } from '@/features/document/lines/line'
import { batchPrintInfo } from '@/features/shipping/invoiceShip.api'
import { pictures, withPrefix, type Cells, type PrintKind } from '../catalogue'
import { amount, conversion, inUnits, picture, unit } from '../cells'
import { leftCell, pageRow } from '../footers'
import { shipBillNetworkPrint } from '../print.api'
import { builtIn } from '../template'
import { asPrinted, financeStatusWord, goodsNumber, moneyInfo, orderStatusWord, payStatusWord, textByCode } from './common'

const cells: Cells = {
  item_cover: picture,
  sku_name: specification,
  total: amount,
  unit_name: unit,
  unit_change: inUnits,
  transformation: conversion,
}
const splitType = textByCode('split_type', { 1: '按仓库', 2: '按供应商', 3: '按品牌', 4: '按分类' }, '拆单类型')

export const dispatchBill: PrintKind = {
  template: 'dispatch_bill',
  codes: 'deliver_bill',
  changes: 'shipBill',
  async load(ids) {
    const { data } = await batchPrintInfo({ ship_bill_id: ids.map(Number) })
    return data.map((bill) =>
      asPrinted(bill, bill.item_info, {
        title: `${bill.company_name}发货单`,
        date_time: timeFormat(null, 'yyyy-mm-dd hh:MM:ss'),
        money_info: moneyInfo(bill),
      }),
    )
  },
  print: (request, ship_bill_id) => shipBillNetworkPrint({ ...request, ship_bill_id }),
  elements: withPrefix('deliver_bill', {
    order_sn: '订单编号',
    ship_bill_sn: '发货单号',
    created: '下单时间',
    split_value_name: '拆单标记',
    date_time: '打印时间',
    receiver_remark: '订单备注',
    ship_style_name: '配送方式',
    split_type: {
      label: '拆单类型',
      text: (record) =>
        Number(record.split_type) === 5 ? `按${useUserStore().shop?.custom_split_name || '自定义类型'}` : splitType(record),
    },
    status: { label: '订单状态', text: orderStatusWord },
    finance_status: { label: '付款状态', text: financeStatusWord },
    salesman_name: '业务员',
    create_manage_name: '下单人',
    agent: '操作人',
    title: '名称',

    receiver_name: '收货人',
    receiver_mobile: '收货电话',
    receiver_address: '收货地址',
    wholesaler_sn: '客户编码',
    wholesaler_name: '客户名称',
    contact_name: '联系人',
    mobile: '联系电话',
    salesman_mobile: '业务员电话',
    pay_status: { label: '结算方式', text: payStatusWord },
    wholesaler_last_receipt: '期末余额',
    wholesaler_remark: '客户备注',
    business_area_name: '业务区域',

    item_info: { cells, footer: (columns, _, record) => pageRow(columns, { total: goodsNumber(record) }, leftCell('总计:')) },
    item_info1: { cells },
    goods_number: { label: '发货商品数量合计', text: goodsNumber },
    company_address: '公司地址',
    company_name: '公司名称',
    company_mobile: '公司电话',
    ...pictures('company_logo', 'qr_code', 'mini_qr_code', 'alipay_qrcode', 'wechat_pay_qrcode'),
  }),
  builtIn: builtIn(
    'deliver_bill',
    [
      ['title', 21, 12],
      ['order_sn', 21, 48, 178.5],
      ['wholesaler_name', 21, 66, 166.5],
      ['receiver_name', 228, 66, 109.5],
      ['receiver_mobile', 406.5, 66, 132],
      ['receiver_address', 21, 85.5, 430.5],
      ['item_info', 21, 106.5, 555, 57],
      ['agent', 420, 177, 82.5],
    ],
    {
      index: ['序号', 17.5],
      sku_sn: ['商品编码', 57.14],
      barcode: ['商品条码', 57.14],
      item_title: ['商品名称', 42.16],
      sku_name: ['商品规格', 43.84],
      total: ['订购数量', 26.02],
      unit_name: ['订购单位', 26.01],
      order_price: ['订购单价', 35.02],
      remark: ['订单商品备注', 40],
    },
    { header: 7.5 },
  ),
}

import { divide, isZero, money, multiply, plain, roundMoney, yuan } from '@/common/money'
import { AUXILIARY_UNIT, baseUnits } from '@/common/units'
import { shipPrintInfo } from '@/features/order/print.api'
import { pictures, withPrefix, type Cells, type PrintKind } from '../catalogue'
import { amount, conversion, counted, firstAmount, inUnits, picture, total, unit, unitCells } from '../cells'
import { wordsRow } from '../footers'
import { orderShipNetworkPrint } from '../print.api'
import type { PrintLine } from '../record'
import { builtIn } from '../template'
import { asPrinted, goodsNumber, payStatusWord } from './common'

/**
 * Returns what a line was sold for. If the server doesn't say, it is computed from the quantity in base units, because the
 * quantity in a larger unit is rounded.
 */
function orderAmount(line: PrintLine) {
  if (line.is_gift === 1) return money(0)
  if (!isZero(line.total_fee)) return money(line.total_fee)
  const usesBaseUnits = line.type_unit !== AUXILIARY_UNIT && !isZero(line.unit_total)
  return roundMoney(multiply(money(line.order_price), usesBaseUnits ? divide(line.unit_total, baseUnits(line)) : counted(line)))
}

const cells: Cells = {
  item_cover: picture,
  original_total: firstAmount,
  unit_name: unit,
  unit_change: inUnits,
  total: amount,
  xiaomi: (line) => yuan(orderAmount(line)),
  little_unit_name: unitCells.little_unit_name,
  transformation: conversion,
}

/** One delivery: the goods of an order that were shipped together. */
export const deliver: PrintKind = {
  template: 'deliver',
  codes: 'deliver',
  async load([order_id], { order_ship_id }) {
    const { data } = await shipPrintInfo({ order_id: Number(order_id), order_ship_id })
    return [asPrinted(data, data.order_ship_list, { title: '发货单' })]
  },
  print: (request, _, { order_ship_id }) => orderShipNetworkPrint({ ...request, order_ship_id }),
  elements: withPrefix('deliver', {
    order_sn: '订单号',
    title: '名称',
    stock_sn: '出库单号',
    ship_bill_sn: '发货单号',
    created: '出库时间',
    ship_time: '发货时间',
    warehouse_name: '仓库',
    salesman_name: '业务员',
    receiver_remark: '订单备注',
    wholesaler_sn: '客户编码',
    wholesaler_name: '客户名称',
    contact_name: '联系人',
    wholesaler_mobile: '联系方式',
    manage_name: '业务员',
    manage_mobile: '业务员电话',
    pay_status: { label: '结算方式', text: payStatusWord },
    wholesaler_last_receipt: '期末余额',
    wholesaler_remark: '客户备注',
    business_area_name: '业务区域',

    item_info: {
      cells,
      footer(columns, _, record) {
        const all = total(record.item_info, orderAmount)
        return wordsRow(
          columns,
          { total: goodsNumber(record), xiaomi: plain(all), total_weight: plain(total(record.item_info, (line) => line.total_weight)) },
          all,
          '总计: ',
        )
      },
    },
    item_info1: { cells },

    express_name: '物流名称',
    express_sn: '物流单号',
    ship_style_name: '配送方式',
    ship_money: '运费',
    deliver_name: '发货人',
    deliver_mobile: '发货电话',
    deliver_remark: '发货备注',
    receiver_name: '收货人',
    receiver_mobile: '收货电话',
    receiver_address: '收货地址',
    company_address: '公司地址',
    company_name: '公司名称',
    company_mobile: '公司电话',
    date_time: '打印时间',
    agent: '操作人',
    'deliver_bill.goods_number': { label: '发货商品数量合计', text: goodsNumber },
    ...pictures('company_logo', 'qr_code', 'mini_qr_code'),
  }),
  builtIn: builtIn(
    'deliver',
    [
      ['title', 21, 12],
      ['order_sn', 21, 48, 178.5],
      ['warehouse_name', 228, 48, 151.5],
      ['ship_time', 406.5, 48, 169.5],
      ['wholesaler_name', 21, 66, 166.5],
      ['receiver_name', 228, 66, 109.5],
      ['receiver_mobile', 406.5, 66, 132],
      ['receiver_address', 21, 85.5, 430.5],
      ['item_info', 21, 106.5, 555, 57],
      ['deliver_mobile', 229.5, 177, 132],
      ['agent', 420, 177, 82.5],
      ['deliver_name', 22.5, 178.5, 115.5],
      ['deliver_remark', 22.5, 198, 250.5],
    ],
    {
      index: ['序号', 17.5],
      sku_sn: ['商品编码', 57.14],
      item_title: ['商品名称', 42.16],
      sku_name: ['商品规格', 43.84],
      unit_name: ['单位', 26.01],
      total: ['数量', 26.02],
      order_price: ['订货价', 35.02],
      xiaomi: ['订货金额', 48.99],
      remark: ['备注', 40],
      stock_batch_sn: ['批次号', 46.01],
      production_time: ['生产日期', 52.12],
      shelf_life: ['保质期', 57.59],
      maturity_time: ['到期日期', 57.59],
    },
    { header: 7.5 },
  ),
}

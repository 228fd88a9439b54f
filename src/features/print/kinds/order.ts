import { add, compare, divide, fixed, isZero, money, multiply, quantity, subtract, yuan } from '@/common/money'
import { specification } from '@/features/document/lines/line'
import { orderNetworkPrint } from '../print.api'
import { printInfo, type PrintedOrder } from '@/features/order/print.api'
import {
  amount,
  conversion,
  counted,
  firstAmount,
  inUnits,
  picture,
  precise,
  total,
  totalIn,
  unit,
  UNIT_COLUMNS,
  unitCells,
} from '../cells'
import { pictures, withPrefix, type Cells, type Footer, type PrintKind } from '../catalogue'
import { cell, inWords, leftCell, row } from '../footers'
import { markup } from '../markup'
import type { PrintLine, PrintRecord } from '../record'
import { builtIn } from '../template'
import { asPrinted, financeStatusWord, moneyInfo, orderStatusWord, payStatusWord, receiverAddress } from './common'

const originalTotal = (line: PrintLine) => multiply(money(line.original_price), counted(line))

const cells: Cells = {
  sku_name: specification,
  item_cover: picture,
  original_total: firstAmount,
  unit_name: unit,
  unit_change: inUnits,
  total: amount,
  original_price_total: (line) => (line.original_price === undefined ? '' : yuan(originalTotal(line))),
  discount_rate: ({ price, original_price }) =>
    isZero(original_price) || price === undefined ? '' : yuan(divide(multiply(price, 100), quantity(original_price))),
  retail_price: ({ retail_price, sunit_name }) => (sunit_name ? `${(retail_price as string) ?? ''}/${sunit_name as string}` : ''),
  transformation: conversion,
  ...unitCells,
}

const discount = (record: PrintRecord) =>
  yuan(add(...['discount_money', 'integral_money', 'coupon_money', 'order_reduction_money'].map((field) => money(record[field]))))

const sums = (lines: PrintLine[], { item_num_accuracy = 0 }: PrintRecord) => ({
  total: precise(total(lines, counted), item_num_accuracy),
  original_price_total: yuan(money(total(lines, originalTotal))),
  total_weight: fixed(
    total(lines, (line) => line.total_weight),
    2,
  ),
  subtotal: yuan(money(total(lines, (line) => line.subtotal))),
  ...Object.fromEntries(
    UNIT_COLUMNS.map((field, at) => [
      field,
      fixed(
        total(lines, (line) => totalIn(line, at + 1)),
        2,
      ),
    ]),
  ),
})

const pageSums: Footer = (columns, page, record) => row(columns, { index: '本页合计', ...sums(page, record) })

/** The row with the order's total, also in words in the columns before the first sum. */
const grandTotal: Footer = (columns, _, record) => {
  const all: Record<string, unknown> = { ...sums(record.item_info, record), subtotal: yuan(money(record.total_payed)) }
  const first = columns.findIndex((field) => field in all)
  const leading = first < 0 ? columns : columns.slice(0, first)
  const words = columns.find((field) => field !== 'index' && !(field in all))
  return markup`<tr>${columns.map((field) => {
    if (field === 'index') return cell('总计')
    if (field === words)
      return leftCell(markup`&nbsp;大写:${inWords(record.total_payed)}`, Math.max(1, leading.filter((other) => other !== 'index').length))
    return leading.includes(field) ? '' : cell(all[field])
  })}</tr>`
}

/** Returns the tax: the part of the total (before discounts) that is neither goods nor freight. */
const tax = (record: PrintRecord) =>
  subtract(add(money(record.total_payed), money(discount(record))), add(money(record.total_fee), money(record.ship_money)))

const charges: Footer = ({ length }, _, record) => {
  const half = Math.floor((length - 1) / 2)
  const taxed = compare(tax(record), 0) > 0 && markup`<span>税费:${yuan(tax(record))}</span>`
  const sums = markup`<div class="apart"><span>运费:${record.ship_money ?? 0}</span>${taxed || ''}<span>优惠合计:${discount(record)}</span></div>`
  return markup`<tr>${cell('备注')}${half ? cell(record.receiver_remark, half) : ''}${length > 1 ? cell(sums, length - 1 - half) : ''}</tr>`
}

const rows =
  (...footers: Footer[]): Footer =>
  (...page) =>
    markup`${footers.map((footer) => footer(...page))}`

export const asPrintedOrder = (record: PrintedOrder) =>
  asPrinted(record, record.item_info, {
    order_serial_number: record.order_serial_number && `#${record.order_serial_number}`,
    receiver_address: receiverAddress(record),
    money_info: moneyInfo(record),
  })

export const order: PrintKind = {
  template: 'order',
  codes: 'order',
  changes: 'order',
  async load(ids) {
    const { data } = await printInfo({ order_id: ids.length > 1 ? ids.map(Number) : Number(ids[0]) })
    return data.map(asPrintedOrder)
  },
  print: (request, order_id) => orderNetworkPrint({ ...request, order_id }),
  elements: withPrefix('order', {
    order_sn: '订单号',
    title: '订单名称',
    created: '下单时间',
    order_serial_number: '订单序号',
    accounting_date: '记账日期',
    receiver_remark: '订单备注',
    status: { label: '订单状态', text: orderStatusWord },
    finance_status: { label: '付款状态', text: financeStatusWord },

    wholesaler_sn: '客户编码',
    name: '客户名称',
    contact_name: '联系人',
    mobile: '联系电话',
    manage_name: '业务员',
    manage_mobile: '业务员电话',
    pay_status: { label: '结算方式', text: payStatusWord },
    wholesaler_last_receipt: '期末余额',
    wholesaler_remark: '客户备注',
    business_area_name: '业务区域',

    item_info: { cells, footer: rows(pageSums, grandTotal, charges) },
    item_info1: { cells },
    // This table sums up weighed goods by the number of boxes, not by weight.
    item_info2: {
      cells,
      footer: (columns, page, record) =>
        row(columns, {
          index: '本页合计',
          ...sums(page, record),
          total: precise(
            total(page, (line) => line.total),
            record.item_num_accuracy,
          ),
        }),
    },
    item_info3: { cells, footer: grandTotal },
    item_info4: { cells, footer: rows(pageSums, grandTotal) },
    money_info: {
      rows: 'money_info',
      cells: {},
      footer: ({ length }, _, record) =>
        markup`<tr>${cell('总计大写')}${length > 1 ? cell(inWords(record.total_payed), length - 1) : ''}</tr>`,
    },

    total_payed: '订单总计',
    rmb: '总计大写',
    total_fee: '商品总计',
    discount_money: { label: '优惠合计', text: discount },
    paid_money: '已付金额',
    unpaid_money: '未付金额',

    ship_style_name: '配送方式',
    ship_money: '运费',
    receiver_name: '收货人',
    receiver_mobile: '收货电话',
    receiver_address: '收货地址',
    consignee_name: '提货人',
    consignee_mobile: '提货人电话',
    carry_name: '自提点名称',
    ship_mode: { label: '配送模式', text: ({ ship_mode }) => ['', '配送模式', '自提模式'][Number(ship_mode)] },

    company_address: '公司地址',
    company_name: '公司名称',
    company_mobile: '公司电话',
    date_time: '打印时间',
    agent: '操作人',
    create_manage_name: '下单人',
    item_count: '商品数量合计',
    ...pictures('alipay_qrcode', 'wechat_pay_qrcode', 'company_logo', 'qr_code', 'mini_qr_code', 'wechat_share_code', 'mini_share_qrcode'),
  }),
  builtIn: builtIn(
    'order',
    [
      ['title', 18, 12],
      ['order_sn', 19.5, 48, 136.5],
      ['created', 216, 48, 133.5],
      ['date_time', 442.5, 48, 132],
      ['name', 19.5, 67.5, 136.5],
      ['contact_name', 216, 67.5, 135],
      ['mobile', 442.5, 67.5, 132],
      ['receiver_name', 19.5, 85.5, 139.5],
      ['receiver_mobile', 217.5, 85.5, 138],
      ['receiver_address', 18, 103.5, 360],
      ['item_info', 15, 118.5, 556.5, 105],
      ['manage_name', 264, 231, 111],
      ['manage_mobile', 439.5, 231, 130.5],
      ['agent', 15, 232.5, 118.5],
      ['company_name', 15, 250.5, 195],
      ['company_mobile', 264, 250.5, 114],
      ['company_address', 15, 268.5, 363],
    ],
    {
      index: ['序号', 21.91],
      sku_sn: ['商品编码', 36.82],
      item_title: ['商品名称', 64.08],
      sku_name: ['商品规格', 41.07],
      unit_name: ['单位', 27.07],
      total: ['数量', 27.41],
      price: ['单价(元)', 28.66],
      subtotal: ['小计(元)', 37.07],
      remark: ['备注', 27.82],
    },
  ),
}

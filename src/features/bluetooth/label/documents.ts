import { chosenOptions, type CustomField, type FieldValue } from '@/features/fields/field'
import { printInfo } from '@/features/order/print.api'
import type { PrintLine } from '@/features/print/record'
import type { TemplateType } from '@/features/print/print.api'
import { purchasePrintShow } from '@/features/purchase/print.api'
import { batchPrintInfo } from '@/features/shipping/invoiceShip.api'
import { transferPrintInfo } from '@/features/stock/print.api'
import type { Captions } from './labelTemplate'

type Head = Record<string, unknown>

/** A kind of document whose lines get labels. */
interface DocumentLabels {
  template: TemplateType
  /** storage key of the last print's settings */
  storage: string
  load: (id: string) => Promise<{ head: Head; lines: PrintLine[] }>
  /** Fields that the labels take from the document instead of the line. */
  fromHead: string[]
  captions: Captions
}

const receiver = { receiver_name: '收货人:', receiver_address: '收货地址:', receiver_mobile: '收货电话:' }
const region = ['receiver_province', 'receiver_city', 'receiver_district']
/** Fields that some servers send with each line instead of with the document. */
export const LINE_OR_DOCUMENT_FIELDS = ['order_sn', 'split_type', ...region]

/** By the `type` in the query of the label page: 1 = order, 2 = shipping bill, 3 = purchase, 4 = transfer. */
export const LABELLED_DOCUMENTS: Record<number, DocumentLabels> = {
  1: {
    template: 'order_label',
    storage: 'orderPrintSetting',
    async load(id) {
      const [head] = (await printInfo({ order_id: Number(id) })).data
      return { head, lines: head.item_info }
    },
    fromHead: ['order_sn', 'receiver_remark', 'name', 'created', ...Object.keys(receiver), ...region],
    captions: {
      item_title: '商品名称:',
      sku_name: '商品规格:',
      unit_name: '下单单位:',
      total: '下单数量:',
      remark: '商品备注:',
      order_sn: '订单号:',
      receiver_remark: '订单备注:',
      name: '客户名称:',
      created: '下单时间:',
      ...receiver,
      barcode: '商品条码:',
      sku_sn: '商品编码:',
      price: '下单单价:',
    },
  },
  2: {
    template: 'invoice_label',
    storage: 'invoicePrintSetting',
    async load(id) {
      const [head] = (await batchPrintInfo({ ship_bill_id: [Number(id)] })).data
      return { head, lines: head.item_info }
    },
    fromHead: [
      'order_sn',
      'wholesaler_name',
      'split_type',
      'split_value_name',
      'created',
      'ship_bill_sn',
      ...Object.keys(receiver),
      ...region,
    ],
    captions: {
      item_title: '商品名称:',
      sku_name: '商品规格:',
      barcode: '商品条码:',
      sku_sn: '商品编码:',
      unit_name: '发货单位:',
      total: '发货数量:',
      ship_bill_sn: '发货单号:',
      wholesaler_name: '客户名称:',
      ...receiver,
      split_value_name: '拆单标记:',
      order_sn: '订单号:',
      created: '下单时间:',
      supplier_name: '供应商名称:',
      my_print_time: '打印时间:',
    },
  },
  3: {
    template: 'purchase_label',
    storage: 'purchasePrintSetting',
    async load(purchase_sn) {
      const [{ purchase, purchase_item }] = (await purchasePrintShow({ purchase_sn })).data
      return { head: purchase, lines: purchase_item }
    },
    fromHead: ['supplier_name', 'warehouse_name', 'accounting_date', 'remark', 'purchase_sn'],
    captions: {
      item_title: '商品名称:',
      sku_name: '商品规格:',
      unit_name: '采购单位:',
      total: '采购数量:',
      price: '采购单价:',
      supplier_name: '供应商:',
      accounting_date: '交货日期:',
      warehouse_name: '仓库:',
      remark: '采购备注:',
      barcode: '商品条码:',
      sku_sn: '商品编码:',
      purchase_sn: '采购单号:',
    },
  },
  4: {
    template: 'allot_label',
    storage: 'allotPrintSetting',
    async load(transfer_sn) {
      const { transfer, transfer_item } = (await transferPrintInfo({ transfer_sn })).data
      return { head: transfer, lines: transfer_item }
    },
    fromHead: [
      'transfer_sn',
      'in_warehouse_name',
      'out_warehouse_name',
      'in_stock_sn',
      'out_stock_sn',
      'in_stock_time',
      'add_time',
      'remark',
    ],
    captions: {
      item_title: '商品名称:',
      sku_name: '商品规格:',
      unit_name: '商品单位:',
      barcode: '商品条码:',
      sku_sn: '商品编码:',
      transfer_sn: '调拨单号:',
      in_warehouse_name: '入库仓库:',
      out_warehouse_name: '出库仓库:',
      in_stock_total: '调拨入库数量:',
      total: '调拨出库数量:',
      out_stock_sn: '出库单号:',
      add_time: '出库时间:',
      in_stock_sn: '入库单号:',
      in_stock_time: '入库时间:',
      remark: '调拨备注:',
    },
  },
}

// ——— the shop's own fields ———

export const captionsOf = (fields: CustomField[]): Captions =>
  Object.fromEntries(fields.map(({ field_key, field_name }) => [field_key, `${field_name}:`]))

/** Returns the values of custom fields as text. Choices are given by their names. */
export const textsOf = (fields: CustomField[], values: Record<string, unknown>) =>
  Object.fromEntries(
    fields.map((field) => {
      const value = values[field.field_key] as FieldValue | undefined
      return [
        field.field_key,
        field.field_type === 3 || field.field_type === 4
          ? chosenOptions(field, value)
              .map(({ name }) => name)
              .join(',')
          : value,
      ]
    }),
  )

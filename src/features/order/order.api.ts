import { blankField, blankLine } from '@/features/goods/blank.api'
import type { Money } from '@/common/money'
import type { CustomerAddress, InvoiceHeader } from '@/features/customer/customer'
import type { CustomField, FieldValues } from '@/features/fields/field'
import type { GoodsSku } from '@/features/goods/goods'
import type { ExportTask } from '@/features/session/base.api'
import { get, post, readByPost, type Paging, type Rows } from '@/kit/request'
import type { BargainGoods, DeliveryStyle, Order, OrderInvoice, OrderLine, OrderRow, PricedLines, Receiver } from './order'
import type { ShipMode } from './status'

/** Fields that are '' or 0 don't filter. */
export interface OrderQuery extends Paging {
  /** customer's name or order number */
  key_word?: string
  /** 35 = goods have left the warehouse, but aren't shipped yet */
  status?: number | ''
  /** 4 = not fully paid */
  finance_status?: number | ''
  /** date that the range applies to: 1 = order time, 2 = accounting date */
  time_type?: 1 | 2
  start?: string
  end?: string
  time?: string
  department_id?: number | ''
  business_area_id?: number | ''
  area_id?: number | ''
  /** region code of the receiver's province, city or district */
  area_code?: number | ''
  pca?: number | ''
  wholesaler_id?: number | ''
  level_id?: number | ''
  manage_id?: number | ''
  create_manage_id?: number | ''
  order_type?: number | '' | []
  /** 1 = with returns, 2 = without returns */
  return_order_status?: number | ''
  type?: number[] | ''
  ship_mode?: number | ''
  ship_style?: (number | string)[] | ''
  /** name or code of goods in the order */
  order_item?: string
  /** 2 = oldest first, 3 = highest amount first, 4 = lowest amount first */
  orderby?: number | string
}

interface OrderId {
  order_id: number
}

export const orderList = get('/order/index')<OrderQuery, Rows<OrderRow>>()
export const orderInfo = get('/order/show')<OrderId, Order>({
  return_order_sn: [],
  return_order: [],
  receiver_name: '',
  receiver_mobile: '',
  receiver_address: '',
  order_presell: { ship_time: '', final_pay_end: '' },
})
export const orderItemShow = get('/order/orderItemShow')<OrderId, OrderLine[]>([blankLine])
export const orderInvoiceInfo = get('/order/invoice')<OrderId, Partial<OrderInvoice>>()

// ——— actions on a stored order ———

export const orderCheck = post('/order/orderCheck')<OrderId, null>()
export const financeCheck = post('/order/financeCheck')<OrderId, null>()
export const orderBack = post('/order/orderBack')<OrderId, null>()
export const orderInvalid = post('/order/orderInvalid')<OrderId, null>()
export const batchDelete = post('/order/batchDelete')<{ order_id: number[] }, null>()
/** `item_info`: all lines of the changed order as JSON text. New lines have no `order_item_id`. */
export const orderEdit = post('/order/orderEdit')<OrderId & { item_info: string }, null>()
export const editOrderAccountingDate = post('/order/editOrderAccountingDate')<OrderId & { accounting_date: string }, null>()
export const editOrderManage = post('/order/editOrderManage')<OrderId & { create_manage_id: number }, null>()
export const editShipStyle = post('/order/shipStyle')<OrderId & { ship_style: number }, null>()
export const editInvoiceInfo = post('/order/editInvoice')<OrderId & Partial<OrderInvoice>, null>()
export const editOrderField = post('/order/editOrderField')<OrderId & { field_list: FieldValues }, null>()
export const editReceiver = post('/order/editReceiver')<OrderId & Receiver & { sync_wholesaler_address: 1 | -1 }, null>()
export const editFreight = post('/order/shipMoney')<OrderId & { ship_money: Money }, null>()
export const editAmount = post('/order/discountMoney')<OrderId & { discount_money: Money }, null>()

// ——— logs, remarks and vouchers of an order ———

/** Proof that the customer has received the goods: pictures of the signature or of the delivery. */
export interface ReceiptVoucher {
  /** 1 = signature, 2 = delivery */
  voucher_type: number
  /** uploaded with: 1 = the customers' app, 2 = this app, 3 = the drivers' app */
  source: number
  created: string
  related_sn: string
  image: string[]
  remark: string
}

export const editLogList = get('/order/orderEditLog')<OrderId, { created: string; true_name: string; remark: string }[]>([])
export const remarkList = get('/order/communicationLog')<OrderId, { created: string; true_name: string; content: string }[]>([])
export const addRemark = post('/order/addCommunicationLog')<OrderId & { content: string }, null>()
export const orderReceipt = get('/order/payVoucherLog')<
  OrderId,
  { created: string; wholesaler_name: string; image: string | string[]; remark: string }[]
>([{ image: [] }])
export const addReceipt = post('/order/addPayVoucher')<OrderId & { image: string[]; remark: string }, null>()
export const receiptVoucher = get('/order/receiptVoucher')<OrderId, ReceiptVoucher[]>([])

export const orderInfoExcel = get('/order/orderInfoExcel')<{ order_id: number[]; accounting_date: string }, ExportTask>()

export interface OrderShare {
  title: string
  desc: string
  /** address of the shared page */
  url: string
  /** QR code of `url`, shown before sharing */
  image: string
  /** thumbnail of the share */
  img_log: string
  mini_wechat_id: string
  mini_wechat_url: string
}

/** `type`: 2 = invites the customer to pay. `system_type`: 1 = WeChat official account, 2 = mini program. */
export const orderShare = get('/order/orderShare')<OrderId & { type: 1 | 2; system_type: 1 | 2 }, OrderShare>()

/** The steps that the shop's orders go through: 1 = in use. */
export interface OrderProcess {
  out_stock: 0 | 1
  ship: 0 | 1
  completed: 0 | 1
}

export const orderSaleStock = get('/shop/orderSaleStock')<{}, { order_process: OrderProcess }>()

// ——— entering a new order ———

/** `item_info`: the result of `priceRow` for each line, as JSON text. With the invoice fields, the reply includes the tax. */
export const orderPrice = readByPost('/order/orderPrice')<
  { wholesaler_id: number; item_info: string; is_invoice?: number; invoice_type?: number | string },
  PricedLines
>({ reduction_info: {} })
export const getGiftItem = readByPost('/order/getGiftItem')<
  { wholesaler_id: number; item_info: string },
  (Omit<OrderLine, 'item_title'> & { title: string; purchase_price: Money })[]
>([blankLine])
export const fieldOrder = get('/order/fieldOrder')<{}, CustomField[]>([blankField])
export const fieldOrderItemList = get('/order/fieldOrderItemSkuList')<{}, CustomField[]>([blankField])

export interface GoodsQuery extends Paging {
  wholesaler_id: number
  is_gift?: 0 | 1
  /** document that the goods are picked for: 1 = order, 3 = return */
  source?: number
  is_stock_sale?: 0 | 1
  /** a name, code or barcode */
  name?: string
  search?: string
  /** 1 = often bought by the customer, 2 = marked as usual for the customer */
  is_often?: number | ''
  category_id?: number | ''
  brand_id?: number | ''
  item_label_id?: number | ''
  /** 1 = available to customers, 2 = taken out of the shop */
  is_show?: number | ''
  /** 1 = goods are picked to give them a fixed supplier for this customer */
  is_wholesaler_supplier?: 1 | -1
}

/** Goods at the customer's prices. Goods marked as usual for the customer have a `wholesaler_often_item_id`. */
export const customerPriceList = get('/wholesaler/itemPrice')<GoodsQuery, Rows<GoodsSku & { wholesaler_often_item_id?: number }>>({
  list: [blankLine],
})
export const getBargainGoodsList = get('/item/bargainItemList')<GoodsQuery, Rows<BargainGoods>>({ list: [blankLine] })

// ——— settlement (checkout) of a new order ———

export interface InvoiceConfig {
  /** by invoice type: "1" = ordinary VAT invoice, "2" = special VAT invoice, "3" = others */
  invoice_config: Record<string, { is_select: 0 | 1; is_default: 0 | 1; tax_rate: string }>
  item_have_tax: 1 | -1
  is_invoice: 0 | 1
}

/** A new order as it is sent. It has no total, because the server calculates it. */
export interface NewOrder extends Receiver, Partial<OrderInvoice> {
  wholesaler_id: number
  /** goods and gifts as JSON text */
  item_info: string
  accounting_date: string
  invoice_type: string | number
  is_invoice: 0 | 1
  /** amounts as they were typed */
  discount_money: string
  ship_money: string
  ship_mode: ShipMode
  ship_style: number | string
  receiver_remark: string
  address_id?: number
  sync_wholesaler_address: 1 | -1
  field_list: FieldValues
  carry_id: number | ''
  consignee_name: string
  consignee_mobile: string
  create_manage_id: number
  create_manage_name: string
}

/** An open order that a new one can be merged into. */
export interface MergeTarget {
  order_id: number
  order_sn: string
  created: string
}

export const invoiceInfo = get('/shop/getInvoiceInfo')<{}, InvoiceConfig>()
export const invoiceList = get('/wholesaler/getInvoiceList')<{ wholesaler_id: number }, InvoiceHeader[]>()
/** `address_id`: code of a region. `ship_type`: 1 = the shop sets the delivery style by region. */
export const deliveryStyle = get('/shop/deliveryStyle')<
  { address_id?: number | ''; wholesaler_id?: number },
  { delivery_style: DeliveryStyle[]; ship_type: number }
>()
export const calcFreight = readByPost('/shop/freight')<{ delivery_style_id: number | string; shop_info: string }, { freight: Money }>()
/** `order` is the open order. It always has its number, but some servers leave out its id. */
export const checkMerge = post('/order/checkMerge')<
  Partial<NewOrder>,
  null,
  { merge: boolean; order?: Omit<MergeTarget, 'order_id'> & Partial<OrderId> }
>()
export const orderCreate = post('/order/orderCreate')<NewOrder, OrderId>()
export const mergeOrderData = post('/order/merge')<NewOrder & MergeTarget, OrderId>()

// ——— the customer's delivery addresses ———

type AddressForm = Partial<Omit<CustomerAddress, 'address_id' | 'is_default'>> & { wholesaler_id: number }

interface Region {
  name: string
  code: number | string
}

export interface ParsedAddress {
  province: Region
  city: Region
  district: Region
  formatted_address: string
  name: string
  mobile: string
}

export const addressList = get('/address/addressList')<{ wholesaler_id: number; search?: string } & Paging, CustomerAddress[]>([
  { district: '', district_id: '', latitude: '', longitude: '' },
])
export const addAddress = post('/address/addAddress')<AddressForm, null>()
export const editAddress = post('/address/editAddress')<AddressForm & { address_id: number }, null>()
export const addressDelete = post('/address/deleteAddress')<{ address_id: number }, null>()
const noRegion = { code: '', name: '' }
export const addressParse = post('/order/addressParse')<{ address: string }, ParsedAddress>({
  province: noRegion,
  city: noRegion,
  district: noRegion,
  formatted_address: '',
  mobile: '',
})

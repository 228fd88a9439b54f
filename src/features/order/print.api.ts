import { blankLine } from '@/features/goods/blank.api'
import type { PrintRecord } from '@/features/print/record'
import { get, post } from '@/kit/request'
import type { Order } from './order'

interface OrderId {
  order_id: number
}

/** An order with all that stands on paper beside it: its customer, its shop and what the catalogue says of its goods. */
export type PrintedOrder = PrintRecord & Omit<Order, 'pay_status'>

export const printInfo = get('/order/printInfo')<{ order_id: number | number[] }, PrintedOrder[]>([{ item_info: [blankLine] }])
/** What left the house at once. */
export const shipPrintInfo = get('/order/shipPrintInfo')<
  OrderId & { order_ship_id: number },
  Omit<PrintRecord, 'item_info'> & { order_ship_list: PrintRecord['item_info'] }
>()
export const orderCloudPrint = get('/order/cloudPrint')<OrderId & { printer_id: number[] }, null>()
/** `type` 2: as a receipt. */
export const addOrderPrintLog = post('/order/addPrintLog')<OrderId & { type: 2 }, null>()

// ——— codes to scan, as pictures ———

interface Shared extends OrderId {
  shop_id: number
  image_type: 'base64'
}

/** Where the shop's customers order, on a phone's page or in its mini program. */
export const mobileQrCode = get('/shop/mobileQrCode')<{ width?: number }, string>()
export const wechatAppQrCode = get('/shop/wechatAppQrCode')<{ width?: number }, string>()
/** The same for one order. */
export const webImageShare = get('/order/webImageShare')<Shared, string>()
export const imageShare = get('/order/imageShare')<Shared, string>()

import { blankLine } from '@/features/goods/blank.api'
import type { PrintRecord } from '@/features/print/record'
import { get, post } from '@/kit/request'
import type { Order } from './order'

interface OrderId {
  order_id: number
}

/** An order with everything else that is printed: details of the customer, the shop and the goods. */
export type PrintedOrder = PrintRecord & Omit<Order, 'pay_status'>

export const printInfo = get('/order/printInfo')<{ order_id: number | number[] }, PrintedOrder[]>([{ item_info: [blankLine] }])
/** Returns a single shipment of an order. */
export const shipPrintInfo = get('/order/shipPrintInfo')<
  OrderId & { order_ship_id: number },
  Omit<PrintRecord, 'item_info'> & { order_ship_list: PrintRecord['item_info'] }
>()
export const orderCloudPrint = get('/order/cloudPrint')<OrderId & { printer_id: number[] }, null>()
/** `type`: 2 = printed by a receipt printer. */
export const addOrderPrintLog = post('/order/addPrintLog')<OrderId & { type: 2 }, null>()

// ——— QR codes, as pictures ———

interface Shared extends OrderId {
  shop_id: number
  image_type: 'base64'
}

/** Opens the shop for its customers, as a mobile website (`mobileQrCode`) or in the mini program (`wechatAppQrCode`). */
export const mobileQrCode = get('/shop/mobileQrCode')<{ width?: number }, string>()
export const wechatAppQrCode = get('/shop/wechatAppQrCode')<{ width?: number }, string>()
/** Opens one order, on the mobile website (`webImageShare`) or in the mini program (`imageShare`). */
export const webImageShare = get('/order/webImageShare')<Shared, string>()
export const imageShare = get('/order/imageShare')<Shared, string>()

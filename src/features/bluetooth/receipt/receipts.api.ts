import { get } from '@/kit/request'

/** The documents that are printed as receipts. */
export type ReceiptType = 'order' | 'shipBill' | 'returnOrder'

/** A shop's configuration for the receipts of one kind of document: `show_…` 1 = shown, `show_…_size` = size of the text. */
export interface ReceiptConfig {
  template_id: number
  template_name: string
  /** replaces the default title */
  title?: string
  custom_text?: string
  /** 1 = at the top, 2 = at the bottom */
  shop_logo_location?: number
  /** 1 = barcode, 2 = goods code */
  show_item_code?: number
  /** 2 = the goods in double height */
  show_table_size?: number
  [flag: `show_${string}`]: number | undefined
}

export const cloudPrintTemplateList = get('/shop/cloudPrintTemplateList')<{ type: ReceiptType }, ReceiptConfig[]>()
/** The QR codes with which customers pay the shop. */
export const getQrBase = get('/shop/getQrBase')<{}, { wechat_pay_qrcode: string; alipay_qrcode: string }>()

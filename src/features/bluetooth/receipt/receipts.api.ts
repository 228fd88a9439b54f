import { get } from '@/kit/request'

/** The documents that are printed as receipts. */
export type ReceiptType = 'order' | 'shipBill' | 'returnOrder'

/** What a shop wants on the receipts of one kind: 1 in `show_…` shows something, `show_…_size` sets how large. */
export interface ReceiptConfig {
  template_id: number
  template_name: string
  /** in the place of the usual one */
  title?: string
  custom_text?: string
  /** 1 above, 2 below */
  shop_logo_location?: number
  /** 1 the barcode, 2 the goods code */
  show_item_code?: number
  /** 2 = the goods in double height */
  show_table_size?: number
  [flag: `show_${string}`]: number | undefined
}

export const cloudPrintTemplateList = get('/shop/cloudPrintTemplateList')<{ type: ReceiptType }, ReceiptConfig[]>()
/** The codes by which customers pay the shop. */
export const getQrBase = get('/shop/getQrBase')<{}, { wechat_pay_qrcode: string; alipay_qrcode: string }>()

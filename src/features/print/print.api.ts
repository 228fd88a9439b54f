import { get, post } from '@/kit/request'

/**
 * The server's names for the documents and labels that shops can create their own templates for. Returns have two: `returnOrder` in
 * the list of templates, `returnorder` for a single template.
 */
export type TemplateType =
  | 'order'
  | 'returnOrder'
  | 'returnorder'
  | 'dispatch_bill'
  | 'deliver'
  | 'purchase'
  | 'returnpurchase'
  | 'putin'
  | 'saleputout'
  | 'otherputout'
  | 'allocation'
  | 'replenish'
  | 'putoutsummary'
  | 'goods_label'
  | 'order_label'
  | 'invoice_label'
  | 'purchase_label'
  | 'allot_label'

/** A template that the shop has created for printing one kind of document. */
export interface PrintTemplate {
  print_template_id: number
  name: string
}

export const getTemplateList = get('/printTemplate/getTemplateList')<{ type: TemplateType }, PrintTemplate[]>()
/** `template`: the layout as JSON text. */
export const getTemplateInfo = get('/printTemplate/getTemplate')<
  { print_template_id: number; type: TemplateType },
  PrintTemplate & { template: string }
>()

// ——— the shop's printers ———

export interface NetworkPrinter {
  network_printer_id: number
  printer_name: string
}

export interface PrinterPort {
  port: string
  printer_name: string
}

/** A cloud printer with the template that it uses for one kind of document. */
export interface CloudPrinter {
  cloud_printer_template_id: number
  printer_name: string
}

export const networkPrinterList = get('/shop/networkPrinterList')<{}, NetworkPrinter[]>()
export const networkPrinterDevice = get('/shop/networkPrinterDevice')<{ network_printer_id: number }, PrinterPort[]>()
export const cloudPrinterTemplate = get('/shop/cloudPrinterTemplate')<
  { type: 'order' | 'shipBill' | 'returnOrder' },
  { list: CloudPrinter[] }
>()

// ——— laid out documents, for a network printer ———

export interface PrintRequest {
  print_template_id: number
  /** the pages as a whole HTML document */
  print_data: string
  network_printer_id: number
  device_port: string
}

/** The key of one document, or the keys of several. */
type Ids<K extends string> = PrintRequest & Record<K, string | string[]>

export const orderNetworkPrint = post('/order/networkPrint')<Ids<'order_id'>, null>()
export const returnOrderNetworkPrint = post('/returnOrder/networkPrint')<Ids<'return_order_id'>, null>()
export const shipBillNetworkPrint = post('/shipBill/networkPrint')<Ids<'ship_bill_id'>, null>()
export const purchaseNetworkPrint = post('/purchase/networkPrint')<Ids<'purchase_sn'>, null>()
export const putinNetworkPrint = post('/stock/networkPrint')<Ids<'stock_sn'>, null>()
export const allocationNetworkPrint = post('/transfer/networkPrint')<Ids<'transfer_sn'>, null>()
export const saleputoutNetworkPrint = post('/stockout/networkPrint')<Ids<'stock_sn'> & { type: 'saleputout' | 'otherputout' }, null>()
export const replenishNetworkPrint = post('/replenish/networkPrint')<Ids<'replen_sn'>, null>()
export const returnPurchaseNetworkPrint = post('/purchasereturn/networkPrint')<Ids<'purchase_return_id'>, null>()
export const orderShipNetworkPrint = post('/order/shipNetworkPrint')<PrintRequest & { order_ship_id: number }, null>()
export const orderSummaryNetworkPrint = post('/order/orderSummaryNetworkPrint')<PrintRequest, null>()

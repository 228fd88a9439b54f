import * as printApi from '@/features/print/print.api'
import type { PrintRequest } from '@/features/print/print.api'
import { findOrder } from '../order/checks'
import { createRoutes, done, Refusal, withRight, type Call, type ServerRoute } from '../handlers'
import { PURCHASES, PUTIN, PUTOUT, SALES } from '../session/rights'
import { notePrint } from '../shipping/billRoutes'
import { notePrinted } from './orders'
import { printerOf, printPages } from './printers'

/** Returns a handler that prints for staff with one of the rights. `note` then records on the document that it was printed. */
const prints = <P extends PrintRequest>(right: string | string[], note: (request: P, call: Call) => void = () => {}) =>
  withRight(right, {
    print(request: P, call: Call) {
      printPages(call, request)
      note(request, call)
      return done('打印任务已发送')
    },
  }).print

export const printRoutes: ServerRoute[] = createRoutes(printApi, {
  getTemplateList: ({ type }, { shop }) =>
    shop.printTemplates.filter((row) => row.type === type).map(({ print_template_id, name }) => ({ print_template_id, name })),
  getTemplateInfo({ print_template_id, type }, { shop }) {
    // The app spells this type in two ways for returns: `returnOrder` and `returnorder`.
    const template = shop.printTemplates.find(
      (row) => row.print_template_id === Number(print_template_id) && row.type.toLowerCase() === type.toLowerCase(),
    )
    if (!template) throw new Refusal('打印模板不存在或已删除')
    return template
  },
  networkPrinterList: (_, { shop }) =>
    shop.networkPrinters.map(({ network_printer_id, printer_name }) => ({ network_printer_id, printer_name })),
  networkPrinterDevice: ({ network_printer_id }, { shop }) => printerOf(shop, network_printer_id).ports,
  cloudPrinterTemplate: ({ type }, { shop }) => ({ list: shop.cloudPrinters.filter((row) => row.type === type) }),

  orderNetworkPrint: prints(SALES, ({ order_id }, call) => [order_id].flat().forEach((id) => notePrinted(call, findOrder(call.shop, id)))),
  returnOrderNetworkPrint: prints(SALES),
  shipBillNetworkPrint: prints('invoice_manage_list', ({ ship_bill_id }, call) =>
    [ship_bill_id].flat().forEach((id) => notePrint(call, Number(id), 1)),
  ),
  purchaseNetworkPrint: prints(PURCHASES),
  putinNetworkPrint: prints(PUTIN),
  allocationNetworkPrint: prints('stock_allot'),
  saleputoutNetworkPrint: prints(PUTOUT),
  replenishNetworkPrint: prints('stock_replenish'),
  returnPurchaseNetworkPrint: prints(PURCHASES),
  orderShipNetworkPrint: prints(SALES),
  orderSummaryNetworkPrint: prints('putoutsummary'),
})

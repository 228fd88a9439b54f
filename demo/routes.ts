import { alertRoutes } from './alerts/alerts'
import { returnRoutes } from './chargeback/routes'
import { goodsRoutes } from './goods/goods'
import { customerRoutes } from './customer/routes'
import { accountRoutes } from './finance/accounts'
import { financeRoutes } from './finance/routes'
import { fileRoutes } from './media/files'
import { orderRoutes } from './order/routes'
import { recognitionRoutes } from './order/recognition'
import { receiptRoutes } from './order/receipts'
import { marketRoutes } from './market/campaigns'
import { placeRoutes } from './place/routes'
import { returnPrintRoutes, stockPrintRoutes } from './print/documents'
import { orderPrintRoutes } from './print/orders'
import { receiptPrintRoutes } from './print/receipts'
import { printRoutes } from './print/routes'
import { purchasePrintRoutes } from './purchase/printing'
import { purchaseRoutes } from './purchase/purchases'
import { purchaseReturnRoutes } from './purchase/returns'
import { sessionRoutes } from './session/session'
import { retailRoutes } from './retail/routes'
import { ownBills, ownPurchases, ownWarehouses } from './staff/scopes'
import { staffRoutes } from './staff/routes'
import { priceRoutes } from './price/prices'
import { shieldRoutes } from './price/shields'
import { putinRoutes } from './stock/putin'
import { settingsRoutes } from './settings/routes'
import { shipBillRoutes } from './shipping/billRoutes'
import { shippingRoutes } from './shipping/routes'
import { sortingRoutes } from './sorting/routes'
import { statisticsRoutes } from './statistics/routes'
import { putoutRoutes } from './stock/putout'
import { replenishRoutes } from './stock/replenishments'
import { stockRoutes } from './stock/stock'
import { supplierRoutes } from './supplier/suppliers'
import { transferRoutes } from './stock/transfers'
import { followUpRoutes } from './visit/routes'
import type { ServerRoute } from './handlers'

export const routes: ServerRoute[] = [
  ...sessionRoutes,
  ...staffRoutes,
  ...fileRoutes,
  ...placeRoutes,
  ...customerRoutes,
  ...goodsRoutes,
  ...alertRoutes,
  ...accountRoutes,
  ...financeRoutes,
  ...orderRoutes,
  ...receiptRoutes,
  ...recognitionRoutes,
  ...shippingRoutes,
  ...ownBills(shipBillRoutes),
  ...returnRoutes,
  ...ownWarehouses([...stockRoutes, ...putinRoutes, ...putoutRoutes, ...transferRoutes, ...replenishRoutes, ...stockPrintRoutes]),
  ...supplierRoutes,
  ...ownPurchases([...purchaseRoutes, ...purchaseReturnRoutes, ...purchasePrintRoutes]),
  ...printRoutes,
  ...orderPrintRoutes,
  ...returnPrintRoutes,
  ...receiptPrintRoutes,
  ...statisticsRoutes,
  ...priceRoutes,
  ...shieldRoutes,
  ...followUpRoutes,
  ...marketRoutes,
  ...sortingRoutes,
  ...retailRoutes,
  ...settingsRoutes,
]

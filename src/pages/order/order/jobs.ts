import { askCloudPrinters } from '@/features/print/choices'
import { printDocument } from '@/features/print/printing'
import { batchShip, batchStock, orderCompletes, type BatchShipForm } from '@/features/shipping/shipping.api'
import type { BulkJob } from '@/ui/bulk/bulk'
import { batchOrderAddReceipt, type BatchReceipt } from '@/features/order/receipt.api'
import type { OrderRow } from '@/features/order/order'
import { financeCheck, orderCheck } from '@/features/order/order.api'
import { orderCloudPrint } from '@/features/order/print.api'

export const orderJobs: BulkJob<OrderRow>[] = [
  { name: '收货', send: ({ order_id }, _, quiet) => orderCompletes({ order_ids: [order_id] }, quiet) },
  { name: '财务审核', send: ({ order_id }, _, quiet) => financeCheck({ order_id }, quiet) },
  {
    name: '收款',
    form: () => import('@/features/finance/BatchPaymentPopup.vue'),
    send: ({ order_id }, form: BatchReceipt, quiet) => batchOrderAddReceipt({ ...form, order_id: [order_id] }, quiet),
    reason: ({ data }) => data?.error_msg?.[0]?.msg,
  },
  {
    name: '云打印',
    ask: () => askCloudPrinters('order'),
    send: ({ order_id }, printers, quiet) => orderCloudPrint({ order_id, ...printers }, quiet),
  },
  { name: '远程打印', open: (orders) => printDocument('orderModule', orders.map(({ order_id }) => order_id).join()) },
  {
    name: '发货',
    main: true,
    form: () => import('@/features/shipping/ShipBulkForm.vue'),
    send: ({ order_id }, form: BatchShipForm, quiet) => batchShip({ ...form, order_id: [order_id] }, quiet),
  },
  {
    name: '出库',
    main: true,
    form: () => import('@/features/shipping/StockOutForm.vue'),
    send: ({ order_id }, { warehouse_id }: { warehouse_id: number }, quiet) => batchStock({ warehouse_id, order_id: [order_id] }, quiet),
  },
  { name: '审核', main: true, send: ({ order_id }, _, quiet) => orderCheck({ order_id }, quiet) },
]

import { askCloudPrinters } from '@/features/print/choices'
import { printDocument } from '@/features/print/printing'
import type { BulkJob } from '@/ui/bulk/bulk'
import {
  shipBillBatchComplete,
  shipBillBatchShip,
  shipBillBatchStock,
  shipBillCloudPrint,
  type ShipBill,
} from '@/features/shipping/invoiceShip.api'

export const billJobs: BulkJob<ShipBill>[] = [
  { name: '收货', main: true, send: ({ ship_bill_id }, _form, quiet) => shipBillBatchComplete({ ship_bill_id }, quiet) },
  {
    name: '发货',
    main: true,
    form: () => import('@/features/shipping/BillBulkForm.vue'),
    send: ({ ship_bill_id }, form, quiet) => shipBillBatchShip({ ...form, ship_bill_id }, quiet),
  },
  {
    name: '出库',
    main: true,
    form: () => import('@/features/shipping/StockOutForm.vue'),
    send: ({ ship_bill_id }, { warehouse_id }, quiet) => shipBillBatchStock({ warehouse_id, ship_bill_ids: [ship_bill_id] }, quiet),
  },
  {
    name: '云打印',
    ask: () => askCloudPrinters('shipBill'),
    send: ({ ship_bill_id }, printers, quiet) => shipBillCloudPrint({ ship_bill_id, ...printers }, quiet),
  },
  { name: '远程打印', open: (rows) => printDocument('dispatchBillModule', rows.map((row) => row.ship_bill_id).join()) },
]

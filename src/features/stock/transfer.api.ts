import { blankStockLine } from '@/features/goods/blank.api'
import type { Quantity } from '@/common/money'
import { get, post, type Paging } from '@/kit/request'
import type { Voucher } from './putin.api'
import type { SentLine, StockLine } from './stockLine'

/** `refused` = cancelled before its goods left, `voided` = cancelled afterwards */
export const TransferStatus = { voided: -2, refused: -1, waiting: 1, underWay: 2, arrived: 3 } as const
export type TransferStatus = (typeof TransferStatus)[keyof typeof TransferStatus]

/** A transfer of goods from one warehouse to another. */
export interface Transfer {
  transfer_id: number
  transfer_sn: string
  status: TransferStatus
  out_warehouse_id: number
  out_warehouse_name: string
  in_warehouse_id: number
  in_warehouse_name: string
  buyer_id: number
  buyer_name: string
  created: string
  /** when the goods left and when they arrived, each with the number of its stock document */
  add_time: string
  out_stock_sn: string
  in_stock_time: string
  in_stock_sn: string
  remark: string
}

export interface TransferLine extends StockLine {
  /** missing in new lines */
  transfer_item_id?: number
  /** quantity that arrived, and its difference from the quantity that left */
  in_stock_total?: Quantity
  diff_total?: Quantity
}

/** Removes `mark_status`: in transfers 2 means that the goods have batches, but shared components take it for short stock, as in orders. */
export const storedTransferLine = (line: TransferLine): TransferLine => ({ ...line, mark_status: undefined })

export interface TransferLog {
  created: string
  manage_name: string
  content: string
}

type SentTransferLine = SentLine & { transfer_item_id?: number }

export const transferList = get('/transfer/transferList')<
  Paging & {
    transfer_sn?: string
    status?: Transfer['status'] | string
    out_warehouse_id?: number | ''
    in_warehouse_id?: number | ''
    buyer_id?: number | ''
    out_start_time?: string
    out_end_time?: string
    in_start_time?: string
    in_end_time?: string
  },
  Transfer[]
>()
export const transferInfo = get('/transfer/transferInfo')<
  Paging & { transfer_sn: string },
  { transfer: Transfer; transfer_item: TransferLine[]; transfer_log: TransferLog[] }
>({ transfer_item: [blankStockLine] })
export const addTransfer = post('/transfer/addTransfer')<
  {
    basic: { remark: string; buyer_id: number | ''; buyer_name: string; out_warehouse_id: number | ''; in_warehouse_id: number | '' }
    image: string[]
    item_info: SentTransferLine[]
  },
  null
>()
/** Replaces the lines of a transfer that hasn't gone out. */
export const editTransfer = post('/transfer/editTransfer')<{ transfer_sn: string; item_info: SentTransferLine[] }, null>()
export const editTransferRemark = post('/transfer/editTransferRemark')<{ transfer_id: number; remark: string }, null>()
export const cancelTransfer = post('/transfer/cancelTransfer')<{ transfer_sn: string }, null>()
export const transferOutStock = post('/transfer/transferOutStock')<{ transfer_sn: string }, null>()
/** Voids a transfer that is under way. Its goods return to the warehouse that they came from. */
export const transferInvalid = post('/transfer/transferInvalid')<{ transfer_sn: string }, null>()
export const transferInStock = post('/transfer/transferInStock')<
  { transfer_sn: string; item_list: { transfer_item_id: number; item_id: number; item_sku_id: number; total: Quantity }[] },
  null
>()
export const transferVoucherList = get('/transfer/transferVoucherList')<Paging & { transfer_id: number }, Voucher[]>([{ image: [] }])
export const addTransferVoucher = post('/transfer/addTransferVoucher')<{ transfer_id: number; content: string; image: string[] }, null>()

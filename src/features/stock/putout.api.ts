import { blankStockLine } from '@/features/goods/blank.api'
import { get, post, type Paging } from '@/kit/request'
import type { StockListQuery, StockRecord, Voucher } from './putin.api'
import type { SentLine, StockLine } from './stockLine'

export interface GoodsReceiver {
  user_name: string
  user_mobile: string
  user_address: string
}

export type PutoutRecord = StockRecord & GoodsReceiver

interface PutoutForm extends Partial<GoodsReceiver> {
  warehouse_id: number | ''
  warehouse_name: string
  intype: string
  intype_name: string
  buyer_id: number | ''
  buyer_name: string
  supplier_id: ''
  remark: string
  /** the receiver again, in the fields that orders use */
  receiver_name?: string
  receiver_mobile?: string
  receiver_address?: string
  sync_wholesaler_address?: 1 | -1
}

export const stockOutList = get('/stockout/stockOutList')<StockListQuery, StockRecord[]>()
export const stockoutInfo = get('/stockout/stockInfo')<{ stock_sn: string }, { stock: PutoutRecord; stock_item: StockLine[] }>({
  stock_item: [blankStockLine],
})
export const addStockOut = post('/stockout/addStockOut')<
  { basic: PutoutForm; image: string[]; item_info: Omit<SentLine, 'price' | 'total_fee'>[] },
  null
>()
/** Replaces the lines of a document whose goods haven't left yet. Lines are sent with all fields that the server returned. */
export const editStockOut = post('/stockout/editStockOut')<{ stock_sn: string; item_info: (SentLine & Partial<StockLine>)[] }, null>()
export const editStockOutRemark = post('/stockout/editStockOutRemark')<{ stock_id: number; remark: string }, null>()
export const examineStockOut = post('/stockout/examine')<{ stock_sn: string }, null>()
export const cancelAddStockOut = post('/stockout/cancelAddStockOut')<{ stock_sn: string }, null>()
export const deleteStockOut = post('/stockout/delete')<{ stock_sn: string }, null>()
export const stockoutVoucherList = get('/stockout/stockoutVoucherList')<Paging & { stock_id: number }, Voucher[]>([{ image: [] }])
export const addStockoutVoucher = post('/stockout/addStockoutVoucher')<{ stock_id: number; content: string; image: string[] }, null>()

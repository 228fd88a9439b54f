import { blankStockLine } from '@/features/goods/blank.api'
import { get, post, type Paging } from '@/kit/request'
import type { SentLine, StockGoods, StockLine } from './stockLine'

/** The status of a goods-in or goods-out document. `moved` = its goods have come in or gone out. */
export const StockStatus = { cancelled: -1, waiting: 0, moved: 1 } as const
export type StockStatus = (typeof StockStatus)[keyof typeof StockStatus]

/** A goods-in document. Goods-out documents have the same fields, and those of the receiver. */
export interface StockRecord {
  stock_id: number
  stock_sn: string
  status: StockStatus
  status_name: string
  intype: number
  intype_name: string
  warehouse_id: number
  warehouse_name: string
  buyer_id: number
  buyer_name: string
  supplier_id?: number
  supplier_name: string
  wholesaler_name: string
  /** the document that it was made for */
  other_sn: string
  created: string
  /** when its goods moved */
  add_time: string
  remark: string
}

export interface StockListQuery extends Paging {
  /** document number, number of the related document, goods name */
  order_sn?: string
  /** what the period refers to: 1 = when the goods moved, 2 = when the document was created */
  time_type?: 1 | 2
  start_time?: string
  end_time?: string
  status?: StockStatus | string
  intype?: number | string
  warehouse_id?: number | ''
  supplier_id?: number | ''
  wholesaler_id?: number | ''
  buyer_id?: number | ''
}

export interface PutinForm {
  supplier_id: number | ''
  warehouse_id: number | ''
  intype: number | ''
  buyer_id: number | ''
  remark: string
}

export interface Voucher {
  created: string
  /** who added it; replenishments have the name in `wholesaler_name` */
  true_name?: string
  wholesaler_name?: string
  image: string[]
  content: string
}

/** Returns the goods of a supplier, or all goods without `supplier_id`. */
export const stockItemList = get('/supplier/stockItemList')<
  Paging & {
    supplier_id?: number | ''
    warehouse_id?: number | ''
    name?: string
    search?: string
    category_id?: number | ''
    status?: number | ''
    brand_id?: number | ''
    type?: 1
    nothingStockHide?: boolean
    /** 2 = only goods that can be returned to the supplier */ source?: 2
  },
  { list: StockGoods[] }
>({ list: [blankStockLine] })
export const putinList = get('/stock/stockList')<StockListQuery, StockRecord[]>()
export const putinInfo = get('/stock/stockInfo')<{ stock_sn: string }, { stock: StockRecord; stock_item: StockLine[] }>({
  stock_item: [blankStockLine],
})
export const addPutinStock = post('/stock/addStock')<{ basic: PutinForm; image: string[]; item_info: SentLine[] }, null>()
/** Replaces the lines of a document whose goods haven't come in yet. */
export const editStockInfo = post('/stock/editStock')<{ stock_sn: string; item_info: SentLine[] }, null>()
export const editStockRemark = post('/stock/editStockRemark')<{ stock_id: number; remark: string }, null>()
export const examinePutinStock = post('/stock/examine')<{ stock_sn: string }, null>()
export const cancelPutinStock = post('/stock/cancelAddStock')<{ stock_sn: string }, null>()
export const deletePutinStock = post('/stock/delete')<{ stock_sn: string }, null>()
export const stockVoucherList = get('/stock/stockVoucherList')<Paging & { stock_id: number }, Voucher[]>([{ image: [] }])
export const addStockVoucher = post('/stock/addStockVoucher')<{ stock_id: number; content: string; image: string[] }, null>()

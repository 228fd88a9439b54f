import { blankStockLine } from '@/features/goods/blank.api'
import { get, post, type Paging } from '@/kit/request'
import type { Voucher } from './putin.api'
import type { StockLine } from './stockLine'

/** `used` = a goods-in document was created from it */
export const ReplenishmentStatus = { cancelled: -1, open: 0, used: 1 } as const
export type ReplenishmentStatus = (typeof ReplenishmentStatus)[keyof typeof ReplenishmentStatus]

/** A plan of what a warehouse should get from a supplier. */
export interface Replenishment {
  replenish_id: number
  replen_sn: string
  status: ReplenishmentStatus
  status_name: string
  warehouse_id: number
  warehouse_name: string
  buyer_id: number
  buyer_name: string
  supplier_id: number | ''
  supplier_name: string
  /** how it was created: by hand, or automatically from the safety stock */
  type_name: string
  created: string
  add_time: string
  remark: string
}

type SentLine = Pick<StockLine, 'item_id' | 'item_sku_id' | 'total'>

export const replenishLish = get('/replenish/index')<
  Paging & {
    replen_sn?: string
    start_time?: string
    end_time?: string
    warehouse_id?: number | ''
    /** "-2" = all */
    status?: string
    supplier_id?: number | ''
    item_title?: string
    buyer_id?: number | ''
    operator_id?: number | ''
  },
  Replenishment[]
>()
export const replenishInfo = get('/replenish/replenishInfo')<
  { type: 'detail'; replen_sn: string },
  { replenish: Replenishment; replenish_item: StockLine[]; replenish_log: { created: string; buyer_name: string; content: string }[] }
>({ replenish_item: [blankStockLine] })
/** Creates a replenishment with all goods of a warehouse that are below their safety stock. */
export const autoAddReplenish = post('/replenish/autoAddReplenish')<{ warehouse_id: number | ''; warehouse_name: string }, null>()
export const addReplenish = post('/replenish/addReplenish')<
  {
    basic: { warehouse_id: number | ''; buyer_id: number | ''; supplier_id: number | ''; remark: string }
    image: string[]
    item_info: SentLine[]
  },
  null
>()
/** Replaces the lines of an open replenishment. */
export const editReplenishItem = post('/replenish/addStock')<{ replen_sn: string; item_info: StockLine[] }, null>()
export const editReplenishRemark = post('/replenish/editRemark')<{ replenish_id: number; remark: string }, null>()
export const replenishExamine = post('/replenish/examine')<{ replen_sn: string }, null>()
export const cancelReplenish = post('/replenish/cancelReplenish')<{ replen_sn: string }, null>()
export const deleteReplenish = post('/replenish/delete')<{ replen_sn: string }, null>()
export const replenishVoucherList = get('/replenish/replenishVoucherList')<{ replenish_id: number }, Voucher[]>([{ image: [] }])
export const addReplenishVoucher = post('/replenish/addReplenishVoucher')<
  { replenish_id: number; content: string; image: string[] },
  null
>()

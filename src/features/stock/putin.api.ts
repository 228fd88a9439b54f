import type { Money, Quantity } from '@/common/money'
import type { GoodsSku } from '@/features/goods/goods'
import type { DocumentLine } from '@/features/lines/line'
import { get, post, type Paging } from '@/kit/request'

export interface StockGoods extends GoodsSku {
  cost_price: Money
  stock: Quantity
  shelf_life: number
}

export interface PutinLine extends DocumentLine {
  item_id: number
  item_sku_id: number
  cost_price: Money
  stock: Quantity
}

export interface PutinHead {
  warehouse_id: number | ''
  buyer_id: number | ''
  intype: number | ''
  supplier_id: number | ''
  remark: string
}

export interface PutinRow {
  stock_id: number
  stock_sn: string
  add_time: string
  status: -1 | 0 | 1
  status_name: string
  intype: number
}

type SentLine = Pick<PutinLine, 'item_id' | 'item_sku_id' | 'price' | 'total' | 'type_unit' | 'unit_id' | 'total_fee'>

export const stockItemList = get('/supplier/stockItemList')<Paging & { supplier_id?: number | ''; warehouse_id?: number | ''; name?: string }, { list: StockGoods[] }>()
export const stockList = get('/stock/stockList')<Paging & { order_sn?: string; status?: number | ''; intype?: number | '' }, PutinRow[]>()
export const addPutinStock = post('/stock/addStock')<{ basic: PutinHead; image: string[]; item_info: SentLine[] }, null>()
export const examinePutinStock = post('/stock/examine')<{ stock_sn: string }, null>()

import { blankStockLine } from '@/features/goods/blank.api'
import { isZero, multiply, quantity, roundMoney, type Money, type Quantity } from '@/common/money'
import { pick } from '@/common/pick'
import type { Voucher } from '@/features/stock/putin.api'
import type { StockLine } from '@/features/stock/stockLine'
import { get, post, type Paging } from '@/kit/request'
import type { Purchase } from './purchase.api'

export const PurchaseReturnStatus = { cancelled: -1, waiting: 1, out: 2, ended: 3 } as const
export type PurchaseReturnStatus = (typeof PurchaseReturnStatus)[keyof typeof PurchaseReturnStatus]

/** Goods that go back to their supplier, out of one warehouse. */
export interface PurchaseReturn {
  purchase_return_id: number
  purchase_return_sn: string
  /** 1 = any goods of the supplier, 2 = goods of one purchase */
  type: 1 | 2
  purchase_id: number | ''
  purchase_sn: string
  /** -1 = no supplier */
  supplier_id: number
  supplier_name: string
  warehouse_id: number
  warehouse_name: string
  /** From `out` on, the goods have left the warehouse. */
  status: PurchaseReturnStatus
  /** -1 = not fully refunded yet, 1 = fully refunded */
  pay_status: -1 | 1
  created: string
  accounting_date: string
  receiver_name: string
  receiver_mobile: string
  receiver_address: string
  remark: string
  total_fee: Money
}

/** Quantity, price and subtotal are those of the return. */
export interface PurchaseReturnLine extends StockLine {
  /** missing on a new line */
  purchase_return_item_id?: number
  /** the purchase line that is returned, with its quantity and price */
  purchase_item_id?: number
  purchase_sn?: string
  purchase_total?: Quantity
  purchase_price?: Money
  /** how much of it can still be returned */
  returnable?: Quantity
  inventory_stock?: Quantity
}

export interface PurchaseReturnHead {
  accounting_date: string
  supplier_id: number | ''
  warehouse_id: number | ''
  purchase_id: number | ''
  purchase_sn: string
  receiver_name: string
  receiver_mobile: string
  receiver_address: string
  /** the region, which `receiver_address` begins with */
  address: string
  remark: string
}

// ——— lines with the server's field names ———

/** `total` and `price` are those of the purchase, `stock_total` is how much can be returned. */
type PurchasedLine = Omit<StockLine, 'sku_sn'> & {
  item_sku_sn: string
  purchase_item_id: number
  purchase_sn: string
  inventory_stock: Quantity
  stock_total: Quantity
  price: Money
}

type StoredLine = Omit<PurchaseReturnLine, 'total' | 'price' | 'total_fee'> & {
  return_total: Quantity
  return_price: Money
  return_total_fee: Money
}

/** Converts the lines of a purchase to lines that return everything that can be returned. */
export const asReturned = (lines: PurchasedLine[]): PurchaseReturnLine[] =>
  lines
    .filter((line) => !isZero(line.stock_total))
    .map(({ item_sku_sn, total, price, stock_total: returnable, ...line }) => ({
      ...line,
      stock: undefined,
      sku_sn: item_sku_sn,
      purchase_total: total,
      purchase_price: price,
      returnable,
      total: returnable,
      price,
      total_fee: roundMoney(multiply(price, returnable)),
    }))

export const storedLine = ({
  return_total: total,
  return_price: price,
  return_total_fee: total_fee,
  ...line
}: StoredLine): PurchaseReturnLine => ({ ...line, total, price, total_fee })

const SENT = [
  'item_id',
  'item_sku_id',
  'type_unit',
  'unit_id',
  'purchase_item_id',
  'purchase_sn',
  'inventory_batch_id',
  'stock_batch_sn',
  'production_time',
  'maturity_time',
  'shelf_life',
  'is_gift',
  'total_fee',
  'purchase_return_item_id',
] as const
const sentLine = (line: PurchaseReturnLine) => ({ ...pick(SENT, line), return_total: quantity(line.total) })
export const newLine = (line: PurchaseReturnLine) => ({ ...sentLine(line), stock_price: line.price! })
export const changedLine = (line: PurchaseReturnLine) => ({ ...sentLine(line), return_price: line.price! })

// ——— requests ———

interface Refunds {
  purchase_return_price: Money
  return_price_true: Money
  un_return_price: Money
  list: {
    income_price: Money
    add_time: string
    created: string
    payment_method_name: string
    account_account_name: string
    pay_sn: string
    true_name: string
    cover: string[]
    content: string
  }[]
}

export interface RefundForm {
  purchase_return_sn: string
  /** into the supplier's prepaid account */
  advance_money: string
  offline_money: string
  discount_money: string
  payment_method_id: number | ''
  account_id: number | ''
  account_name: string
  add_time: string
  cover: string[]
  content: string
}

type Named = { remark: ''; purchase_return_sn: string; purchase_return_id: number }

export const purchaseReturnList = get('/purchasereturn/purchaseReturnList')<
  Paging & {
    name?: string
    time_type?: 1 | 2
    start_time?: string
    end_time?: string
    status?: string | number
    pay_status?: string | number
    supplier_id?: number | ''
    warehouse_id?: number | ''
  },
  PurchaseReturn[]
>()
export const purchaseReturnInfo = get('/purchasereturn/purchaseReturnInfo')<
  { purchase_return_sn: string },
  { purchase: PurchaseReturn; item: StoredLine[]; log: { created: string; true_name: string; content: string }[]; pay: Refunds }
>({ purchase: {}, item: [blankStockLine], pay: { list: [{ cover: [] }] } })
/** Purchases from a supplier of which the warehouse can still return goods. `getPurchaseItems` returns the goods of one. */
export const returnablePurchaseList = get('/purchasereturn/PurchaseList')<
  Paging & { warehouse_id: number | ''; supplier_id: number | ''; name?: string; start_time?: string; end_time?: string },
  (Pick<Purchase, 'purchase_id' | 'purchase_sn' | 'created' | 'total_fee'> & { true_name: string })[]
>()
export const getPurchaseItems = get('/purchasereturn/getPurchaseItems')<{ purchase_id: number }, PurchasedLine[]>([blankStockLine])
export const addPurchaseReturn = post('/purchasereturn/addPurchaseItem')<
  { basic: PurchaseReturnHead & { type: 1 | 2 }; image: string[]; item_info: ReturnType<typeof newLine>[] },
  null
>()
/** Replaces the lines of a return with the status `waiting`. */
export const editPurchaseReturn = post('/purchasereturn/editPurchaseReturn')<
  { purchase_return_sn: string; warehouse_id: number; item_info: ReturnType<typeof changedLine>[] },
  null
>()
export const editPurchaseReturnAccountingDate = post('/purchasereturn/editPurchaseReturnAccountingDate')<
  { purchase_return_id: number; accounting_date: string },
  null
>()
/** The goods leave the warehouse. */
export const purchaseReturnCheck = post('/purchasereturn/purchaseReturnCheck')<Named, null>()
export const cancelPurchaseReturn = post('/purchasereturn/cancelSupplierFiance')<Named, null>()
export const deletePurchaseReturn = post('/purchasereturn/delete')<Named, null>()
export const payPurchaseReturn = post('/purchasereturn/payPurchaseReturn')<RefundForm, null>()
export const purchaseReturnVoucherList = get('/purchasereturn/purchaseReturnVoucherList')<
  Paging & { purchase_return_id: number },
  Voucher[]
>([{ image: [] }])
export const addPurchaseReturnVoucher = post('/purchasereturn/addPurchaseReturnVoucher')<
  { purchase_return_id: number; content: string; image: string[] },
  null
>()

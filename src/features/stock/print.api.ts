import { blankLine } from '@/features/goods/blank.api'
import type { PrintLine } from '@/features/print/record'
import { get } from '@/kit/request'

/** A stock document for printing. Its lines are in a second field, `…_item`. */
type Printed<K extends string> = Record<K, Record<string, unknown>> & Record<`${K}_item`, PrintLine[]>

export const stockPrintInfo = get('/stock/stockPrintInfo')<{ stock_sn: string }, Printed<'stock'>>({ stock_item: [blankLine] })
export const batchStockPrintInfo = get('/stock/batchStockPrintInfo')<{ stock_sn: string[] }, Printed<'stock'>[]>([
  { stock_item: [blankLine] },
])
export const printPutoutStorageInfo = get('/stockout/stockPrintInfo')<{ stock_sn: string }, Printed<'stock'>>()
export const transferPrintInfo = get('/transfer/transferPrintInfo')<{ transfer_sn: string }, Printed<'transfer'>>({
  transfer_item: [blankLine],
})
export const replenishPrintInfo = get('/replenish/replenishPrintInfo')<{ replen_sn: string }, Printed<'replenish'>>()

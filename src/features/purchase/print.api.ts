import { blankLine } from '@/features/goods/blank.api'
import type { PrintLine } from '@/features/print/record'
import { get } from '@/kit/request'

export const purchasePrintShow = get('/purchase/purchasePrintShow')<
  { purchase_sn: string },
  { purchase: Record<string, unknown>; purchase_item: PrintLine[] }[]
>([{ purchase_item: [blankLine] }])
export const purchaseReturnPrint = get('/purchasereturn/purchaseReturnPrint')<
  { purchase_return_id: number },
  Record<string, unknown> & { item: PrintLine[] }
>()

import { blankLine } from '@/features/goods/blank.api'
import type { PrintRecord } from '@/features/print/record'
import { get, post } from '@/kit/request'

interface ReturnId {
  return_order_id: number
}

export const returnOrderPrintInfo = get('/returnOrder/printInfo')<ReturnId, PrintRecord>({ item_info: [blankLine] })
export const returnOrderCloudPrint = get('/returnOrder/cloudPrint')<ReturnId & { printer_id: number[] }, null>()
/** `type` 2 = printed as a receipt */
export const addReturnPrintLog = post('/returnOrder/addPrintLog')<ReturnId & { type: 2 }, null>()

import { blankLine } from '@/features/goods/blank.api'
import type {
  ReturnLine,
  returnMoneyLog,
  ReturnOrder,
  ReturnRow,
  returnOrderLogList,
  returnOrderProof,
  returnRukuItem,
  returnRukuLog,
} from '@/features/chargeback/chargeback.api'
import { get, type DataOf, type Paging, type Rows } from '@/kit/request'

/** What the list shows of a return to a retail store. It has the same fields as a wholesale customer's return. */
export interface RetailReturnRow extends Omit<ReturnRow, 'return_order_id' | 'order_id'> {
  retail_return_order_id: number
  retail_store_name: string
}

export type RetailReturn = RetailReturnRow &
  Pick<
    ReturnOrder,
    'accounting_date' | 'manage_name' | 'remark' | 'remark_image' | 'deliver_remark' | 'shiped' | 'express_name' | 'express_sn'
  >

export interface RetailReturnQuery extends Paging {
  key_word?: string
  /** 1 = time of the request, 2 = accounting date */
  time_type?: 1 | 2
  start?: string
  end?: string
  retail_store_id?: number | ''
  status?: number | ''
  pay_status?: number | ''
  ruku_status?: number | ''
  item_search?: string
}

interface RetailReturnId {
  retail_return_order_id: number
}

export const retailReturnList = get('/retailReturnOrder/index')<RetailReturnQuery, Rows<RetailReturnRow>>()
export const retailReturnShow = get('/retailReturnOrder/show')<RetailReturnId, RetailReturn>({ remark_image: [], shiped: '' })
export const returnItemShow = get('/retailReturnOrder/returnItemShow')<RetailReturnId, Rows<ReturnLine>>({ list: [blankLine] })
export const retailReturnMoneyLog = get('/retailReturnOrder/returnMoneyLog')<RetailReturnId, DataOf<typeof returnMoneyLog>>({ list: [] })
export const retailReturnRukuItem = get('/retailReturnOrder/returnRukuItem')<
  RetailReturnId & { warehouse_id: number | '' },
  DataOf<typeof returnRukuItem>
>([blankLine])
export const retailReturnRukuLog = get('/retailReturnOrder/returnRukuLog')<RetailReturnId, DataOf<typeof returnRukuLog>>({
  list: [{ list: [blankLine] }],
})
export const retailReturnOrderProof = get('/retailReturnOrder/returnOrderProof')<RetailReturnId, DataOf<typeof returnOrderProof>>([])
export const retailReturnOrderLogList = get('/retailReturnOrder/returnOrderLogList')<RetailReturnId, DataOf<typeof returnOrderLogList>>({
  list: [],
})

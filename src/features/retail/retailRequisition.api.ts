import { blankStockLine } from '@/features/goods/blank.api'
import type { StockLine } from '@/features/stock/stockLine'
import { get, post, type Paging, type Rows } from '@/kit/request'

/** The store can cancel a requisition, the supplier approves or refuses it. */
export const RequisitionStatus = { cancelled: -1, waiting: 1, approved: 2, refused: 3 } as const
export type RequisitionStatus = (typeof RequisitionStatus)[keyof typeof RequisitionStatus]

/** A store's request to get goods from a warehouse of the supplier, or to return goods to it. */
export interface Requisition {
  retail_requisition_id: number
  retail_requisition_sn: string
  /** 1 = the store gets goods, 2 = it returns goods */
  type: 1 | 2
  status: RequisitionStatus
  retail_store_name: string
  created: string
  expected_delivery_date: string
  /** who created the requisition */
  create_manage_name: string
  /** who handles the transfer, once it is approved */
  buyer_manage_name: string
  /** The store's own warehouse is known from the start, the other one is set with the approval. */
  in_warehouse_id: number | ''
  in_warehouse_name: string
  out_warehouse_id: number | ''
  out_warehouse_name: string
  remark: string
}

export type RequisitionLine = StockLine & { retail_requisition_item_id: number }

interface RequisitionId {
  retail_requisition_id: number
}

export const requisitionList = get('/retailRequisition/requisitionList')<
  Paging & {
    /** number of the requisition */
    search?: string
    status?: number | ''
    type?: number | ''
    retail_store_id?: number | ''
    in_warehouse_id?: number | ''
    out_warehouse_id?: number | ''
    start?: string
    end?: string
  },
  Rows<Requisition>
>()
export const requisitionDetail = get('/retailRequisition/requisitionDetail')<
  RequisitionId,
  { requisition: Requisition; items: RequisitionLine[] }
>({ items: [blankStockLine] })
export const updateRequisitionRemark = post('/retailRequisition/updateRequisitionRemark')<RequisitionId & { remark: string }, null>()
/** Lines that are left out are deleted. */
export const editRequisition = post('/retailRequisition/editRequisition')<
  RequisitionId & {
    item_info: (Pick<RequisitionLine, 'retail_requisition_item_id' | 'item_id' | 'item_sku_id' | 'type_unit'> & { total: number })[]
  },
  null
>()
/** Approves or refuses a requisition. An approval creates a transfer between the two warehouses. */
export const auditRequisition = post('/retailRequisition/auditRequisition')<
  RequisitionId &
    (
      | { audit_status: 1; buyer_id: number | ''; out_warehouse_id: number | ''; in_warehouse_id: number | '' }
      | { audit_status: 2; audit_remark: string }
    ),
  null
>()
export const requisitionLogList = get('/retailRequisition/getRequisitionLogList')<
  RequisitionId,
  { created: string; manage_name: string; content: string }[]
>()

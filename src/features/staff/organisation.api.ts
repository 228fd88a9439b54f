import { get, type Paging } from '@/kit/request'
import type { Department, Role, StaffRecord, StaffRow } from './staff'

export interface WorkerQuery extends Paging {
  /** name or phone */
  name?: string
  /** 1 or 2, depending on what the staff member is picked for */
  type?: number
  /** 1 = only salesmen */
  is_salesman?: number
  department_id?: number | ''
  role_id?: number | ''
  status?: string
}

/** How the shop uses the credit limits and payment periods of customers. */
export interface MoneySettings {
  /** 1 = credit limits are used */
  is_credit_money: number
  /** 1 = payment periods are used */
  finance_period_status: number
  /** -1 = no orders from customers beyond their limit or period */
  out_finance_period_order: number
}

export const workerList = get('/manage/workerList')<WorkerQuery, StaffRow[]>()
export const workerInfo = get('/manage/workerInfo')<{ manage_id: number }, StaffRecord>({
  warehouse_ids: [],
  carry_id: [],
  split_warehouse_id: [],
  split_supplier_id: [],
  split_brand_id: [],
  split_category_id: [],
  split_type_id: [],
  warehouse_ids_name: [],
  carry_list: [],
  split_warehouse_list: [],
  split_supplier_list: [],
})
export const departmentList = get('/shop/departmentList')<{}, Department[]>()
export const roleList = get('/shop/roleList')<{}, Role[]>()
export const moneySettings = get('/shop/moneyInfo')<{}, MoneySettings>()

import { get, post, type Paging, type Rows } from '@/kit/request'
import type { CustomField } from '@/features/fields/field'
import type { BusinessArea, Customer, CustomerAccount, CustomerLevel, CustomerMark, PayStatus } from './customer'

/** Filters left empty or at 0 ("全部") don't narrow the list. */
export interface CustomerQuery extends Paging {
  /** name, contact, phone or short code */
  search?: string
  level_id?: number | ''
  type?: number | ''
  status?: number | ''
  business_area_id?: number | number[] | ''
  pay_status?: number | string
  mark?: number[] | ''
  department_id?: number | number[] | ''
  manage_id?: number | ''
  /** 0 = nobody recommended the customer */
  recommend_type?: number | ''
  recommend_id?: number | ''
  /** 1 no limits, 2 a payment period, 3 a credit limit */
  payment_days?: number | ''
  /** 1 fine, 2 near the limit, 3 beyond it */
  credit_money?: number | ''
  finance_period_order?: number | ''
  wholesaler_account_id?: number | ''
  /** whether the customer has ever signed in: 1 yes, -1 no */
  active_status?: number | ''
}

export const customerList = get('/wholesaler/index')<CustomerQuery, Rows<Customer>>()
export const customerInfo = get('/wholesaler/info')<{ wholesaler_id: number }, Customer>()
export const customerDelete = post('/wholesaler/delete')<{ wholesaler_id: number | number[] }, null>()
export const customerFastAdd = post('/wholesaler/fastAdd')<
  { name: string; contact_name: string; user_name: string },
  null,
  { wholesaler_id: number }
>()
export const customerLevelList = get('/wholesaler/getLevelList')<{}, CustomerLevel[]>()
export const markList = get('/wholesaler/getMarkList')<{}, CustomerMark[]>()
export const areaList = get('/wholesaler/getAreaList')<{}, BusinessArea[]>()
export const fieldWholesaler = get('/wholesaler/fieldWholesaler')<{}, CustomField[]>()
export const wholesalerAccountList = get('/wholesaler/wholesalerAccountList')<
  Paging & { wholesaler_id?: number; search?: string },
  Rows<CustomerAccount>
>()

export const batchSetManager = post('/wholesaler/batchSetManager')<
  { wholesaler_ids: number[]; department_id: number; manage_id: number },
  null
>()
export const batchSetArea = post('/wholesaler/batchSetArea')<{ wholesaler_id: number[]; business_area_id: number }, null>()
export const batchSetLevel = post('/wholesaler/batchSetLevel')<{ wholesaler_id: number[]; level_id: number }, null>()
export const batchSetPayStatus = post('/wholesaler/batchSetPayStatus')<{ wholesaler_id: number[]; pay_status: PayStatus }, null>()
export const batchSetType = post('/wholesaler/batchSetType')<{ wholesaler_id: number[]; type: Customer['type'] }, null>()
export const batchSetMark = post('/wholesaler/batchSetMark')<{ wholesaler_id: number[]; mark_id: number[] }, null>()

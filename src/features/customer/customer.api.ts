import { blankField } from '@/features/goods/blank.api'
import { get, post, type Defaults, type Paging, type Rows } from '@/kit/request'
import type { CustomField } from '@/features/fields/field'
import type { OrderRow } from '@/features/order/order'
import type {
  BusinessArea,
  Customer,
  CustomerAccount,
  CustomerFigures,
  EditedCustomer,
  CustomerLevel,
  CustomerLogin,
  CustomerMark,
  CustomerFollowUp,
  PayStatus,
  Registration,
  CustomerSupply,
} from './customer'

/** Filters left empty or at 0 ("全部") don't narrow the list, except `recommend_type`. */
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
  /** 1 = no limits, 2 = a payment period, 3 = a credit limit */
  payment_days?: number | ''
  /** 1 = normal, 2 = near the limit, 3 = beyond it */
  credit_money?: number | ''
  finance_period_order?: number | ''
  wholesaler_account_id?: number | ''
  /** whether the customer has ever signed in: 1 = yes, -1 = no */
  active_status?: number | ''
  /** 1 = only those whose position is known */
  has_location?: number
}

export const customerList = get('/wholesaler/index')<CustomerQuery, Rows<Customer>>()
export const customerInfo = get('/wholesaler/info')<{ wholesaler_id: number }, Customer>({ mark: [], images: [] })
export const customerCreate = post('/wholesaler/create')<EditedCustomer, null>()
export const customerEdit = post('/wholesaler/edit')<EditedCustomer & { wholesaler_id: number }, null>()
export const getCustomerSn = get('/wholesaler/getWholesalerSn')<{}, string>()
export const resetPassword = post('/wholesaler/password')<{ wholesaler_id: number; password: string }, null>()
export const customerDelete = post('/wholesaler/delete')<{ wholesaler_id: number | number[] }, null>()
export const customerFastAdd = post('/wholesaler/fastAdd')<
  { name: string; contact_name: string; user_name: string },
  null,
  { wholesaler_id: number }
>()
export const customerLevelList = get('/wholesaler/getLevelList')<{}, CustomerLevel[]>([{ level_id: 0 }])
export const markList = get('/wholesaler/getMarkList')<{}, CustomerMark[]>()
/** Some servers send ids as strings. The default 0 makes `get` convert them to numbers. */
const area: Defaults<BusinessArea> = { business_area_id: 0 }
area.children = [area]
export const areaList = get('/wholesaler/getAreaList')<{}, BusinessArea[]>([area])
export const fieldWholesaler = get('/wholesaler/fieldWholesaler')<{}, CustomField[]>([blankField])
export const wholesalerAccountList = get('/wholesaler/wholesalerAccountList')<
  Paging & { wholesaler_id?: number; search?: string },
  Rows<CustomerAccount>
>({ list: [{ contact_name: '', status: -1, is_price_show: -1 }] })
/** `password` is only sent to set a new one. */
type AccountForm = Omit<CustomerAccount, 'wholesaler_account_id'> & { password?: string }
export const addWholesalerAccount = post('/wholesaler/addWholesalerAccount')<AccountForm, null>()
export const editWholesalerAccount = post('/wholesaler/editWholesalerAccount')<AccountForm & { wholesaler_account_id: number }, null>()
export const deleteWholesalerAccount = post('/wholesaler/deleteWholesalerAccount')<{ wholesaler_account_ids: number[] }, null>()

// ——— registrations ———

export const customerRegister = get('/wholesaler/register')<Paging & { status: 1; search?: string }, Rows<Registration>>()
export const customerRegisterInfo = get('/wholesaler/registerInfo')<{ wholesaler_register_id: number }, Registration>({ images: [] })
/** This endpoint expects the ids of the labels in `mark` instead of `mark_id`. */
export const registerAgree = post('/wholesaler/registerAgree')<
  Omit<EditedCustomer, 'mark' | 'mark_id'> & { wholesaler_register_id: number; mark: number[] },
  null
>()
export const registerReject = post('/wholesaler/registerReject')<{ wholesaler_register_id: number; remark: string }, null>()

// ——— a customer's activity ———

type OfCustomer = Paging & { wholesaler_id: number }

export const customerAnalysis = get('/wholesaler/wholesalerAnalysis')<
  { wholesaler_id: number },
  { wholesaler_data: CustomerFigures; wholesaler_list: CustomerLogin[] }
>({ wholesaler_list: [] })
export const wholesalerOrderList = get('/wholesaler/wholesalerOrderList')<OfCustomer & { start: string; end: string }, OrderRow[]>()
export const wholesalerVisit = get('/wholesaler/wholesalerVisit')<
  OfCustomer & { start_time: string; end_time: string },
  Rows<CustomerFollowUp>
>()
export const itemViewHistory = get('/wholesaler/itemViewHistory')<
  OfCustomer,
  Rows<{ name: string; view_time: string; images: string[]; title: string; item_sn: string }>
>({ list: [{ images: [] }] })
export const customerSearches = get('/wholesaler/itemSearch')<OfCustomer, Rows<{ content: string; number: number; name: string }>>()

// ——— a customer's goods ———

export const addWholesalerOftenItem = post('/wholesaler/addWholesalerOftenItem')<{ wholesaler_id: number; item_sku_ids: number[] }, null>()
export const deleteWholesalerOftenItem = post('/wholesaler/deleteWholesalerOftenItem')<
  { wholesaler_id: number; item_sku_ids: number[] },
  null
>()
export const customerSupplyList = get('/wholesaler/supplierItemList')<OfCustomer, Rows<CustomerSupply>>({
  list: [{ images: [], supplier_list: [] }],
})
export const addSupplierItem = post('/wholesaler/addSupplierItem')<{ wholesaler_id: number; item_sku_id: number[] }, null>()
export const bindSupplier = post('/wholesaler/bindSupplier')<{ supplier_id: number; wholesaler_supplier_id: number }, null>()
export const deleteSupplierItem = post('/wholesaler/deleteSupplierItem')<{ wholesaler_supplier_id: number[] }, null>()

// ——— batch changes ———

export const batchSetManager = post('/wholesaler/batchSetManager')<
  { wholesaler_ids: number[]; department_id: number; manage_id: number },
  null
>()
export const batchSetArea = post('/wholesaler/batchSetArea')<{ wholesaler_id: number[]; business_area_id: number }, null>()
export const batchSetLevel = post('/wholesaler/batchSetLevel')<{ wholesaler_id: number[]; level_id: number }, null>()
export const batchSetPayStatus = post('/wholesaler/batchSetPayStatus')<{ wholesaler_id: number[]; pay_status: PayStatus }, null>()
export const batchSetType = post('/wholesaler/batchSetType')<{ wholesaler_id: number[]; type: Customer['type'] }, null>()
export const batchSetMark = post('/wholesaler/batchSetMark')<{ wholesaler_id: number[]; mark_id: number[] }, null>()

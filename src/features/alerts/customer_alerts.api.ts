import type { Customer, CustomerFigures } from '@/features/customer/customer'
import type { Money } from '@/common/money'
import { get, post, type Paging } from '@/kit/request'
import type { AlertKey, AlertThresholds } from './alerts'

/** Which alerts the shop gets, in which order, and for which customers. */
export interface WarningRule extends AlertThresholds {
  warning_sort: AlertKey[]
  disable_warning: AlertKey[]
  /** 0 = all, 1 = members, 2 = wholesalers */
  warning_wholesaler_type: 0 | 1 | 2
  /** empty = all levels */
  warning_level_ids: number[]
  warning_tags: number[]
}

/** A customer to whom an alert applies. */
export interface AlertRow
  extends
    Pick<Customer, 'wholesaler_id' | 'level_name' | 'contact_name' | 'mobile' | 'province' | 'city' | 'district' | 'address'>,
    Omit<CustomerFigures, 'return_money' | 'last_login_days'> {
  wholesaler_warning_id: string
  wholesaler_name: string
  last_ordered: string
  register_time: string
  reg_days: number
  week_order_money: Money
  last_week_order_money: Money
  refund_money: Money
  recent_order_count: number
  unpaid_order_money: Money
  suspect_peer_view_count: number
  last_view: string
}

export interface AlertQuery extends Paging {
  module: AlertKey
  search?: string
  level_id?: number | ''
  business_area_id?: number | ''
  salesman_id?: number | ''
  mark?: number[] | ''
}

export const warningRule = get('/wholesalerWarning/warningRule')<{}, WarningRule>({
  warning_wholesaler_type: 0,
  warning_level_ids: [],
  warning_tags: [],
})
export const setWarningRule = post('/wholesalerWarning/setWarningRule')<WarningRule, null>()
export const warningSummary = get('/wholesalerWarning/warningSummary')<{}, Partial<Record<AlertKey, number>>>()
export const warningDetailList = get('/wholesalerWarning/warningDetailList')<AlertQuery, { list: AlertRow[]; count: number }>()
export const batchCancelWarning = post('/wholesalerWarning/batchCancelWarning')<
  { wholesaler_ids: number[]; module: AlertKey; cancel_remind_days: number },
  null
>()

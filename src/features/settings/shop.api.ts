import { get, post } from '@/kit/request'

/** Name, logo and contact details of the shop. */
export interface ShopBase {
  shop_name: string
  shop_logo: string
  customer_phone: string
  company_mobile: string
  /** contact person */
  company_name: string
  company_address: string
}

/** Opening and closing time, "hh:MM:ss" or '' if not set. */
export interface Hours {
  start: string
  end: string
}

export interface BusinessTime {
  /** 1 = open, 0 = closed for now */
  shop_open_status: 0 | 1
  /** 1 = the opening hours below apply */
  open_status: 0 | 1
  /** 1 = hours by weekday (`open_weekday`), 2 = the same hours every day (`open_time`) */
  open_time_type: 1 | 2
  open_weekday: Record<string, Hours>
  open_time: Record<string, Hours>
}

/** How staff are told of customers who need attention. */
export interface WarningNotice {
  wholesaler_warning_status: 1 | -1
  /** 1 = push message, 2 = notice in the app */
  wholesaler_warning_method: number[]
  /** 1 = administrators, 2 = heads of departments, 3 = salesmen */
  wholesaler_warning_user_type: number[]
  /** "hh:MM" */
  wholesaler_warning_time: string
}

export const shopBaseList = get('/shop/shopBaseList')<{}, ShopBase>({
  shop_logo: '',
  customer_phone: '',
  company_mobile: '',
  company_name: '',
  company_address: '',
})
export const editShopBase = post('/shop/editShopBase')<ShopBase, null>()
export const shopBusinessTime = get('/shop/shopBusinessTime')<{}, BusinessTime>()
export const editBusinessTime = post('/shop/editBusinessTime')<BusinessTime, null>()
export const warningNotice = get('/shop/warningNotice')<{}, WarningNotice>({
  wholesaler_warning_method: [],
  wholesaler_warning_user_type: [],
  wholesaler_warning_time: '',
})
export const editWarningNotice = post('/shop/editWarningNotice')<WarningNotice, null>()

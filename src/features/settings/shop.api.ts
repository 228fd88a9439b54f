import { get, post } from '@/kit/request'

/** How customers reach the shop. */
export interface ShopBase {
  shop_name: string
  shop_logo: string
  customer_phone: string
  company_mobile: string
  /** who answers there */
  company_name: string
  company_address: string
}

/** Two times of a day, "hh:MM:ss", empty while unset. */
export interface Hours {
  start: string
  end: string
}

export interface BusinessTime {
  /** 1 open, 0 resting */
  shop_open_status: 0 | 1
  /** 1 = the shop has hours of its own */
  open_status: 0 | 1
  /** 1 by weekday, 2 the same every day */
  open_time_type: 1 | 2
  open_weekday: Record<string, Hours>
  open_time: Record<string, Hours>
}

/** How staff are told of customers who need attention. */
export interface WarningNotice {
  wholesaler_warning_status: 1 | -1
  /** 1 push message, 2 notice in the app */
  wholesaler_warning_method: number[]
  /** 1 administrators, 2 heads of departments, 3 salesmen */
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

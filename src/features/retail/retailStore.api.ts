import { get, post, type Defaults, type Paging, type Rows } from '@/kit/request'
import type { RetailGoods } from './retailItem.api'

export type Flag = 1 | -1
/** A number as the user typed it. */
export type TypedNumber = string | number

/** "hh:MM:ss", or '' for not set */
export interface StoreHours {
  start: string
  end: string
}
export type Weekday = 'Monday' | 'Tuesday' | 'Wednesday' | 'Thursday' | 'Friday' | 'Saturday' | 'Sunday'

/** A courier service, and whether a store uses it. */
export interface ServiceProvider {
  intraCode: string
  intraName: string
  image: string
  /** what it charges */
  remark: string
  /** 4 = certified */
  storeStatus: number
  /** 1 = the store uses it */
  status: Flag
}

/** How a store brings its goods to the buyers. */
export interface StoreDelivery {
  /** 1 = own riders, 2 = courier services */
  delivery_method: number[]

  /** own riders: 1 = one fee for the whole area, 2 = by distance */
  fee_calculation_type: 1 | 2
  base_fee: TypedNumber
  base_distance: TypedNumber
  excess_distance_per_km: TypedNumber
  excess_fee_per_km: TypedNumber
  free_weight_limit: TypedNumber
  weight_limit: TypedNumber
  excess_weight_fee_per_kg: TypedNumber
  /** 1 = a radius around the store, 2 = a custom area */
  range_division_type: 1 | 2
  /** km */
  delivery_radius: TypedNumber
  /** corners of the custom area: latitude, longitude */
  geo_points: [number, number][]

  /** courier services: 1 = chosen by the platform, 2 = those in `service_provider` */
  fee_type: 1 | 2
  service_provider: Record<string, ServiceProvider>
  default_service_provider: string
  instant_range_division_type: 1 | 2
  instant_delivery_radius: TypedNumber
  instant_geo_points: [number, number][]
  is_auto_call: Flag
  /** minutes from the confirmation of an order until a courier is called */
  call_start_time: TypedNumber

  is_reservation: Flag
  /** how far ahead buyers can book a delivery: 1 = today only, 2 = two days, 3 = three days */
  can_reservation_day: 1 | 2 | 3 | ''
  can_reservation_time: StoreHours

  /** 1 = the buyer never pays freight */
  is_merchant_shipping_fee: Flag
  free_shipping_threshold: TypedNumber
  min_order_amount: TypedNumber
}

export interface StoreForm extends StoreDelivery {
  retail_store_name: string
  contact_person: string
  contact_phone: string
  province_id: number | ''
  province_name: string
  city_id: number | ''
  city_name: string
  district_id: number | ''
  district_name: string
  detail_address: string
  longitude: number | ''
  latitude: number | ''
  /** 1 = pick-up point, 2 = shop that sells and delivers. The server sends the numbers as strings. */
  retail_store_type: (number | string)[]
  warehouse_id: number | ''
  warehouse_name: string
  allow_negative_stock: Flag
  status: Flag
  /** 1 = the main store */
  is_default: Flag

  /** 1 = open for business, -1 = closed */
  shop_open_status: Flag
  /** 1 = open during the hours below, -1 = open all day */
  open_status: Flag
  /** 1 = by weekday, 2 = the same every day */
  open_time_type: 1 | 2
  open_weekday: Record<Weekday, StoreHours>
  open_time: Record<'One' | 'Two' | 'Three', StoreHours>

  recommendation: string
  business_license_images: string
  retail_store_images: string[]
}

export interface RetailStore extends StoreForm {
  retail_store_id: number
  /** 0 = courier services can't be used yet */
  kdn_store_status?: number
}

/** Goods of a store. `status`: 1 = on sale, -1 = not on sale. */
export interface StoreGoods extends RetailGoods {
  retail_store_item_id: number
  status: Flag
}

export interface StoreQuery extends Paging {
  search?: string
  status?: number
  /** a list, or its JSON text */
  retail_store_type?: number[] | string
  province_id?: number | ''
  city_id?: number | ''
  district_id?: number | ''
}

interface StoreId {
  retail_store_id: number
}

const hours = { start: '', end: '' }
const blankStore: Defaults<RetailStore> = {
  retail_store_images: [],
  delivery_method: [],
  geo_points: [],
  instant_geo_points: [],
  open_weekday: { Monday: hours, Tuesday: hours, Wednesday: hours, Thursday: hours, Friday: hours, Saturday: hours, Sunday: hours },
  open_time: { One: hours, Two: hours, Three: hours },
  can_reservation_time: hours,
}

export const retailStoreList = get('/retailStore/retailStoreList')<StoreQuery, Rows<RetailStore>>({ list: [blankStore] })
export const getRetailStore = get('/retailStore/getRetailStore')<StoreId, RetailStore>(blankStore)
export const addRetailStore = post('/retailStore/addRetailStore')<StoreForm, null>()
export const editRetailStore = post('/retailStore/editRetailStore')<RetailStore, null>()
export const editRetailStoreStatus = post('/retailStore/editRetailStoreStatus')<{ retail_store_ids: number[]; status: Flag }, null>()
/** Returns the courier services by their codes. */
export const getServiceProvider = get('/retailStore/serviceData')<{}, Record<string, ServiceProvider> | null>()

// ——— goods of a store ———

export const retailStoreRelevancyItemList = get('/retailStore/retailStoreRelevancyItemList')<
  StoreId & { search?: string; category_id?: number } & Paging,
  Rows<StoreGoods>
>({ list: [{ images: [] }] })
export const retailStoreRelevancyItem = post('/retailStore/retailStoreRelevancyItem')<StoreId & { item_ids: number[] }, null>()
export const cancelStoreItem = post('/retailStore/cancelStoreItem')<StoreId & { retail_store_item_ids: number[] }, null>()
export const cancelAllStoreItem = post('/retailStore/cancelAllStoreItem')<StoreId, null>()
export const editStoreItemStatus = post('/retailStore/editStoreItemStatus')<
  StoreId & { retail_store_item_ids: number[]; status: Flag },
  null
>()

import { isMobile } from '@/common/mobile'
import type { LocatedAddress } from '@/features/place/place'
import type { Checks } from '@/ui/checks'
import type { Flag, StoreHours, RetailStore, ServiceProvider, StoreForm, Weekday } from './retailStore.api'

/** A store as the form edits it. Its address uses the field names of `LocatedAddress`, like the addresses in other forms. */
export type EditedStore = Omit<
  StoreForm,
  'province_name' | 'city_name' | 'district_name' | 'detail_address' | keyof LocatedAddress | 'retail_store_type'
> &
  LocatedAddress & { retail_store_type: number[] }

const noHours = (): StoreHours => ({ start: '', end: '' })
export const SHORT_WEEKDAYS: Record<Weekday, string> = {
  Monday: '一',
  Tuesday: '二',
  Wednesday: '三',
  Thursday: '四',
  Friday: '五',
  Saturday: '六',
  Sunday: '日',
}

export const blankStore = (providers: Record<string, ServiceProvider>): EditedStore => ({
  retail_store_name: '',
  contact_person: '',
  contact_phone: '',
  province_id: '',
  province: '',
  city_id: '',
  city: '',
  district_id: '',
  district: '',
  address: '',
  longitude: '',
  latitude: '',
  retail_store_type: [],
  warehouse_id: '',
  warehouse_name: '',
  allow_negative_stock: -1,
  status: 1,
  is_default: -1,
  shop_open_status: 1,
  open_status: -1,
  open_time_type: 1,
  open_weekday: Object.fromEntries(Object.keys(SHORT_WEEKDAYS).map((day) => [day, noHours()])) as StoreForm['open_weekday'],
  open_time: { One: noHours(), Two: noHours(), Three: noHours() },
  recommendation: '',
  business_license_images: '',
  retail_store_images: [],
  delivery_method: [],
  fee_calculation_type: 1,
  base_fee: '',
  base_distance: '',
  excess_distance_per_km: '',
  excess_fee_per_km: '',
  free_weight_limit: '',
  weight_limit: '',
  excess_weight_fee_per_kg: '',
  range_division_type: 1,
  delivery_radius: 2,
  geo_points: [],
  fee_type: 1,
  service_provider: Object.fromEntries(Object.entries(providers).map(([code, row]) => [code, { ...row, status: -1 }])),
  default_service_provider: '',
  instant_range_division_type: 1,
  instant_delivery_radius: 10,
  instant_geo_points: [],
  is_auto_call: 1,
  call_start_time: '',
  is_reservation: -1,
  can_reservation_day: '',
  can_reservation_time: noHours(),
  is_merchant_shipping_fee: -1,
  free_shipping_threshold: '',
  min_order_amount: '',
})

/**
 * Converts a stored store for the form. Names and notes of the courier services come from `providers`, the store only says which
 * ones it uses.
 */
export function editedStore(
  { province_name: province, city_name: city, district_name: district, detail_address: address, ...own }: RetailStore,
  providers: Record<string, ServiceProvider>,
): EditedStore & { retail_store_id: number } {
  const service_provider = Object.fromEntries(
    Object.entries(own.service_provider ?? {}).map(([code, row]) => [code, { ...row, ...providers[code], status: row.status }]),
  )
  return {
    ...own,
    province,
    city,
    district,
    address,
    service_provider,
    retail_store_type: own.retail_store_type.map(Number),
    delivery_method: own.delivery_method.map(Number),
  }
}

const SENT_AS_BOOLEAN = [
  'allow_negative_stock',
  'is_default',
  'open_status',
  'is_reservation',
  'is_merchant_shipping_fee',
  'is_auto_call',
  'shop_open_status',
] as const

/** Converts the form for the server, which also expects the switches as booleans, in fields ending with `_boolean`. */
export function sentStore<T extends EditedStore>({ province, city, district, address, ...own }: T) {
  const booleans = Object.fromEntries(
    SENT_AS_BOOLEAN.map((field) => [`${field}_boolean`, own[field as keyof typeof own] === (1 satisfies Flag)]),
  )
  return { ...own, ...booleans, province_name: province, city_name: city, district_name: district, detail_address: address }
}

export const storeChecks: Checks<EditedStore> = {
  retail_store_name: ({ retail_store_name: name }) => (!name.trim() ? '请输入门店名称' : name.length > 20 && '门店名称不能超过20个字符'),
  contact_person: ({ contact_person: name }) => (!name.trim() ? '请输入联系人' : name.length > 32 && '联系人不能超过32个字符'),
  contact_phone: ({ contact_phone: phone }) => (!phone ? '请输入联系方式' : !isMobile(phone) && '请输入正确的手机号'),
  province_id: ({ province_id }) => !province_id && '请选择省市区',
  longitude: ({ longitude, latitude }) => !(Number(longitude) && Number(latitude)) && '请在地图上选择门店位置',
  retail_store_type: ({ retail_store_type }) => !retail_store_type.length && '请选择门店类型',
  warehouse_id: ({ warehouse_id }) => !warehouse_id && '请选择关联仓库',
}

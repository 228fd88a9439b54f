import type { CustomerAddress } from '@/features/customer/customer'
import type { LocatedAddress } from '@/features/place/place'
import type { Receiver } from '../order'

/** Who receives goods, and where. */
export type AddressFields = LocatedAddress & { name: string; mobile: string }

export const blankAddress: AddressFields = {
  name: '',
  mobile: '',
  province: '',
  province_id: '',
  city: '',
  city_id: '',
  district: '',
  district_id: '',
  address: '',
  latitude: '',
  longitude: '',
}

/** Converts an address to the receiver fields of an order; `addressOf` converts it back. Missing fields become ''. */
export const receiverOf = (from: Partial<AddressFields>): Receiver => ({
  receiver_name: from.name ?? '',
  receiver_mobile: from.mobile ?? '',
  receiver_province: from.province ?? '',
  receiver_province_id: from.province_id ?? '',
  receiver_city: from.city ?? '',
  receiver_city_id: from.city_id ?? '',
  receiver_district: from.district ?? '',
  receiver_district_id: from.district_id ?? '',
  receiver_address: from.address ?? '',
  receiver_lat: from.latitude ?? '',
  receiver_lng: from.longitude ?? '',
})

export const addressOf = (from: Receiver): AddressFields => ({
  name: from.receiver_name,
  mobile: from.receiver_mobile,
  province: from.receiver_province,
  province_id: from.receiver_province_id,
  city: from.receiver_city,
  city_id: from.receiver_city_id,
  district: from.receiver_district,
  district_id: from.receiver_district_id,
  address: from.receiver_address,
  latitude: from.receiver_lat,
  longitude: from.receiver_lng,
})

export const fullAddress = ({ province, city, district, address }: CustomerAddress) => province + city + district + address

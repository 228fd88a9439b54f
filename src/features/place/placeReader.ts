import type { LocatedAddress } from './place'
import { addressParse, type ParsedAddress } from '@/features/order/order.api'

/** Contact data found in a pasted text. */
export type ReadContact = Partial<LocatedAddress & { name: string; mobile: string }>

/** Returns only the fields found in the text, so that the form's other fields keep their values. */
export async function readContact(text: string): Promise<ReadContact> {
  const { data } = await addressParse({ address: text })
  const { name, formatted_address: address } = data
  const mobile = String(data.mobile).replace(/\D/g, '').slice(0, 11)
  return { ...(name && { name }), ...(mobile && { mobile }), ...regionOf(data), ...(address && { address, latitude: '', longitude: '' }) }
}

/** Converts a place on the map to an address: the region with the shop's codes, and the street followed by the place's name. */
export async function readPlace({ address, name }: { address: string; name: string }): Promise<Partial<LocatedAddress>> {
  const { data } = await addressParse({ address })
  const street = data.formatted_address
  return { ...regionOf(data), address: street && name.endsWith(street) ? name : street + name }
}

function regionOf({ province, city, district }: ParsedAddress): Partial<LocatedAddress> {
  if (!province.code) return {}
  const code = ({ code }: { code: number | string }, digits: number) => (code ? Number(String(code).slice(0, digits)) : '')
  return {
    province_id: code(province, 2),
    province: province.name,
    city_id: code(city, 4),
    city: city.name,
    district_id: code(district, 6),
    district: district.name,
  }
}

import type { LocatedAddress } from './place'
import { addressParse, type ParsedAddress } from '@/features/order/order.api'

/** What a pasted text may tell of somebody. */
export type ReadContact = Partial<LocatedAddress & { name: string; mobile: string }>

/** Only what the text holds, so that nothing else gives way. */
export async function readContact(text: string): Promise<ReadContact> {
  const { data } = await addressParse({ address: text })
  const { name, formatted_address: address } = data
  const mobile = String(data.mobile).replace(/\D/g, '').slice(0, 11)
  return { ...(name && { name }), ...(mobile && { mobile }), ...regionOf(data), ...(address && { address, latitude: '', longitude: '' }) }
}

/** The region in the shop's own codes, and the street with the place's name behind it. */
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

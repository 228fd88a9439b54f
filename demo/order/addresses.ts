import { addressOf } from '@/features/order/address/address'
import type { ParsedAddress } from '@/features/order/order.api'
import type * as orderApi from '@/features/order/order.api'
import type { Receiver } from '@/features/order/order'
import { findCustomer } from '../customer/records'
import { regions } from '../place/regions'
import { search } from '../filters'
import { barePage, done, needRow, Refusal, withRight, type Call, type Handlers } from '../handlers'
import { FOLLOW_UPS, SALES } from '../session/rights'
import { nextId, type Shop } from '../world'

type AddressApi = Pick<typeof orderApi, 'addressList' | 'addAddress' | 'editAddress' | 'addressDelete' | 'addressParse'>

const { addressList, addressParse, ...changes }: Handlers<AddressApi> = {
  addressList(query, { shop }) {
    const isFound = search('name', 'mobile')
    const rows = shop.customerAddresses.filter(
      (row) => row.wholesaler_id === Number(query.wholesaler_id) && isFound(row, query.search ?? ''),
    )
    return barePage(rows, query)
  },
  addAddress({ wholesaler_id, ...form }, { shop, world }) {
    findCustomer(shop, wholesaler_id)
    const isFirst = !shop.customerAddresses.some((row) => row.wholesaler_id === wholesaler_id)
    shop.customerAddresses.push({ address_id: nextId(world), wholesaler_id, is_default: isFirst ? 1 : -1, ...checked(form) })
    return done('新增成功')
  },
  editAddress({ address_id, ...form }, { shop }) {
    const row = findAddress(shop, address_id)
    Object.assign(row, checked({ ...row, ...form }))
    return done('修改成功')
  },
  addressDelete({ address_id }, { shop }) {
    shop.customerAddresses.splice(shop.customerAddresses.indexOf(findAddress(shop, address_id)), 1)
    return done('删除成功')
  },
  addressParse: ({ address }) => parse(address),
}

export const addressRoutes = {
  addressParse,
  ...withRight(SALES, { addressList }),
  ...withRight(['order_list', 'add_order', 'wholesaler_list', ...FOLLOW_UPS], changes),
}

/** The receiver becomes the customer's default address. */
export function keepAddress({ shop, world }: Call, wholesaler_id: number, receiver: Receiver): void {
  const place = addressOf(receiver)
  const held = shop.customerAddresses.find((row) => row.wholesaler_id === wholesaler_id && row.is_default === 1)
  if (held) Object.assign(held, place)
  else shop.customerAddresses.push({ address_id: nextId(world), wholesaler_id, is_default: 1, ...place })
}

const findAddress = (shop: Shop, id: number) => needRow(shop.customerAddresses, 'address_id', id, '地址不存在或已删除')

type Form = Partial<Omit<Shop['customerAddresses'][number], 'address_id' | 'is_default' | 'wholesaler_id'>>

function checked({ name = '', mobile = '', address = '', latitude = '', longitude = '', ...form }: Form) {
  const { province = '', province_id = '', city = '', city_id = '', district = '', district_id = '' } = form
  if (!name.trim()) throw new Refusal('请填写收货人')
  if (!/^1\d{10}$|^0\d{9,11}$/.test(mobile)) throw new Refusal('请填写正确的收货电话')
  if (!province_id) throw new Refusal('请选择收货区域')
  if (!address.trim()) throw new Refusal('请填写详细地址')
  return {
    name: name.trim(),
    mobile,
    address: address.trim(),
    latitude,
    longitude,
    province,
    province_id,
    city,
    city_id,
    district,
    district_id,
  }
}

/** Finds name, phone and region in a text; what is left is the detailed address. */
function parse(text: string): ParsedAddress {
  const mobile = /1\d{10}/.exec(text.replace(/(\d)[ -](?=\d)/g, '$1'))?.[0] ?? ''
  const parts = text
    .replace(/1[\d -]{10,12}/, ' ')
    .split(/[\s,，;；、]+/)
    .filter(Boolean)
  const places = regions.flatMap((province) =>
    (province.children ?? []).flatMap((city) => (city.children ?? []).map((district) => ({ province, city, district }))),
  )
  const short = (name: string) => name.replace(/(省|市|区|县|自治州|特别行政区|(壮族|回族|维吾尔)?自治区)$/, '')
  const whole = parts.join('')
  const has = (name: string) => name.length > 1 && whole.includes(name)
  const score = ({ province, city, district }: (typeof places)[number]) =>
    (has(district.name) ? 4 : 0) + (has(short(city.name)) ? 2 : 0) + (has(short(province.name)) ? 1 : 0)
  const best = places.reduce((found, place) => (score(place) > score(found) ? place : found), places[0])
  const reached = score(best)
  const region = (place: { name: string; area_code: number }, isFound: boolean) =>
    isFound ? { name: place.name, code: place.area_code } : { name: '', code: '' }

  const names = [best.province.name, short(best.province.name), best.city.name, short(best.city.name), best.district.name]
  const isPlace = (part: string) => /[省市区县路街道巷号栋楼村镇]/.test(part) || names.includes(part)
  const name = parts.find((part) => !isPlace(part) && part.length <= 6) ?? ''
  const street = parts.filter((part) => isPlace(part) || part.length > 6).join('')
  const formatted_address = reached
    ? names.reduce((rest, place) => (rest.startsWith(place) ? rest.slice(place.length).replace(/^[省市]/, '') : rest), street)
    : street
  return {
    province: region(best.province, reached > 0),
    city: region(best.city, reached > 1),
    district: region(best.district, reached >= 4),
    formatted_address,
    name,
    mobile,
  }
}

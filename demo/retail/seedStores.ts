import type { StoreHours, RetailStore, ServiceProvider } from '@/features/retail/retailStore.api'
import { blankStore, SHORT_WEEKDAYS } from '@/features/retail/storeForm'
import { regionOf } from '../place/regions'
import { localTime, nextId, type Shop, type World } from '../world'
import type { StoredStore } from './tables'

export const PROVIDERS: Record<string, ServiceProvider> = Object.fromEntries(
  [
    ['FEILU', '飞鹿快送', '3公里内6元起，每超出1公里加收2元', 4],
    ['XINSHI', '城市信使', '5公里内8元起，夜间加收3元', 4],
    ['JIKE', '即刻同城', '按重量计费，5公斤内9元', 1],
  ].map(([intraCode, intraName, remark, storeStatus]) => [
    intraCode,
    {
      intraCode,
      intraName,
      remark,
      storeStatus,
      image: `/v3/pictures/text/3a7afe/${String(intraName)[0]}.svg`,
      status: -1,
    } as ServiceProvider,
  ]),
)

const hours = (start: number, end: number): StoreHours => ({ start: `${String(start).padStart(2, '0')}:00:00`, end: `${end}:00:00` })
const everyDay = (of: (day: number) => StoreHours) =>
  Object.fromEntries(Object.keys(SHORT_WEEKDAYS).map((day, index) => [day, of(index)])) as RetailStore['open_weekday']

/** name, district, position, address, contact, and the settings that differ from those of a new store */
const STORES: [string, number, number, number, string, string, Partial<StoredStore>][] = [
  [
    '丰禾生鲜（高桥总店）',
    430111,
    28.1803,
    113.0262,
    '韶山中路180号高桥大市场东门',
    '刘晓芸',
    {
      is_default: 1,
      retail_store_type: ['1', '2'],
      kdn_store_status: 1,
      delivery_method: [1, 2],
      open_status: 1,
      open_time_type: 2,
      open_time: { One: hours(7, 12), Two: hours(14, 21), Three: { start: '', end: '' } },
      base_fee: 5,
      fee_type: 2,
      default_service_provider: 'FEILU',
      call_start_time: 5,
      is_reservation: 1,
      can_reservation_day: 2,
      can_reservation_time: hours(9, 20),
      free_shipping_threshold: 69,
      min_order_amount: 20,
      recommendation: '早上七点开门，当天采摘的蔬菜先到先得',
      retail_store_images: ['店', '菜', '果'].map((text) => `/v3/pictures/text/1f9d55/${text}.svg`),
      business_license_images: '/v3/pictures/text/0052ff/执照.svg',
    },
  ],
  [
    '丰禾生鲜（五一广场地铁站店）',
    430102,
    28.1953,
    112.9764,
    '五一大道789号负一层',
    '彭志强',
    {
      retail_store_type: ['2'],
      kdn_store_status: 1,
      delivery_method: [2],
      open_status: 1,
      open_weekday: everyDay((day) => (day < 5 ? hours(8, 22) : hours(9, 23))),
      instant_delivery_radius: 5,
      call_start_time: 10,
      free_shipping_threshold: 99,
      min_order_amount: 30,
    },
  ],
  [
    '丰禾生鲜（麓山南路大学城第三学生食堂旁店）',
    430104,
    28.1794,
    112.9429,
    '麓山南路2号',
    '蒋倩',
    {
      retail_store_type: ['1', '2'],
      kdn_store_status: 1,
      delivery_method: [1, 2],
      range_division_type: 2,
      fee_calculation_type: 2,
      allow_negative_stock: 1,
      base_fee: 3,
      base_distance: 2,
      excess_distance_per_km: 1,
      excess_fee_per_km: 1.5,
      free_weight_limit: 10,
      weight_limit: 5,
      excess_weight_fee_per_kg: 2,
      geo_points: [
        [28.1862, 112.9354],
        [28.1871, 112.9489],
        [28.1776, 112.9531],
        [28.1702, 112.9462],
        [28.1733, 112.9338],
      ],
      is_merchant_shipping_fee: 1,
    },
  ],
  [
    '丰禾星沙自提点',
    430121,
    28.2489,
    113.0826,
    '开元中路151号通程广场南门',
    '汤立群',
    { retail_store_type: ['1'], recommendation: '下单后两小时可提货' },
  ],
  [
    '丰禾生鲜（湘府中路店）',
    430103,
    28.1121,
    112.9829,
    '湘府中路8号',
    '易文',
    {
      retail_store_type: ['1', '2'],
      kdn_store_status: 0,
      delivery_method: [1],
      delivery_radius: 3,
      base_fee: 4,
      free_shipping_threshold: 59,
    },
  ],
  [
    '丰禾生鲜（四方坪老店）',
    430105,
    28.2322,
    113.0035,
    '四方坪路18号',
    '邹美玲',
    { status: -1, shop_open_status: -1, retail_store_type: ['2'], kdn_store_status: 1, delivery_method: [1], base_fee: 5 },
  ],
]

/** Creates the stores, each with its own warehouse that serves no customers of the shop. */
export function seedStores(world: World, shop: Shop): void {
  for (const [retail_store_name, district, latitude, longitude, detail_address, contact_person, own] of STORES) {
    const place = shop.retailStores.length
    const contact_phone = `1370731${2100 + place * 113}`
    const warehouse_id = nextId(world)
    shop.warehouses.push({
      warehouse_id,
      name: `${/（(.+?)(店)?）/.exec(retail_store_name)?.[1] ?? retail_store_name}门店仓`,
      warehouse_sn: `MD0${place + 1}`,
      contact_name: contact_person,
      mobile: contact_phone,
      address: detail_address,
      is_default: -1,
      is_disable: 0,
      area_status: 2,
      business_area_ids: [],
      remark: '',
    })
    const { province_id, province, city_id, city, district_id, district: district_name } = regionOf(district)
    const {
      province: _province,
      city: _city,
      district: _district,
      address: _address,
      warehouse_name: _name,
      ...blank
    } = blankStore(PROVIDERS)
    shop.retailStores.push({
      ...blank,
      retail_store_id: nextId(world),
      retail_store_name,
      contact_person,
      contact_phone,
      detail_address,
      latitude,
      longitude,
      warehouse_id,
      province_id,
      province_name: province,
      city_id,
      city_name: city,
      district_id,
      district_name,
      service_provider: Object.fromEntries(
        Object.entries(PROVIDERS).map(([code, row], index) => [code, { ...row, status: own.fee_type === 2 && index < 2 ? 1 : -1 }]),
      ),
      ...own,
    })
  }
  for (const [index, { retail_store_id, contact_person, contact_phone }] of shop.retailStores.entries()) {
    const admin = {
      qq: '',
      email: '',
      weixin: '',
      retail_store_id,
      password: '',
      created: localTime(new Date(Date.now() - (95 - index) * 86_400_000)),
    }
    shop.storeAdmins.push({
      ...admin,
      retail_manage_id: nextId(world),
      manage_name: contact_person,
      contact_phone,
      login_account: `store${index + 1}`,
      status: index === 5 ? -1 : 1,
      weixin: index ? '' : 'fenghe-gaoqiao',
    })
    if (index < 3)
      shop.storeAdmins.push({
        ...admin,
        retail_manage_id: nextId(world),
        manage_name: ['谭小艳', '贺鹏', '欧阳静怡'][index],
        contact_phone: `1580731${4400 + index * 71}`,
        login_account: `store${index + 1}b`,
        status: 1,
      })
  }
}

import { money } from '@/common/money'
import type { CustomerAddress, InvoiceHeader } from '@/features/customer/customer'
import type { LocatedAddress } from '@/features/place/place'
import { config } from '@/kit/config'
import { seededRandom, type Random } from '../random'
import { regionOf } from '../place/regions'
import { localTime, nextId, type Shop, type World } from '../world'
import { blankCustomer } from './records'
import type { CustomerActivity } from './seedActivity'
import type { CustomerTables, StoredCustomer } from './tables'

/** district, its centre, streets, the business area that serves it */
const DISTRICTS: [number, number, number, string[], number][] = [
  [430102, 113.0213, 28.1936, ['五一大道', '远大一路', '马王堆中路', '人民东路'], 2],
  [430103, 112.9832, 28.1211, ['芙蓉南路一段', '湘府中路', '黄兴南路', '书院路'], 2],
  [430104, 112.9134, 28.2204, ['麓山南路', '枫林三路', '银盆南路', '潇湘中路'], 3],
  [430105, 112.9903, 28.2497, ['芙蓉北路', '三一大道', '湘江中路', '四方坪路'], 2],
  [430111, 113.0371, 28.1446, ['韶山中路', '劳动东路', '香樟路', '万家丽中路'], 2],
  [430121, 113.0847, 28.2461, ['开元中路', '星沙大道', '漓湘中路', '板仓南路'], 4],
  [430211, 113.0822, 27.8268, ['泰山路', '黄河北路', '长江南路'], 6],
  [430202, 113.1732, 27.8553, ['新华东路', '红旗中路'], 6],
  [430304, 112.9695, 27.8719, ['芙蓉大道', '建设南路', '河东大道'], 7],
  [420106, 114.3162, 30.5539, ['中南路', '武珞路', '徐东大街'], 8],
  [420103, 114.2709, 30.6014, ['解放大道', '新华路', '青年路'], 8],
]

const AREAS: [number, string, number][] = [
  [1, '长沙片区', 0],
  [2, '河东市区', 1],
  [3, '河西高校区', 1],
  [4, '星沙', 1],
  [5, '株潭片区', 0],
  [6, '株洲', 5],
  [7, '湘潭', 5],
  [8, '武汉', 0],
]

/** Names of the first customers. Tests refer to them by these names. */
const NAMED = [
  '福满果蔬批发(朝阳店)',
  '老张火锅食材',
  '学府路第三食堂',
  '顺发便利(解放路)',
  '湖南省长沙市岳麓区麓山南路大学城第三学生食堂（二楼风味餐厅）采购部',
]
const FRONT = [
  '兴隆',
  '家家乐',
  '湘里人家',
  '好又多',
  '金谷',
  '百味',
  '聚福',
  '佳惠',
  '乐万家',
  '天天鲜',
  '九里香',
  '辣妹子',
  '楚味',
  '四季青',
  '隆平',
  '一品',
]
const KINDS = [
  '生鲜超市',
  '粮油店',
  '土菜馆',
  '便利店',
  '早餐铺',
  '烘焙坊',
  '农家菜',
  '果蔬批发',
  '火锅店',
  '幼儿园食堂',
  '酒楼',
  '副食商行',
]
const SURNAMES = [...'李王张刘陈杨黄周吴徐孙胡朱高林何郭马罗梁宋郑谢韩唐冯']
const GIVEN = ['伟', '秀英', '建华', '丽', '志明', '芳', '海涛', '桂兰', '俊杰', '晓燕', '国强', '雪梅', '文博', '小红', '立新', '思远']

export function seedCustomers(world: World): void {
  world.shops.forEach((shop, index) => {
    const on = index ? -1 : 1
    Object.assign(shop, {
      customers: [],
      customerLevels: ['普通客户', '银牌客户', '金牌客户', '钻石客户'].map((name, at) => ({ level_id: at + 1, name })),
      customerMarks: ['账期稳定', '价格敏感', '早班配送', '需冷链', '重点维护', '新店开业'].map((name, at) => ({
        wholesaler_mark_id: at + 1,
        name,
      })),
      businessAreas: AREAS.map(([business_area_id, name, parent_id]) => ({ business_area_id, name, parent_id })),
      customerAddresses: [],
      invoiceHeaders: [],
      customerAccounts: [],
      customerFields: index ? [] : FIELDS,
      moneyInfo: { is_credit_money: on, finance_period_status: on, out_finance_period_order: 1 },
    } satisfies Omit<CustomerTables, keyof CustomerActivity>)
    const random = seededRandom(7 + index)
    for (let number = 0; number < (index ? 20 : 132); number++) shop.customers.push(customer(world, shop, number, random))
  })
}

const FIELDS: Shop['customerFields'] = [
  {
    field_key: 'wholesaler_1',
    field_name: '门店类型',
    field_type: 3,
    is_required: 1,
    is_edit: 1,
    select_list: [
      { field_select_list_id: 1, name: '餐饮' },
      { field_select_list_id: 2, name: '零售' },
      { field_select_list_id: 3, name: '食堂' },
    ],
  },
  { field_key: 'wholesaler_2', field_name: '营业面积(㎡)', field_type: 2, is_required: 0, is_edit: 1 },
  { field_key: 'wholesaler_3', field_name: '开业日期', field_type: 5, time_type: 1, is_required: 0, is_edit: 1 },
]

const oneOf = <T>(list: readonly T[], random: Random) => list[random(list.length)]

const daysAgo = (days: number) => localTime(new Date(Date.now() - days * 86_400_000))

function customer(world: World, shop: Shop, number: number, random: Random): StoredCustomer {
  const wholesaler_id = nextId(world)
  const [district, longitude, latitude, streets, business_area_id] = DISTRICTS[number % DISTRICTS.length]
  const name = NAMED[number] ?? `${FRONT[number % FRONT.length]}${KINDS[Math.floor(number / FRONT.length + number) % KINDS.length]}`
  const contact_name = random(15) ? oneOf(SURNAMES, random) + oneOf(GIVEN, random) : ''
  const mobile = `1${oneOf(['37', '38', '39', '50', '86'], random)}${String(10_000_000 + number * 613_517 + shop.info.shop_id).slice(-8)}`
  const salesmen = shop.staff.filter((staff) => staff.is_salesman === 1 && staff.status === 1)
  const salesman = salesmen[number % salesmen.length]
  const place = placeIn(district, longitude, latitude, streets, random)
  // A few customers are less than 300 m from where the app's maps start, so that these don't open on empty ground.
  if (number % 33 === 11) {
    place.latitude = Number((config.location.lat + ((number % 5) - 2) * 0.0008).toFixed(6))
    place.longitude = Number((config.location.lng + ((number % 7) - 3) * 0.0007).toFixed(6))
  }
  const company = number % 3 === 0

  const record: StoredCustomer = {
    ...blankCustomer(shop),
    wholesaler_id,
    wholesaler_sn: `KH${String(number + 1).padStart(6, '0')}`,
    remark_sn: number % 2 ? `k${number + 1}` : null,
    name,
    contact_name,
    mobile,
    user_name: mobile,
    status: number % 17 === 16 ? -1 : 1,
    // Earlier than all seeded orders.
    created: daysAgo(100 + number * 5),
    last_login: number % 4 === 3 ? '' : daysAgo(random(12)),
    type: number % 5 === 4 ? 1 : 2,
    level_id: shop.customerLevels[number % 4].level_id,
    department_id: salesman.department_id,
    manage_id: salesman.manage_id,
    business_area_id,
    mark_id: number % 3 ? [1 + (number % 6)] : [1 + random(3), 4 + random(3)],
    ...recommender(shop, number, salesman.manage_id),
    ...place,
    ...limits(number, random),
    advance: money(number % 4 === 1 ? 200 * (1 + random(40)) : 0),
    cash_back: money(number % 9 === 0 ? 12.5 * random(20) : 0),
    field_list: shop.customerFields.length && number % 2 ? { wholesaler_1: 1 + (number % 3), wholesaler_2: String(30 + number * 4) } : {},
    ...(company && {
      finances_name: `${place.city.slice(0, 2)}${name.replace(/\(.*|（.*/, '')}有限公司`,
      finances_code: `91430100MA4L${String(number + 1000)}XQ`,
    }),
  }
  shop.customerAddresses.push(...addresses(world, record, number, random))
  if (number % 2 === 0) shop.invoiceHeaders.push(...headers(world, record))
  if (number % 7 === 0) shop.customerAccounts.push(...accounts(world, record, number))
  return record
}

function placeIn(district: number, longitude: number, latitude: number, streets: string[], random: Random): LocatedAddress {
  return {
    ...regionOf(district),
    address: `${oneOf(streets, random)}${1 + random(480)}号`,
    longitude: Number((longitude + (random(300) - 150) / 10_000).toFixed(6)),
    latitude: Number((latitude + (random(300) - 150) / 10_000).toFixed(6)),
  }
}

function recommender(shop: Shop, number: number, manageId: number): Pick<StoredCustomer, 'recommend_type' | 'recommend_id'> {
  if (number % 10 === 9) return { recommend_type: 1, recommend_id: shop.customers[number - 6].wholesaler_id }
  if (number % 10 === 5) return { recommend_type: 2, recommend_id: manageId }
  return { recommend_type: 0, recommend_id: '' }
}

/** Returns a customer's limits and debt. Customers on account cover every state: within, near, beyond and without limits. */
function limits(number: number, random: Random) {
  const pay_status = ([3, 3, 1, 2, 3, 1] as const)[number % 6]
  if (pay_status !== 3) return { pay_status }
  const credit = oneOf([5_000, 10_000, 20_000, 50_000, 1_000_000], random)
  const used = [0.4, 0.93, 1.08, 0.2, 1, 0][number % 7] ?? 0.5
  const days = [8, 27, 38, 0, 14, 26][number % 8] ?? 3
  return {
    pay_status,
    ...(number % 5 !== 3 && { credit_money: money(credit), credit_tip_money: money(credit / 10) }),
    ...(number % 5 !== 2 && { finance_period: 30, finance_tip_period: 5 }),
    use_credit_money: money(Math.round(credit * used * 100) / 100),
    owed_since: used ? daysAgo(days).slice(0, 10) : '',
  }
}

function addresses(
  world: World,
  { wholesaler_id, name, contact_name, mobile, ...customer }: StoredCustomer,
  number: number,
  random: Random,
): CustomerAddress[] {
  const { province_id, province, city_id, city, district_id, district, address, latitude, longitude } = customer
  const own = { province_id, province, city_id, city, district_id, district, address, latitude, longitude }
  const doors = [address, `${address}后门卸货区`, `${address}负一楼冷库，货车由东侧坡道进入，到达前请先电话联系`].slice(0, 1 + (number % 3))
  return doors.map((door, index) => ({
    ...own,
    address_id: nextId(world),
    wholesaler_id,
    name: index ? oneOf(SURNAMES, random) + oneOf(GIVEN, random) : contact_name || name.slice(0, 10),
    mobile: index ? `139${String(20_000_000 + number * 4_711 + index)}` : mobile,
    address: door,
    is_default: index ? -1 : 1,
  }))
}

function headers(world: World, customer: StoredCustomer): (InvoiceHeader & { wholesaler_id: number })[] {
  const { wholesaler_id, mobile, city, address, finances_name, finances_code, contact_name, name } = customer
  const person: InvoiceHeader = {
    wholesaler_invoice_id: nextId(world),
    is_default: finances_name ? -1 : 1,
    header_type: 1,
    finances_name: contact_name || name,
    finances_code: '',
    finances_address: '',
    finances_mobile: mobile,
    finances_bank: '',
    finances_bank_card: '',
  }
  const company: InvoiceHeader = {
    ...person,
    wholesaler_invoice_id: nextId(world),
    is_default: 1,
    header_type: 2,
    finances_name,
    finances_code,
    finances_address: `${city}${address}`,
    finances_bank: '中国建设银行长沙分行',
    finances_bank_card: `43001${String(wholesaler_id).padStart(14, '7')}`,
  }
  return (finances_name ? [company, person] : [person]).map((header) => ({ ...header, wholesaler_id }))
}

function accounts(world: World, { wholesaler_id, name, contact_name }: StoredCustomer, number: number) {
  return ['采购', '收货'].slice(0, 1 + (number % 2)).map((duty, index) => ({
    wholesaler_account_id: nextId(world),
    wholesaler_id,
    name: `${name.slice(0, 12)}${duty}`,
    contact_name,
    user_name: `buyer${wholesaler_id}${index + 1}`,
    password: '',
    status: (number % 21 ? 1 : -1) as 1 | -1,
    is_price_show: (index ? -1 : 1) as 1 | -1,
  }))
}

import type { Registration } from '@/features/customer/customer'
import { seededRandom } from '../random'
import { regionOf } from '../place/regions'
import { localTime, nextId, type Shop, type World } from '../world'
import type { CustomerTables } from './tables'

/** Tables that are filled after the orders, because they depend on what was bought. */
export type CustomerActivity = Pick<
  CustomerTables,
  'customerLogins' | 'goodsViews' | 'goodsSearches' | 'oftenItems' | 'customerSuppliers' | 'registrations'
>

const WORDS = ['酱油', '大米', '牛奶', '火锅底料', '鸡翅', '食用油', '面粉', '纸巾', '可乐', '虾仁', '青菜', '鸡蛋']

/** Seeds what customers did besides ordering, and the registrations of new customers that wait for review. */
export function seedCustomerActivity(world: World): void {
  world.shops.forEach((shop, index) => {
    Object.assign(shop, {
      customerLogins: [],
      goodsViews: [],
      goodsSearches: [],
      oftenItems: [],
      customerSuppliers: [],
      registrations: index ? [] : registrations(world),
    } satisfies CustomerActivity)
    shop.customers.forEach((customer, number) => live(world, shop, customer, number))
  })
}

function live(
  world: World,
  shop: Shop,
  { wholesaler_id, contact_name, name, last_login }: Shop['customers'][number],
  number: number,
): void {
  const random = seededRandom(101 + number)
  const account = contact_name || name
  const ago = (days: number) => localTime(new Date(Date.now() - days * 86_400_000 - random(500) * 60_000))
  const bought = [
    ...new Set(shop.orders.filter((order) => order.wholesaler_id === wholesaler_id && order.status > 0).flatMap((order) => order.lines)),
  ]
  const skus = [...new Set(bought.map((line) => line.item_sku_id))]

  if (last_login) {
    const first = (Date.now() - Date.parse(last_login.replace(' ', 'T'))) / 86_400_000
    for (let login = 0; login < 3 + (number % 12); login++) {
      shop.customerLogins.push({
        wholesaler_id,
        login_manner: 1 + random(3),
        login_time: login ? ago(first + login * 3) : last_login,
        login_port: ['WeChatApp', 'WeChat', 'WebH5'][random(3)],
      })
    }
    for (const [place, line] of bought.slice(0, 17).entries())
      shop.goodsViews.push({ wholesaler_id, name: account, item_id: line.item_id, view_time: ago(first + place) })
    for (const content of WORDS.slice(number % 4, 4 + (number % 8)))
      shop.goodsSearches.push({ wholesaler_id, name: account, content, number: 1 + random(9) })
  }
  shop.oftenItems.push(
    ...skus
      .slice(0, number % 5 === 4 ? 0 : 6)
      .map((item_sku_id) => ({ wholesaler_id, wholesaler_often_item_id: nextId(world), item_sku_id })),
  )
  if (number % 4) return
  for (const [place, item_sku_id] of skus.slice(0, 3).entries()) {
    const goods = shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === item_sku_id))
    shop.customerSuppliers.push({
      wholesaler_id,
      wholesaler_supplier_id: nextId(world),
      item_sku_id,
      supplier_id: place ? (goods?.supplier_list[0] ?? shop.suppliers[place]).supplier_id : undefined,
    })
  }
}

/** name, contact, mobile, district, address */
const WAITING: [string, string, string, number, string][] = [
  ['阿婆菜馆(五一店)', '谭美玲', '13787120011', 430102, '五一大道218号'],
  ['麓南小吃城', '邹建国', '13787120022', 430104, '麓山南路320号二楼'],
  ['星沙实验幼儿园食堂', '柳青', '13787120033', 430121, '开元中路96号'],
  ['悦来客栈连锁酒店管理有限公司长沙火车南站店后厨采购组', '欧阳文静', '13787120044', 430111, '花侯路18号'],
  ['小杨生煎', '杨帆', '13787120055', 430103, '黄兴南路88号'],
  ['湘江渔村', '', '13787120066', 430104, '潇湘中路506号'],
]

const registrations = (world: World) =>
  WAITING.map(([name, contact_name, mobile, district, address], index): Registration & { password: string } => ({
    wholesaler_register_id: nextId(world),
    status: 1,
    password: '',
    name,
    contact_name,
    mobile,
    user_name: mobile,
    ...regionOf(district),
    address,
    images: index % 2 ? [] : ['/v3/pictures/text/0052ff/照.svg', '/v3/pictures/text/ff7d00/店.svg'],
    created: localTime(new Date(Date.now() - index * 5 * 3_600_000)),
  }))

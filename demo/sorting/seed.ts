import { quantity } from '@/common/money'
import { AUXILIARY_UNIT, UnitType } from '@/common/units'
import { defaultLabelPrintConfig } from '@/features/sorting/labelConfig'
import * as steps from '../order/steps'
import type { StoredCustomer } from '../customer/tables'
import type { Kind } from '../goods/catalogue'
import { addGoods } from '../goods/seed'
import { existingGoods, goodsOf, salesWarehouses } from '../goods/records'
import { moveNow } from '../ledger/stock'
import { priceLine } from '../order/prices'
import { headOf } from '../order/seed'
import type { Call } from '../handlers'
import { localTime, nextId, type World } from '../world'

/** Fresh goods that restaurants and canteens order for the next morning. */
const FRESH: Kind[] = [
  {
    category: '生鲜/当日鲜货/鲜菜',
    icon: 'leafy-green',
    units: '斤',
    brands: '田间来',
    goods: '带露小白菜 当日采 2.3|本地菠菜 当日采 3.4|香葱 当日采 5.2|带泥莲藕 当日挖 4.6',
  },
  { category: '生鲜/当日鲜货/鲜菜', icon: 'carrot', units: '斤 ~筐20', brands: '田间来', goods: '水洗胡萝卜 中号 1.7|沙瓤西红柿 大果 2.9' },
  {
    category: '生鲜/当日鲜货/鲜肉',
    icon: 'cut-of-meat',
    units: 'kg',
    brands: '绿牧场',
    goods: '去皮前腿肉（热鲜，当日凌晨屠宰，去骨去皮修整） 热鲜 27.8|去皮前腿肉（热鲜，当日凌晨屠宰，带骨） 热鲜 24.5|猪棒骨 热鲜 18.9',
  },
  { category: '生鲜/当日鲜货/鲜肉', icon: 'poultry-leg', units: 'kg ~箱10', brands: '绿牧场', goods: '三黄鸡 冰鲜 19.8' },
  { category: '生鲜/当日鲜货/蛋豆', icon: 'egg', units: '枚 板30', brands: '绿牧场', goods: '初生鲜鸡蛋 45g 0.9' },
  { category: '生鲜/当日鲜货/蛋豆', icon: 'beans', units: '块', brands: '田间来', goods: '手工老豆腐 500g 3.5' },
]

/** The first shop asks when a weight is far from what was ordered, the second refuses it. */
export function seedSorting({ shops }: World): void {
  shops.forEach((shop, index) => {
    shop.sorting = {
      threshold: { fresh_sorting_threshold: '20.00', fresh_sorting_threshold_status: index ? 1 : -1, fresh_many_sorting: 1 },
      date_type: 1,
      shop: {
        company_name: shop.info.shop_name,
        item_type1: '产地',
        item_type2: '储存条件',
        item_type3: '等级',
        item_type4: '',
        item_type5: '',
        item_type6: '',
      },
      label: {
        ...defaultLabelPrintConfig,
        shop_print_config: defaultLabelPrintConfig.shop_print_config
          .filter(({ field }) => ['wholesaler_name', 'item_title', 'sort_number', 'order_sn'].includes(field))
          .map((row) => ({ ...row, showLabel: row.field === 'wholesaler_name' ? -1 : 1, size: row.field === 'wholesaler_name' ? 2 : 1 })),
      },
      groups: [],
      day: '',
      sorted: {},
    }
  })
}

const CUSTOMERS = 60

type Today = Pick<Call, 'world' | 'shop' | 'now'>

/**
 * Adds the day's fresh orders to every shop. This runs before each request, so the orders
 * exist from the first request of a day on, and no figure jumps later.
 */
export function withFreshOrders(world: World): World {
  for (const shop of world.shops) takeFreshOrders({ world, shop, now: localTime() })
  return world
}

/** Creates the day's fresh orders, unless they exist already: 400 lines of 60 customers. */
function takeFreshOrders(call: Today): void {
  const { world, shop, now } = call
  const today = now.slice(0, 10)
  if (shop.sorting.day === today) return
  shop.sorting.day = today
  const customers = shop.customers.filter((row) => row.status === 1 && !row.is_deleted).slice(0, CUSTOMERS)
  if (!shop.sorting.groups.length) openFresh(call, customers)
  const fresh = existingGoods(shop).filter((goods) =>
    shop.sorting.groups.some(({ type, members }) => type === 1 && members.includes(goods.item_id)),
  )
  const [warehouse] = salesWarehouses(shop)
  if (!customers.length || !fresh.length || !warehouse) return

  const midnight = new Date().setHours(0, 0, 0, 0)
  const plans = Array.from({ length: CUSTOMERS }, (_, place) => {
    const customer = customers[place % customers.length]
    const lines = Array.from({ length: place % 3 ? 7 : 6 }, (_, at) => {
      const goods = fresh[(place * 5 + at) % fresh.length]
      const type_unit = goods.unit_type === UnitType.auxiliary ? AUXILIARY_UNIT : goods.unit_type === UnitType.several ? 2 : 1
      const total = quantity(type_unit === 1 ? 3 + ((place * 7 + at * 5) % 18) : 1 + ((place + at) % 3))
      const remark = (place + at) % 11 ? '' : ['要嫩一点的', '切块，分两袋装'][at % 2]
      return { ...priceLine(shop, customer, { item_sku_id: goods.sku[0].item_sku_id, type_unit, total }), remark }
    })
    return { customer, lines, created: localTime(new Date(midnight + ((Date.now() - midnight) * place) / CUSTOMERS)) }
  })

  const staff = shop.staff[0]
  const needs = new Map<number, number>()
  for (const line of plans.flatMap(({ lines }) => lines))
    needs.set(line.item_sku_id, (needs.get(line.item_sku_id) ?? 0) + Number(line.unit_total))
  const arriving = [...needs].map(([item_sku_id, total]) => ({
    item_sku_id,
    warehouse_id: warehouse.warehouse_id,
    total: quantity(Math.ceil(total * 1.5)),
    price: goodsOf(shop, item_sku_id)!.cost_price,
  }))
  moveNow({ world, shop, staff, now: `${today} 00:00:00` }, 'in', arriving, { reason: 'other' })
  plans.forEach(({ customer, lines, created }, place) => {
    const context = { world, shop, staff, now: created }
    const order = steps.createOrder(context, headOf(shop, { customer, staff, number: place * 25 }, created), lines)
    steps.review(context, order)
    steps.financeReview(context, order)
  })
}

/** Adds the fresh goods, and the groups by which goods and customers are sorted. */
function openFresh({ world, shop }: Today, customers: StoredCustomer[]): void {
  const id = () => nextId(world)
  const group = (type: 1 | 2, group_name: string, members: number[]) => ({ group_id: id(), group_name, type, members })
  const goods = FRESH.map((kind) =>
    kind.goods.split('|').map((text) => {
      const row = addGoods(shop, id, kind, kind.brands, text)
      Object.assign(row, { status: 1, check_status: 1, presell: -1, combination_status: -1, seckill_status: -1 })
      return row.item_id
    }),
  )
  const route = (part: number) => customers.filter((_, place) => place % 2 === part).map((row) => row.wholesaler_id)
  shop.sorting.groups = [
    group(1, '蔬菜', goods.slice(0, 2).flat()),
    group(1, '肉禽蛋豆', goods.slice(2).flat()),
    group(2, '城东线', route(0)),
    group(2, '城西线', route(1)),
  ]
}

/** Returns how many of the unit make a kilogram: 2 for 斤, which is half a kilogram. */
export const perKilogram = (unit_name: string) => quantity(unit_name === '斤' ? 2 : 1)

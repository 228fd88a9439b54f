import { add, compare, money, multiply, plain, roundMoney, subtract, type Money, type Quantity } from '@/common/money'
import type { UnitType } from '@/common/units'

export type PriceKind = 'purchase_price' | 'retail_price' | 'cost_price'

/** Goods with all their prices, or one of their specifications, which also has a `name`. */
export interface PriceRecord {
  item_id: number
  /** If all specifications share one price, the record of the goods has the id of any of them. */
  item_sku_id: number
  title: string
  item_sn: string
  images: string[]
  name?: string
  /** 1 = a specification */
  is_sku?: 1
  /** 0 for goods without specifications */
  sku_count: number
  /** 1 = each specification has its own prices */
  sku_price_type: 1 | -1
  unit_type: UnitType
  /** 1 = each unit has its own order price, -1 = the assist units' prices follow from the base unit's */
  unit_price_type: 1 | -1
  purchase_price: Money
  unit1_price?: Money
  unit2_price?: Money
  retail_price?: Money
  cost_price?: Money
  cost_price1?: Money
  cost_price2?: Money
  unit_name: string
  unit1_name?: string
  unit2_name?: string
  assist1_unit_id?: number
  assist2_unit_id?: number
  assist1_bsoperation?: Quantity
  assist2_bsoperation?: Quantity
  children?: PriceRecord[]
}

/** Marks specifications that have their own prices with `is_sku`, so that they are shown with their names. */
export const withSkus = (goods: PriceRecord): PriceRecord =>
  goods.sku_count > 0 && goods.sku_price_type === 1 ? { ...goods, children: goods.children?.map((sku) => ({ ...sku, is_sku: 1 })) } : goods

/** Whose special price it is: 1 = a customer level's, 2 = a business area's, 3 = one customer's */
export type SpecialKind = 1 | 2 | 3

/** The special prices of a customer level, a business area or a customer for goods. 0 and '' mean "no price". */
export interface SpecialPrice {
  name: string
  price: Money | ''
  unit1_price: Money | ''
  unit2_price: Money | ''
  unit_name: string
  unit_name1?: string
  unit_name2?: string
  assist1_unit_id?: number
  assist2_unit_id?: number
  /** missing until the price is stored */
  item_price_id?: number
  /** 1 = can have quantity steps */
  price_status: 0 | 1
  level_id?: number
  wholesaler_id?: number
  business_area_id?: number
  parent_id?: number
  children?: SpecialPrice[]
}

/** The price from the quantity `total` on. */
export interface PriceStep {
  ladder_id: number
  total: Quantity | ''
  price: Money | ''
  unit_id?: number
}

export const MAX_STEPS = 5

export const hasPrice = ({ price, unit1_price, unit2_price }: SpecialPrice) =>
  [price, unit1_price, unit2_price].some((own) => compare(money(own), 0) > 0)

/** Returns the lowest areas of the tree, which customers belong to. `path`: the names from the top level down, "华东/上海". */
export const leavesOf = (areas: SpecialPrice[], above = ''): (SpecialPrice & { path: string })[] =>
  areas.flatMap((area) =>
    area.children?.length ? leavesOf(area.children, `${above}${area.name}/`) : [{ ...area, path: above + area.name }],
  )

/** Returns the first problem with the quantity steps, if any. Empty steps at the end are ignored. */
export function stepsFault(steps: { total: string; price: string }[]): string | undefined {
  const last = steps.findLastIndex(({ total, price }) => total || price)
  const filled = steps.slice(0, last + 1)
  if (filled.some(({ total, price }) => !total && !price)) return '请顺序设置阶梯价！'
  if (filled.some(({ total, price }) => !(Number(total) > 0 && Number(price) > 0))) return '请输入正确的数值!'
  if (filled.some(({ total }, index) => index && Number(total) <= Number(filled[index - 1].total))) return '输入数量必须大于上一层设置！'
}

/** Returns the price that a formula calculates from the prices of goods. */
export function byFormula(
  goods: Partial<Record<PriceKind, Money>>,
  { factor, rule, factor_value }: { factor: PriceKind; rule: '+' | '-' | '*'; factor_value: string },
): Money {
  const value = money(factor_value)
  if (rule === '*') return roundMoney(multiply(goods[factor], Number(value)))
  return roundMoney((rule === '-' ? subtract : add)(money(goods[factor]), value))
}

/** A whole number or one with up to two decimals. */
export const isPrice = (text: string) => /^(0|[1-9]\d*)(\.\d{1,2})?$/.test(text)

/** Normalizes a typed number: ".5" becomes "0.5", and a text without digits ''. */
export const tidy = (typed: unknown) => (/\d/.test(String(typed ?? '')) ? plain(money(typed)) : '')

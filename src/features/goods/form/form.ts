import { isZero, multiply, roundMoney, toNumber, type Money, type Quantity } from '@/common/money'
import { UnitType } from '@/common/units'
import { valuesOf, type FieldValues } from '@/features/fields/field'
import type { Goods, PresellTerms, Sku } from '../goods'

/** `T` with its amounts as the user typed them. */
type Typed<T> = { [K in keyof T]: NonNullable<T[K]> extends Money | Quantity ? string | number : T[K] }

/** Fields that are '' until the user has chosen something. */
type Chosen =
  | 'item_id'
  | 'category_id'
  | 'brand_id'
  | 'unit_id'
  | `assist${'' | 1 | 2}_unit_id`
  | 'default_order_unit'
  | 'split_type'
  | 'split_value'

/** Fields that only stored goods have. */
type Stored = 'sku' | 'sku_count' | 'stock_sale' | 'count_saled' | 'combination_status' | 'seckill_status'
type Redefined = 'presell_info' | 'field_list' | 'sort' | 'shelf_life' | 'loss_rate'

/** Goods as the form and its sub-pages edit them. Saving sends the whole record. */
export interface GoodsForm extends Typed<Omit<Goods, Chosen | Stored | Redefined>>, Record<Chosen, number | ''> {
  sort: string | number
  shelf_life: string | number
  loss_rate: string | number
  /** its specifications, including those to be removed */
  mulspeclist: SkuForm[]
  is_skus: boolean
  /** whether the extension attributes are unfolded */
  isExtend: boolean
  cost_price1: string | number
  cost_price2: string | number
  presell_info: PresellForm
  field_list: FieldValues
}

/** A specification in the form. It has no `item_sku_id` until it is stored. */
export type SkuForm = Typed<Omit<Sku, 'item_sku_id' | 'item_id'>> & { item_sku_id?: number; item_id?: number | '' }
export type PresellForm = Record<Exclude<keyof PresellTerms, 'presell_type' | 'deposit_type' | 'ship_time_type'>, string> &
  Required<Pick<PresellTerms, 'presell_type' | 'deposit_type' | 'ship_time_type'>>

const blankTerms = (): PresellForm => ({
  presell_type: 1,
  deposit_type: 1,
  ship_time_type: 1,
  deposit: '',
  deposit_per: '',
  deposit_start: '',
  deposit_end: '',
  final_pay_start: '',
  final_pay_end: '',
  end_time: '',
  ship_time: '',
  pay_ship_day: '',
  presell_total: '',
  one_presell: '',
})

export const blankGoods = (): GoodsForm => ({
  item_id: '',
  title: '',
  item_sn: '',
  type: 1,
  category_id: '',
  category_name: '',
  brand_id: '',
  brand_name: '',
  alias: '',
  remark_sn: '',
  description: '',
  sort: 99,
  status: 1,
  is_fee_ship_status: 1,
  is_gift: 0,
  item_label: [],
  item_label_info: [],
  loss_rate: '',
  isExtend: false,
  item_type1: '',
  item_type2: '',
  item_type3: '',
  item_type4: '',
  item_type5: '',
  item_type6: '',
  field_list: {},

  unit_type: -1,
  unit_id: '',
  unit_name: '',
  assist1_unit_id: '',
  assist1_unit_name: '',
  assist1_bsoperation: '',
  assist2_unit_id: '',
  assist2_unit_name: '',
  assist2_bsoperation: '',
  assist_unit_id: '',
  assist_unit_name: '',
  assist_bsoperation: '',
  order_unit: [2, 2, 2],
  default_order_unit: '',
  default_order_unit_name: '',
  quantity: 0,
  total_multiple: 0,
  unit1_total_multiple: 0,
  unit2_total_multiple: 0,
  unit_price_type: -1,

  purchase_price: '',
  unit1_price: '',
  unit2_price: '',
  retail_price: '',
  cost_price: '',
  cost_price1: '',
  cost_price2: '',
  barcode: '',
  unit1_barcode: '',
  unit2_barcode: '',
  weight: 0,
  unit1_weight: '',
  unit2_weight: '',
  length: '',
  width: '',
  height: '',
  unit1_length: '',
  unit1_width: '',
  unit1_height: '',
  unit2_length: '',
  unit2_width: '',
  unit2_height: '',

  is_skus: false,
  sku_attr: [],
  mulspeclist: [],
  sku_price_type: -1,

  images: [],
  video: '',
  content: '',

  stock_max: 0,
  stock_min: 0,
  stock_safe: 0,
  shelf_life: 0,
  count_saled_virtual: 0,
  supplier_list: [],

  presell: -1,
  presell_info: blankTerms(),

  supply_type: 1,
  split_type: '',
  split_value: '',
  split_value_name: '',
  is_purchase_limit: 0,
  purchase_limit_type: 1,
  purchase_limit_total: 0,
})

/** Converts stored goods to the form's record. Fields that the form doesn't show are kept, because saving sends the whole record. */
export function goodsFormOf(goods: Goods): GoodsForm {
  const known = Object.entries(goods).filter(([, value]) => value !== undefined && value !== null)
  const cost = (units?: Quantity) =>
    isZero(units) || isZero(goods.cost_price) ? '' : toNumber(roundMoney(multiply(goods.cost_price, units)))
  const extension = [1, 2, 3, 4, 5, 6].map((number) => goods[`item_type${number}` as 'item_type1'])
  return {
    ...blankGoods(),
    cost_price1: cost(goods.assist1_bsoperation),
    cost_price2: cost(goods.assist2_bsoperation),
    ...Object.fromEntries(known),
    assist1_unit_name: goods.unit1_name ?? '',
    assist2_unit_name: goods.unit2_name ?? '',
    is_skus: goods.sku_count > 0,
    mulspeclist: goods.sku_count > 0 ? (structuredClone(goods.sku) as unknown as SkuForm[]) : [],
    isExtend: extension.some(Boolean),
    field_list: valuesOf(goods.field_list),
    presell_info: termsOf(goods),
  }
}

function termsOf({ presell, presell_info }: Goods): PresellForm {
  const isUnset = (value: unknown) => value === undefined || value === null || value === '0000-00-00 00:00:00' || Number(value) === 0
  const terms = Object.entries(presell_info).map(([name, value]) => [
    name,
    isUnset(value) ? '' : typeof value === 'number' && !name.endsWith('_type') ? String(value) : value,
  ])
  const form: PresellForm = { ...blankTerms(), ...Object.fromEntries(terms) }
  return { ...form, ship_time: form.ship_time.split(' ')[0], ...(presell === -1 && { presell_type: 1, ship_time_type: 1 }) }
}

/** Copies stored goods for a new record. Barcodes are left out, because they identify the original. Specifications are generated later. */
export function copiedGoods(goods: Goods, item_sn: string): GoodsForm {
  const { sku: _, ...form } = goodsFormOf(goods) as GoodsForm & Partial<Pick<Goods, 'sku'>>
  return { ...form, item_sn, barcode: '', unit1_barcode: '', unit2_barcode: '', mulspeclist: [] }
}

/** The values of a specification as text: "红色/30cm". */
export const valuesOfSku = ({ mulspec1_value, mulspec2_value, mulspec3_value }: SkuForm) =>
  [mulspec1_value, mulspec2_value, mulspec3_value].filter(Boolean).join('/')

export const liveSkus = ({ mulspeclist }: Pick<GoodsForm, 'mulspeclist'>) => mulspeclist.filter((row) => row.del_status !== 2)

export const hasOwnPrices = ({ is_skus, sku_price_type }: Pick<GoodsForm, 'is_skus' | 'sku_price_type'>) => is_skus && sku_price_type === 1

/** Returns the price of goods. If their specifications have their own prices, it is the lowest of them. */
export function priceOf(goods: GoodsForm, price: UnitSlot['price']): string | number {
  const own = hasOwnPrices(goods)
    ? liveSkus(goods)
        .map((row) => Number(row[price]))
        .filter(Boolean)
    : []
  return own.length ? Math.min(...own) : (goods[price] ?? '')
}

/** A unit of goods, with the names of its fields in the record and in each specification. */
export interface UnitSlot {
  name: string
  prefix: '' | 'unit1_' | 'unit2_'
  price: 'purchase_price' | 'unit1_price' | 'unit2_price'
  cost: 'cost_price' | 'cost_price1' | 'cost_price2'
  /** how many base units it contains */
  baseUnits: string | number
}

/** The base unit, which may not be chosen yet, and the assist units in use. */
export function slotsOf({
  unit_name,
  assist1_unit_name = '',
  assist2_unit_name = '',
  assist1_bsoperation = '',
  assist2_bsoperation = '',
}: GoodsForm): UnitSlot[] {
  const slots: UnitSlot[] = [
    { name: unit_name, prefix: '', price: 'purchase_price', cost: 'cost_price', baseUnits: 1 },
    { name: assist1_unit_name, prefix: 'unit1_', price: 'unit1_price', cost: 'cost_price1', baseUnits: assist1_bsoperation },
    { name: assist2_unit_name, prefix: 'unit2_', price: 'unit2_price', cost: 'cost_price2', baseUnits: assist2_bsoperation },
  ]
  return slots.filter(({ name }, index) => index === 0 || name)
}

/** The units with a price of their own. The prices of the others are calculated from the base unit's. */
export const pricedSlots = (goods: GoodsForm) =>
  slotsOf(goods).filter(({ prefix }) => !prefix || (goods.unit_type === UnitType.several && goods.unit_price_type === 1))

import type { GoodsUnit, UnitType } from '@/common/units'
import type { Money, Quantity } from '@/common/money'
import type { SentFieldValues } from '@/features/fields/field'

/**
 * The units of goods: the base unit, and either up to two assist units (`assist1_…`, `assist2_…`) or one auxiliary unit (`assist_…`).
 * `…_bsoperation`: how many base units one of them contains.
 */
export interface GoodsUnits {
  unit_type: UnitType
  unit_id: number
  unit_name: string
  assist1_unit_id?: number
  assist1_unit_name?: string
  assist1_bsoperation?: Quantity
  assist2_unit_id?: number
  assist2_unit_name?: string
  assist2_bsoperation?: Quantity
  assist_unit_id?: number
  assist_unit_name?: string
  assist_bsoperation?: Quantity
  /** Whether customers can order in the base unit, assist unit 1 and 2: 1 = yes, 2 = no. Only used if `unit_type` is `several`. */
  order_unit: (1 | 2)[]
  default_order_unit?: number
  default_order_unit_name?: string
  /** minimum order in base units, 0 = none */
  quantity: Quantity
  /** Order quantities in the base unit, assist unit 1 and 2 must be multiples of these. 0 and 1 allow any quantity. */
  total_multiple: Quantity
  unit1_total_multiple: Quantity
  unit2_total_multiple: Quantity
}

/** Price, barcode, weight and size of the base unit and of both assist units. The auxiliary unit has none. */
export interface PerUnit {
  /** what customers pay, not what the shop paid */
  purchase_price: Money
  unit1_price?: Money
  unit2_price?: Money
  barcode: string
  unit1_barcode?: string
  unit2_barcode?: string
  weight?: Quantity
  unit1_weight?: Quantity
  unit2_weight?: Quantity
  length?: Quantity
  width?: Quantity
  height?: Quantity
  unit1_length?: Quantity
  unit1_width?: Quantity
  unit1_height?: Quantity
  unit2_length?: Quantity
  unit2_width?: Quantity
  unit2_height?: Quantity
}

/** One specification: a combination of up to three values. Goods without specifications have one row without values. */
export interface Sku extends PerUnit {
  item_sku_id: number
  item_id: number
  sku_sn: string
  mulspec1_value?: string
  mulspec2_value?: string
  mulspec3_value?: string
  thumb?: string
  /** 1 = live, 2 = removed */
  del_status: 1 | 2
}

export interface SkuAttribute {
  name: string
  attrs: string[]
}

/** The fields that goods lists show. */
export interface GoodsRow {
  item_id: number
  title: string
  item_sn: string
  images: string[]
  /** 0 for goods without specifications */
  sku_count: number
  purchase_price: Money
  /** 1 = on the shelf, 2 = off the shelf */
  status: 1 | 2
  /** 1 = on presale */
  presell: 1 | -1
  combination_status: 1 | -1
  seckill_status: 1 | -1
  /** 1 = supplied by the shop, 2 = shipped directly by a supplier */
  supply_type: 1 | 2
  is_purchase_limit: 1 | 0
}

/** Goods that wait for the shop's review, or were refused. */
export interface CheckedGoods extends Pick<GoodsRow, 'item_id' | 'title' | 'item_sn' | 'images' | 'sku_count' | 'purchase_price'> {
  unit_name: string
  /** -1 = waiting, 2 = refused */
  check_status: -1 | 2
}

/** The full goods record. */
export interface Goods extends GoodsRow, GoodsUnits, PerUnit, Partial<Record<ExtensionKey, string>> {
  /** 1 = physical, 2 = virtual */
  type: 1 | 2
  alias?: string
  /** mnemonic code */
  remark_sn?: string
  description?: string
  category_id: number
  category_name: string
  brand_id?: number
  brand_name?: string
  sort: number
  is_fee_ship_status: 1 | 0
  is_gift: 1 | 0
  /** names of assist units 1 and 2 in stored records, the same as `assist1_unit_name` and `assist2_unit_name` */
  unit1_name?: string
  unit2_name?: string
  /** 1 = each unit has its own price, -1 = the assist units' prices follow from the base unit's */
  unit_price_type: 1 | -1
  /** 1 = each specification has its own prices */
  sku_price_type: 1 | -1
  sku_attr: SkuAttribute[]
  sku: Sku[]
  retail_price?: Money
  cost_price?: Money
  /** cost of one assist unit; if missing, `cost_price` times the base units in it */
  cost_price1?: Money
  cost_price2?: Money
  item_label: number[]
  item_label_info: GoodsLabel[]
  video?: string
  /** rich text */
  content?: string
  count_saled: Quantity
  /** added to `count_saled` in what customers see */
  count_saled_virtual?: Quantity
  /** sellable stock of all warehouses and specifications */
  stock_sale: Quantity
  stock_max: Quantity
  stock_min: Quantity
  stock_safe: Quantity
  /** days */
  shelf_life: number
  /** percent */
  loss_rate?: number
  supplier_list: GoodsSupplier[]
  presell_info: PresellTerms | []
  split_type?: number
  split_value?: number
  split_value_name?: string
  /** period of the limit per customer: 1 = forever, 2 = a day, 3 = a week, 4 = a month */
  purchase_limit_type: 1 | 2 | 3 | 4
  purchase_limit_total: Quantity
  /** values of the shop's custom fields */
  field_list: SentFieldValues
}

export interface PresellTerms {
  /** 1 = paid in full, 2 = deposit first */
  presell_type: 1 | 2
  deposit_type?: 1 | 2
  deposit?: Money | ''
  deposit_per?: number | ''
  deposit_start?: string
  deposit_end?: string
  final_pay_start?: string
  final_pay_end?: string
  end_time?: string
  ship_time_type?: 1 | 2
  ship_time?: string
  pay_ship_day?: number | ''
  presell_total?: Quantity | ''
  one_presell?: Quantity | ''
}

export interface GoodsSupplier {
  supplier_id: number
  supplier_name: string
  contact_name: string
  mobile: string
  /** the supplier's price */
  price?: Money
  is_default: 1 | 0
}

export interface Category {
  category_id: number
  name: string
  parent_id: number
  /** 1 to 3 */
  category_level: number
  thumb?: string
  /** missing or empty for a leaf */
  children?: Category[]
}

export interface Brand {
  brand_id: number
  name: string
  sort: number
  /** 1 = shown, -1 = hidden */
  is_show: 1 | -1
}

export interface GoodsLabel {
  item_label_id: number
  name: string
}

export interface Unit {
  unit_id: number
  name: string
  sort: number
}

/** The shop's settings for goods. */
export interface GoodsSettings {
  /** the shop's names for the extension attributes `item_type1` to `item_type6`; empty = not in use */
  item_type: Partial<Record<ExtensionKey, string>>
  /** 1 = the extension attributes are in use */
  is_item_type_status: number
  /** 1 = goods have weights */
  is_weight_unit: number
  weight_unit: string
  volume_unit: string
}

export type ExtensionKey = `item_type${1 | 2 | 3 | 4 | 5 | 6}`

/** One specification as pickers and documents receive it. `unit_info` has all its units, the base unit first. */
export interface GoodsSku extends GoodsUnits, PerUnit {
  item_sku_id: number
  item_id: number
  title: string
  item_title: string
  item_sn: string
  sku_sn: string
  /** "无" for goods without specifications */
  sku_name: string
  images: string[]
  thumb: string
  status: 1 | 2
  sku_count: number
  category_id: number
  brand_id?: number
  unit_info: (GoodsUnit & { unit_id: number; price: Money })[]
  /** sellable stock of all warehouses */
  stock_sale: Quantity
}

/** A specification with all fields that can be printed on its label. */
export interface LabelSku extends Omit<GoodsSku, 'stock'>, Partial<Record<ExtensionKey, string>> {
  /** the same as `sku_name`, which some servers leave out */
  name?: string
  stock: Quantity
  barcode: string
  unit1_barcode?: string
  unit2_barcode?: string
  supplier_name: string
  shelf_life?: number | string
  field_list?: SentFieldValues
}

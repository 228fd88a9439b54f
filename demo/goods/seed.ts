import { compare, money, multiply, quantity, roundMoney, type Money } from '@/common/money'
import { AUXILIARY_UNIT, UnitType } from '@/common/units'
import type { GoodsUnits, PerUnit, Sku, SkuAttribute } from '@/features/goods/goods'
import { blankSupplier } from '@/features/supplier/supplier'
import { localTime, nextId, type Ledger, type Shop, type World } from '../world'
import { CATALOGUE, type Kind } from './catalogue'
import type { SupplierTables } from '../supplier/tables'
import type { GoodsTables as Tables, StoredGoods } from './tables'

type GoodsTables = Tables & SupplierTables & Pick<Ledger, 'stock'>

const LABELS = ['热销', '新品', '推荐', '清仓', '会员专享']
const WAREHOUSES = ['主仓库', '冷链仓', '城东前置仓', '退货仓']
const SUPPLIERS = [
  ['金穗粮油有限公司', '刘振华'],
  ['北岭酒业商贸', '马建军'],
  ['绿牧场食品', '高秀兰'],
  ['海味家水产', '方志远'],
  ['南山果园合作社', '罗春梅'],
  ['田间来蔬菜基地', '谢长林'],
  ['老灶台调味品厂', '邓国平'],
  ['净之家日化', '曹雪'],
]

export function seedGoods(world: World): void {
  const [large, small] = world.shops
  stockUp(world, large, CATALOGUE)
  stockUp(world, small, CATALOGUE.slice(0, 4))
}

function stockUp(world: World, shop: Shop, catalogue: Kind[]): void {
  const id = () => nextId(world)
  const tables: GoodsTables = {
    goods: [],
    goodsSettings: {
      item_type: { item_type1: '产地', item_type2: '储存条件', item_type3: '等级', item_type4: '', item_type5: '', item_type6: '' },
      is_item_type_status: shop.info.field_open_status,
      is_weight_unit: 1,
      weight_unit: shop.info.weight_unit,
      volume_unit: 'cm',
    },
    goodsFields: [
      { field_key: 'item_field_1', field_name: '执行标准', field_type: 1, is_required: 0, is_edit: 1 },
      {
        field_key: 'item_field_2',
        field_name: '过敏原',
        field_type: 4,
        is_required: 0,
        is_edit: 1,
        select_list: ['麸质', '大豆', '坚果', '乳制品'].map(option),
      },
      {
        field_key: 'item_field_3',
        field_name: '运输方式',
        field_type: 3,
        is_required: 0,
        is_edit: 1,
        select_list: ['常温', '冷藏', '冷冻'].map(option),
      },
      { field_key: 'item_field_4', field_name: '上市日期', field_type: 5, is_required: 0, is_edit: 1, time_type: 1 },
      { field_key: 'item_field_5', field_name: '质检报告', field_type: 6, is_required: 0, is_edit: 1 },
    ],
    categories: [],
    brands: [],
    labels: LABELS.map((name) => ({ item_label_id: id(), name })),
    units: [],
    warehouses: WAREHOUSES.map((name, index) => ({
      warehouse_id: id(),
      name,
      warehouse_sn: `CK0${index + 1}`,
      contact_name: ['陈立新', '何珊', '周海波', '何珊'][index],
      mobile: `1380000${2200 + index * 37}`,
      address: `高桥大市场${index + 1}区仓储楼`,
      is_default: index ? -1 : 1,
      is_disable: index === 3 ? 1 : 0,
      area_status: index === 2 ? 2 : 1,
      business_area_ids: index === 2 ? shop.businessAreas.slice(0, 3).map((row) => row.business_area_id) : [],
      remark: '',
    })),
    suppliers: SUPPLIERS.map(([supplier_name, contact_name], index) => ({
      ...blankSupplier(),
      supplier_id: id(),
      supplier_name,
      contact_name,
      mobile: `1390000${String(1100 + index * 37)}`,
      joint_status: index % 3 === 2 ? 1 : -1,
    })),
    stock: [],
    bargains: [],
  }
  // First one item of every category, then the next of each, so that every page of a list shows a bit of everything.
  const entries = catalogue.flatMap((kind) =>
    kind.brands
      .split(' ')
      .flatMap((brand, round) => kind.goods.split('|').map((entry, index) => ({ kind, brand, entry, position: round * 10 + index }))),
  )
  entries.sort((a, b) => a.position - b.position)
  for (const { kind, brand, entry } of entries) offer(tables, id, addGoods(tables, id, kind, brand, entry))
  Object.assign(shop, tables)
}

const option = (name: string, index: number) => ({ field_select_list_id: index + 1, name })

/** Tells whether the goods at this place in the list get a feature. Every `n`th one does, so that all of the rarer features occur. */
const everyNth =
  (place: number) =>
  (n: number, offset = 0): boolean =>
    place % n === offset % n

export function addGoods(tables: GoodsTables, id: () => number, kind: Kind, brand: string, entry: string): StoredGoods {
  const [, name, size, price, star] = /^(.+) (.+?) ([\d.]+)(\*?)$/.exec(entry)!
  const place = tables.goods.length
  const every = everyNth(place)
  const item_id = id()
  const item_sn = `SP${String(place + 1).padStart(5, '0')}`
  const picture = (index: number) => `/v3/pictures/goods/${kind.icon}-${index + 1}.svg`
  const images = every(17, 7) ? [] : Array.from({ length: 1 + (place % 3) }, (_, index) => picture(index))
  const units = unitsOf(tables, id, kind.units)
  const cents = Math.round(Number(price) * 100 * (kind.brands.startsWith(brand) ? 1 : 1.06))
  const unit_price_type = units.unit_type === UnitType.several && every(4, 1) ? 1 : -1
  const perUnit = (base: number, code: number) => perUnitOf(item_id, units, base, code, unit_price_type === 1 ? 0.95 : 1)
  const sku_attr = star ? attributesOf(kind.specs!) : []
  const sku_price_type = star && every(2) ? 1 : -1
  const sku = combinations(sku_attr).map((values, index): Sku => ({
    item_sku_id: id(),
    item_id,
    sku_sn: values.length ? `${item_sn}-${index + 1}` : item_sn,
    ...Object.fromEntries(values.map((value, at) => [`mulspec${at + 1}_value`, value])),
    ...perUnit(sku_price_type === 1 ? cents + index * 50 : cents, index),
    thumb: images[0],
    del_status: 1,
  }))
  const isSoldInBoxesOnly = units.assist1_unit_id && every(40, 33)
  const suppliers = tables.suppliers.filter((_, index) => (place + index) % 8 < 2 && !every(5))
  const brand_id = brandOf(tables, id, brand)
  const isCold = /生鲜|冷冻|乳品/.test(kind.category)
  const storage = tables.warehouses[isCold ? 1 : 0]

  const goods: StoredGoods = {
    item_id,
    title: `${brand}${name} ${size}`,
    item_sn,
    images,
    ...units,
    ...perUnit(cents, 0),
    retail_price: yuanOf(cents * 1.25),
    cost_price: yuanOf(cents * 0.75),
    unit_price_type,
    sku_price_type,
    sku_attr,
    sku,
    type: 1,
    status: every(13, 5) || every(60, 30) ? 2 : 1,
    check_status: every(60, 30) ? -1 : 1,
    created: localTime(new Date(Date.now() - (100 + place) * 86_400_000)).slice(0, 10),
    category_id: categoryOf(tables, id, kind.category, picture(0)),
    brand_id,
    alias: every(6) ? name : '',
    remark_sn: every(4) ? `ZJ${place + 1}` : '',
    description: every(3) ? `${brand}直供，整件更优惠，当日16点前下单次日送达。` : '',
    sort: 99,
    is_fee_ship_status: every(5) ? 1 : 0,
    is_gift: every(10) ? 1 : 0,
    presell: every(29, 11) ? 1 : -1,
    presell_info: every(29, 11)
      ? { presell_type: every(2) ? 1 : 2, deposit_type: 1, deposit: money(10), ship_time_type: 2, pay_ship_day: 7 }
      : [],
    combination_status: every(23, 9) ? 1 : -1,
    seckill_status: every(31, 4) ? 1 : -1,
    supply_type: every(19, 3) ? 2 : 1,
    is_purchase_limit: every(27, 6) ? 1 : 0,
    purchase_limit_type: 4,
    purchase_limit_total: quantity(every(27, 6) ? 20 : 0),
    quantity: quantity(every(9, 4) ? 5 : 0),
    total_multiple: quantity(every(11, 3) ? 6 : 0),
    unit1_total_multiple: quantity(every(11, 3) ? 2 : 0),
    unit2_total_multiple: quantity(0),
    item_label: tables.labels.filter((_, index) => every(7, index)).map((label) => label.item_label_id),
    video: every(40, 2) ? '/v3/pictures/clip.mp4' : '',
    content: every(4, 3) ? '' : `<p>${name}，规格${size}，按批次质检，支持退换。</p>${images.map((src) => `<img src="${src}">`).join('')}`,
    count_saled: quantity((place * 137) % 900),
    stock_max: quantity(every(3) ? 2000 : 0),
    stock_min: quantity(every(3) ? 20 : 0),
    stock_safe: quantity(every(3) ? 60 : 0),
    shelf_life: isCold ? 7 : 365,
    supplier_list: suppliers.map(({ supplier_id, supplier_name, contact_name, mobile }, index) => ({
      supplier_id,
      supplier_name,
      contact_name,
      mobile,
      price: yuanOf(cents * 0.72),
      is_default: index ? 0 : 1,
    })),
    ...(every(2)
      ? { split_type: 1, split_value: storage.warehouse_id, split_value_name: storage.name }
      : { split_type: 3, split_value: brand_id, split_value_name: brand }),
    item_type1: isCold ? '本省' : '国产',
    item_type2: isCold ? '冷藏' : '阴凉干燥处',
    item_type3: every(5) ? '特级' : '',
    field_list: every(3, 1) ? { item_field_1: 'GB/T 1354', item_field_2: [1, 2], item_field_3: isCold ? '2' : '1' } : [],
    ...(isSoldInBoxesOnly && {
      order_unit: [2, 1, 1],
      default_order_unit: units.assist1_unit_id,
      default_order_unit_name: units.assist1_unit_name,
    }),
  }
  tables.goods.push(goods)
  return goods
}

/** Adds stock of the goods to the warehouses, and a special price for some of them. */
function offer(tables: GoodsTables, id: () => number, { sku, unit_type, purchase_price, item_type2 }: StoredGoods): void {
  const [main, cold, east] = tables.warehouses
  const storage = item_type2 === '冷藏' ? cold : main
  const place = tables.goods.length - 1
  const every = everyNth(place)
  for (const [index, row] of sku.entries()) {
    const amount = every(15, 8) ? 0 : compare(purchase_price, 10_000) > 0 ? 3 : 40 + ((place * 61 + index * 17) % 900)
    const lay = (warehouse_id: number, stock: number) =>
      tables.stock.push({
        inventory_id: id(),
        warehouse_id,
        item_sku_id: row.item_sku_id,
        stock: quantity(stock),
        locked: quantity(0),
        price: money(0),
      })
    lay(storage.warehouse_id, amount)
    if (every(3)) lay(east.warehouse_id, Math.floor(amount / 4))
  }
  if (every(12, 2)) {
    tables.bargains.push({
      bargain_item_id: id(),
      item_sku_id: sku[0].item_sku_id,
      type_unit: unit_type === UnitType.auxiliary ? AUXILIARY_UNIT : 1,
      price: roundMoney(multiply(purchase_price, 0.85)),
      one_number: every(24, 2) ? 1 : 0,
      purchase_restriction: quantity(every(24, 2) ? 50 : 0),
    })
  }
}

const yuanOf = (cents: number): Money => money(Math.round(cents) / 100)

/** A larger unit costs its content's price times `discount`. */
function perUnitOf(item_id: number, units: StoredUnits, cents: number, code: number, discount: number): PerUnit {
  const { assist1_bsoperation: one, assist2_bsoperation: two } = units
  const weight = units.unit_name === 'kg' ? 1 : 0.5
  const price = (conversion: typeof one) => yuanOf(cents * Number(conversion) * discount)
  return {
    purchase_price: yuanOf(cents),
    barcode: barcode(item_id, code, 1),
    weight: quantity(weight),
    ...(units.assist1_unit_id && {
      unit1_price: price(one),
      unit1_barcode: barcode(item_id, code, 2),
      unit1_weight: multiply(one, weight),
    }),
    ...(units.assist2_unit_id && {
      unit2_price: price(two),
      unit2_barcode: barcode(item_id, code, 3),
      unit2_weight: multiply(two, weight),
    }),
    length: quantity(24),
    width: quantity(12),
    height: quantity(8),
  }
}

type StoredUnits = Omit<GoodsUnits, 'quantity' | 'total_multiple' | 'unit1_total_multiple' | 'unit2_total_multiple'>

function unitsOf(tables: GoodsTables, id: () => number, text: string): StoredUnits {
  const [base, ...others] = text.split(' ')
  const unit = (entry: string) => {
    const [, name, conversion] = /^~?(\D+)([\d.]*)$/.exec(entry)!
    let row = tables.units.find((other) => other.name === name)
    if (!row) tables.units.push((row = { unit_id: id(), name, sort: 99 }))
    return { id: row.unit_id, name, conversion: quantity(conversion || 1) }
  }
  const first = unit(base)
  const common = {
    unit_id: first.id,
    unit_name: first.name,
    order_unit: [1, 1, 1] as (1 | 2)[],
    default_order_unit: first.id,
    default_order_unit_name: first.name,
  }
  if (!others.length) return { ...common, unit_type: -1 }
  const [one, two] = others.map(unit)
  if (others[0].startsWith('~')) {
    return { ...common, unit_type: 2, assist_unit_id: one.id, assist_unit_name: one.name, assist_bsoperation: one.conversion }
  }
  return {
    ...common,
    unit_type: 1,
    assist1_unit_id: one.id,
    assist1_unit_name: one.name,
    assist1_bsoperation: one.conversion,
    ...(two && { assist2_unit_id: two.id, assist2_unit_name: two.name, assist2_bsoperation: two.conversion }),
  }
}

function categoryOf(tables: GoodsTables, id: () => number, path: string, thumb: string): number {
  let parent_id = 0
  for (const [index, name] of path.split('/').entries()) {
    let row = tables.categories.find((other) => other.name === name && other.parent_id === parent_id)
    if (!row) tables.categories.push((row = { category_id: id(), name, parent_id, category_level: index + 1, thumb }))
    parent_id = row.category_id
  }
  return parent_id
}

function brandOf(tables: GoodsTables, id: () => number, name: string): number {
  let row = tables.brands.find((other) => other.name === name)
  if (!row) tables.brands.push((row = { brand_id: id(), name, sort: 99, is_show: 1 }))
  return row.brand_id
}

const attributesOf = (text: string): SkuAttribute[] =>
  text.split(';').map((part) => {
    const [name, values] = part.split(':')
    return { name, attrs: values.split(',') }
  })

/** Every combination of the attributes' values; without attributes the one empty combination. */
const combinations = (attributes: SkuAttribute[]): string[][] =>
  attributes.reduce<string[][]>((rows, { attrs }) => rows.flatMap((row) => attrs.map((value) => [...row, value])), [[]])

/** An EAN-13 with its check digit. */
function barcode(item: number, sku: number, unit: number): string {
  const digits = `690${String(item).padStart(6, '0')}${String(sku).padStart(2, '0')}${unit}`
  const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 3 : 1), 0)
  return digits + ((10 - (sum % 10)) % 10)
}

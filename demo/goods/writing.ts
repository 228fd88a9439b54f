import { compare, isZero, money, multiply, quantity, roundMoney } from '@/common/money'
import { UnitType } from '@/common/units'
import { pricedSlots, valuesOfSku, type GoodsForm, type SkuForm } from '@/features/goods/form/form'
import type { Sku } from '@/features/goods/goods'
import { needRow, Refusal, type Call } from '../handlers'
import { nextId, type Shop } from '../world'
import { existingGoods, skusOf, updateLowestPrices } from './records'
import { goodsRecord, hasStock, skuRow } from './rows'
import type { StoredGoods } from './tables'

/** Stores what the goods form sends, as new goods or over the `stored` ones. */
export function writeGoods(form: GoodsForm, call: Call, stored?: StoredGoods): void {
  const { shop, world, now } = call
  const item_id = stored?.item_id ?? nextId(world)
  const sent = inNumbers(form)
  checkNames(sent, shop, stored)
  checkUnits(sent, shop, stored)
  checkTerms(sent)
  const sku = skusFrom(sent, item_id, call, stored)
  checkCodes(sent, sku, shop, stored)
  const { mulspeclist: _, is_skus: __, supplier_list, ...kept } = sent
  const goods = {
    ...stored,
    ...kept,
    // Fields that the form can't change. The values in the form may be out of date, or copied from other goods.
    combination_status: stored?.combination_status ?? -1,
    seckill_status: stored?.seckill_status ?? -1,
    check_status: stored?.check_status ?? 1,
    count_saled: stored?.count_saled ?? quantity(0),
    created: stored?.created ?? now.slice(0, 10),
    ...(!(sent.is_skus && sent.sku_price_type === 1) && unitPrices(sent, sent)),
    item_id,
    sku,
    supplier_list: supplier_list.map((row) => {
      const price = money(row.price)
      const before = stored?.supplier_list.find((other) => other.supplier_id === row.supplier_id)
      // The supplier's prices for single specifications are valid until their price for the whole goods changes.
      return { ...row, price, skus: before && compare(money(before.price), price) === 0 ? before.skus : undefined }
    }),
  } as unknown as StoredGoods
  updateLowestPrices(goods)
  // Both calls throw if required fields are missing, before anything is stored.
  goodsRecord(shop, goods)
  skuRow(shop, goods, sku[0])
  // A new array, so that `createIndex` builds its index again: the specifications may have changed.
  shop.goods = stored ? shop.goods.map((row) => (row === stored ? Object.assign(stored, goods) : row)) : [goods, ...shop.goods]
}

const AMOUNTS =
  /^(quantity|sort|shelf_life|loss_rate|weight|length|width|height|count_saled_virtual)$|_(price\d?|multiple|weight|length|width|height|bsoperation|total)$|^stock_(max|min|safe)$/

/** Converts typed amounts to numbers. Empty ones become 0. */
function inNumbers<T extends object>(form: T): T {
  return Object.fromEntries(
    Object.entries(form).map(([name, value]) => {
      if (!AMOUNTS.test(name)) return [name, value]
      if (value !== '' && !(Number(value) >= 0)) throw new Refusal('请填写正确的数值')
      return [name, Number(value)]
    }),
  ) as T
}

function checkNames(form: GoodsForm, shop: Shop, stored?: StoredGoods): void {
  if (!form.title.trim()) throw new Refusal('请填写商品名称')
  if (!form.item_sn.trim()) throw new Refusal('请输入商品编码')
  if (existingGoods(shop).some((row) => row !== stored && row.item_sn === form.item_sn)) throw new Refusal('商品编码已存在')
  needRow(shop.categories, 'category_id', form.category_id, '请选择商品分类')
  if (form.brand_id && !shop.brands.some((row) => row.brand_id === form.brand_id)) throw new Refusal('该品牌不存在')
}

const UNIT_SLOTS = ['unit_id', 'assist1_unit_id', 'assist2_unit_id', 'assist_unit_id'] as const

function checkUnits(form: GoodsForm, shop: Shop, stored?: StoredGoods): void {
  const known = (id: number | '') => shop.units.some((row) => row.unit_id === id)
  if (!known(form.unit_id)) throw new Refusal('请选择计量单位')
  if (UNIT_SLOTS.some((slot) => form[slot] && !known(form[slot]))) throw new Refusal('该单位不存在')
  if (form.unit_type === UnitType.auxiliary && !(form.assist_unit_id && Number(form.assist_bsoperation) > 0))
    throw new Refusal('请填写正确的辅助单位转换量')
  if (!stored || !hasStock(shop, skusOf(stored))) return
  if (stored.unit_id !== form.unit_id || stored.unit_type !== form.unit_type) throw new Refusal('该商品已有库存，不能更换单位')
}

function checkTerms({ presell, presell_info: terms }: GoodsForm): void {
  if (presell !== 1 || terms.presell_type !== 2) return
  if (terms.deposit_type === 1 ? !Number(terms.deposit) : !Number(terms.deposit_per)) throw new Refusal('请填写预付定金')
  if (terms.deposit_start > terms.deposit_end) throw new Refusal('定金支付的开始时间晚于结束时间')
}

/** Refuses barcodes that occur twice, or that belong to other goods. */
function checkCodes(form: GoodsForm, sku: Sku[], shop: Shop, stored?: StoredGoods): void {
  const codesOf = (row: { barcode?: string; unit1_barcode?: string; unit2_barcode?: string }) =>
    [row.barcode, row.unit1_barcode, row.unit2_barcode].filter(Boolean)
  const own = sku.filter((row) => row.del_status === 1).flatMap(codesOf)
  const twice = own.find((code, index) => own.indexOf(code) !== index)
  if (twice) throw new Refusal(`条码${twice}重复`)
  const all = new Set([...own, ...codesOf(form)])
  for (const other of existingGoods(shop)) {
    if (other === stored) continue
    const taken = [other, ...skusOf(other)].flatMap(codesOf).find((code) => all.has(code))
    if (taken) throw new Refusal(`条码${taken}已用于商品“${other.title}”`)
  }
}

/**
 * Returns the price of each unit. Unless units have their own prices, those of larger units are computed from the base unit's.
 * Refuses prices of 0.
 */
function unitPrices(goods: GoodsForm, own: Pick<SkuForm, 'purchase_price' | 'unit1_price' | 'unit2_price'>, whose = '商品') {
  const { purchase_price, unit1_price, unit2_price } = own
  if (pricedSlots(goods).some((unit) => isZero(money(own[unit.price])))) throw new Refusal(`请填写${whose}订货价`)
  const price = (own: string | number | undefined, units: string | number) =>
    goods.unit_type !== UnitType.several
      ? undefined
      : goods.unit_price_type === 1
        ? money(own)
        : roundMoney(multiply(money(purchase_price), quantity(units)))
  return {
    purchase_price: money(purchase_price),
    unit1_price: price(unit1_price, goods.assist1_bsoperation ?? 0),
    unit2_price: price(unit2_price, goods.assist2_bsoperation ?? 0),
  }
}

const PER_UNIT = [
  'barcode',
  'unit1_barcode',
  'unit2_barcode',
  'weight',
  'unit1_weight',
  'unit2_weight',
  'length',
  'width',
  'height',
] as const

function skusFrom(form: GoodsForm, item_id: number, { world, shop }: Call, stored?: StoredGoods): Sku[] {
  if (!form.is_skus) {
    const [single] = stored?.sku ?? []
    const own = Object.fromEntries(PER_UNIT.map((name) => [name, form[name]]))
    return [
      {
        ...single,
        ...own,
        ...unitPrices(form, form),
        item_sku_id: single?.item_sku_id ?? nextId(world),
        item_id,
        sku_sn: form.item_sn,
        thumb: form.images[0],
        del_status: 1,
      } as Sku,
    ]
  }
  const rows = form.mulspeclist
    .filter((row) => row.item_sku_id || row.del_status !== 2)
    .map((row) => {
      const sent = inNumbers(row)
      // Specifications keep their own prices while these are switched off, because they may be switched on again.
      const kept = {
        purchase_price: sent.purchase_price || form.purchase_price,
        unit1_price: sent.unit1_price || form.unit1_price,
        unit2_price: sent.unit2_price || form.unit2_price,
      }
      const prices = unitPrices(form, form.sku_price_type === 1 ? sent : kept, `规格“${valuesOfSku(row)}”的`)
      return {
        ...sent,
        ...prices,
        item_sku_id: row.item_sku_id ?? nextId(world),
        item_id,
        del_status: row.del_status ?? 1,
      } as unknown as Sku
    })
  if (!rows.some((row) => row.del_status === 1)) throw new Refusal('请添加商品规格')
  const removed = rows.filter((row) => row.del_status === 2)
  if (hasStock(shop, removed)) throw new Refusal('规格还有库存，不能删除')
  const codes = rows.map((row) => row.sku_sn)
  if (codes.some((code, index) => !code || codes.indexOf(code) !== index)) throw new Refusal('规格编码为空或重复')
  return rows
}

/** Refuses to delete a specification that is still in stock. */
export function checkSkuRemoval(shop: Shop, goods: StoredGoods, item_sku_id: number): void {
  const sku = skusOf(goods).filter((row) => row.item_sku_id === item_sku_id)
  if (hasStock(shop, sku)) throw new Refusal('该规格还有库存，不能删除')
}

import { compare, isZero, money, multiply, plain, quantity, roundMoney, type Money, type Quantity } from '@/common/money'
import { byFormula, isPrice, type PriceRecord, type SpecialKind, type SpecialPrice } from '@/features/price/price'
import * as priceApi from '@/features/price/price.api'
import { existingGoods, goodsOf, inCategory, matchesText, skuName, skusOf, unitsIn, updateLowestPrices } from '../goods/records'
import { goodsRow } from '../goods/rows'
import type { StoredGoods } from '../goods/tables'
import { by, filterRows, search } from '../filters'
import { treeOf } from '../trees'
import { createRoutes, done, needRow, page, Refusal, withRight, type ServerRoute } from '../handlers'
import type { Shop } from '../world'
import { setSpecial, setSteps, specialsOf } from './special'
import type { StoredSpecial } from './tables'

export const priceRoutes: ServerRoute[] = createRoutes(
  priceApi,
  withRight('item_price_list', {
    itemPriceList(query, { shop }) {
      const found = filterRows(existingGoods(shop), query, {
        search: matchesText,
        category_id: inCategory(shop),
        status: by('status'),
        brand_id: by('brand_id'),
        labes: (row, ids) => row.item_label.some((id) => [ids].flat().map(Number).includes(id)),
      })
      return page(found, query, recordOf)
    },
    fastSaveItemPrice({ item_id, item_sku_id, result, ...typed }, { shop }) {
      const goods = findGoods(shop, item_id)
      const [price, unit1, unit2] = [typed.price, typed.unit1_price, typed.unit2_price].map((text) => readPrice(text))
      if (result === 'retail_price') goods.retail_price = price
      else if (result === 'cost_price') Object.assign(goods, { cost_price: price, cost_price1: unit1, cost_price2: unit2 })
      else {
        if (price === undefined) throw new Refusal('请输入订货价')
        const priced =
          goods.sku_price_type === 1 ? skusOf(goods).filter((sku) => sku.item_sku_id === Number(item_sku_id)) : [...goods.sku, goods]
        if (!priced.length) throw new Refusal('该规格不存在')
        if (
          goods.unit_price_type === 1 &&
          [
            [goods.assist1_unit_id, unit1],
            [goods.assist2_unit_id, unit2],
          ].some(([unit, own]) => unit && own === undefined)
        )
          throw new Refusal('请输入订货价')
        for (const row of priced) Object.assign(row, orderPrices(goods, [price, unit1, unit2]))
        updateLowestPrices(goods)
      }
      return done('修改成功')
    },
    itemPrice({ item_ids, ...formula }, { shop }) {
      if (!item_ids.length) throw new Refusal('请选择商品')
      if (!isPrice(formula.factor_value)) throw new Refusal('请输入正确的数值')
      const changes = item_ids.map((id) => {
        const goods = findGoods(shop, id)
        if (formula.factor !== formula.result && isZero(goods[formula.factor])) throw new Refusal(`${goods.title}没有可用于计算的价格`)
        const prices = ([1, 2, 3] as const).map((type_unit) => calculated(goods, type_unit, formula))
        if (prices.some((price) => compare(price, 0) < 0)) throw new Refusal(`${goods.title}的价格不能小于0`)
        return { goods, prices }
      })
      for (const { goods, prices } of changes) {
        if (formula.result === 'retail_price') goods.retail_price = prices[0]
        else if (formula.result === 'cost_price')
          Object.assign(goods, { cost_price: prices[0], cost_price1: prices[1], cost_price2: prices[2] })
        else for (const row of [goods, ...goods.sku]) Object.assign(row, orderPrices(goods, prices))
      }
      return done('改价成功')
    },

    levelList: ({ item_id, item_sku_id }, { shop }) =>
      shop.customerLevels.map((row) => ({ ...specialOf(shop, item_id, item_sku_id, 1, row.level_id), ...row })),
    businessAreaList: ({ item_id, item_sku_id }, { shop }) =>
      treeOf(
        shop.businessAreas.map((row) => ({ ...specialOf(shop, item_id, item_sku_id, 2, row.business_area_id), ...row })),
        'business_area_id',
      ),
    wholesalerList({ item_id, item_sku_id, ...query }, { shop }) {
      return page(
        filterRows(
          shop.customers.filter((row) => !row.is_deleted),
          query,
          { search: search('name', 'contact_name', 'mobile') },
        ),
        query,
        ({ wholesaler_id, name, mobile }) => ({
          ...specialOf(shop, item_id, item_sku_id, 3, wholesaler_id),
          wholesaler_id,
          name: name || mobile,
        }),
      )
    },
    saveItemPrice({ type, unit_status, price, unit1_price, unit2_price, ...row }, call) {
      const sent = row as typeof row & { item_id: number; item_sku_id: number }
      const of = { 1: row.level_id, 2: row.business_area_id, 3: row.wholesaler_id }[type]
      if (!of) throw new Refusal('客户不存在')
      const given = (unit: number, text: string) => (unit_status.includes(unit) ? readPrice(text) : undefined)
      setSpecial(
        call,
        findGoods(call.shop, sent.item_id),
        Number(sent.item_sku_id),
        { type, of },
        {
          price: given(1, price),
          unit1_price: given(2, unit1_price),
          unit2_price: given(3, unit2_price),
        },
      )
      return done('设置成功')
    },
    delItemPrice({ item_price_id }, { shop }) {
      const special = findSpecial(shop, item_price_id)
      shop.specialPrices = shop.specialPrices.filter((row) => row !== special)
      return done('清除成功')
    },
    clearWholesalerPrice({ type, item_ids }, { shop }) {
      shop.specialPrices = shop.specialPrices.filter((row) => row.type !== type || (item_ids && !item_ids.includes(row.item_id)))
      return done('清除成功')
    },

    itemPriceLadder({ item_price_id }, { shop }) {
      const { item_id, steps } = findSpecial(shop, item_price_id)
      const { unit_name, unit_id } = findGoods(shop, item_id)
      const rows = steps.length ? steps : [{ total: quantity(1) }]
      return { unit_name, unit: rows.map((step, ladder_id) => ({ ladder_id, unit_id, price: '' as const, ...step })) }
    },
    saveItemLadder({ item_price_id, item_ladder }, call) {
      const steps = item_ladder.map(({ total, price }) => ({ total: quantity(total), price: money(price) }))
      if (steps.length > 5) throw new Refusal('最多可以设置5个阶梯价')
      if (steps.some(({ total, price }, index) => compare(total, steps[index - 1]?.total) <= 0 || compare(price, 0) <= 0))
        throw new Refusal('请输入正确的阶梯价')
      const special = findSpecial(call.shop, item_price_id)
      setSteps(call, findGoods(call.shop, special.item_id), special, steps)
      return done('设置成功')
    },
  }),
)

const findGoods = ({ goods }: Shop, id: unknown): StoredGoods => needRow(goods, 'item_id', id, '商品不存在或已删除')

const findSpecial = ({ specialPrices }: Shop, id: unknown): StoredSpecial =>
  needRow(specialPrices, 'item_price_id', id, '该价格已被清除，请刷新后重试')

function readPrice(text: unknown): Money | undefined {
  if (text === '' || text === undefined || text === null) return
  if (!isPrice(String(text))) throw new Refusal('价格必须为整数或最多两位的小数')
  return money(text)
}

const UNIT_PRICES = {
  purchase_price: ['purchase_price', 'unit1_price', 'unit2_price'],
  cost_price: ['cost_price', 'cost_price1', 'cost_price2'],
  retail_price: ['retail_price'],
} as const

/** Returns the price of a unit by a formula. Amounts to add or subtract are given per base unit, and multiplied by the unit's size. */
function calculated(goods: StoredGoods, type_unit: 1 | 2 | 3, formula: priceApi.Formula): Money | undefined {
  const size = unitsIn(goods, type_unit)
  if (!size || (type_unit > 1 && formula.result === 'retail_price')) return
  const { factor, rule, factor_value } = formula
  const own = (UNIT_PRICES[factor][type_unit - 1] && goods[UNIT_PRICES[factor][type_unit - 1]]) ?? multiply(goods[factor], size)
  return byFormula(
    { [factor]: own },
    { factor, rule, factor_value: rule === '*' ? factor_value : plain(multiply(money(factor_value), size)) },
  )
}

/** Returns the prices of all units. Unless each unit has its own price, those of the assist units are calculated from the base unit's. */
function orderPrices(goods: StoredGoods, [purchase_price, ...own]: (Money | undefined)[]) {
  const price = (index: 0 | 1, size?: Quantity) =>
    size && (goods.unit_price_type === 1 ? own[index] : roundMoney(multiply(purchase_price, size)))
  return { purchase_price, unit1_price: price(0, goods.assist1_bsoperation), unit2_price: price(1, goods.assist2_bsoperation) }
}

/** Returns the price record of some goods. Their own price is that of the cheapest specification. */
function recordOf(goods: StoredGoods): PriceRecord {
  const { sku_count, ...row } = goodsRow(goods)
  const common = {
    ...row,
    sku_price_type: goods.sku_price_type,
    unit_type: goods.unit_type,
    unit_price_type: goods.unit_price_type,
    retail_price: goods.retail_price,
    cost_price: goods.cost_price,
    cost_price1: goods.cost_price1 ?? costIn(goods, 2),
    cost_price2: goods.cost_price2 ?? costIn(goods, 3),
    unit_name: goods.unit_name,
    unit1_name: goods.assist1_unit_name,
    unit2_name: goods.assist2_unit_name,
    assist1_unit_id: goods.assist1_unit_id,
    assist2_unit_id: goods.assist2_unit_id,
    assist1_bsoperation: goods.assist1_bsoperation,
    assist2_bsoperation: goods.assist2_bsoperation,
    sku_count,
  }
  const priced = ({ item_sku_id, purchase_price, unit1_price, unit2_price }: StoredGoods['sku'][number]) => ({
    item_sku_id,
    purchase_price,
    unit1_price,
    unit2_price,
  })
  const skus = skusOf(goods)
  return {
    ...common,
    ...priced(skus[0]),
    purchase_price: goods.purchase_price,
    unit1_price: goods.unit1_price,
    unit2_price: goods.unit2_price,
    children: sku_count
      ? skus.map((sku) => ({ ...common, ...priced(sku), name: skuName(sku), images: sku.thumb ? [sku.thumb] : goods.images }))
      : [],
  }
}

const costIn = (goods: StoredGoods, type_unit: 2 | 3) => {
  const size = unitsIn(goods, type_unit)
  return size && roundMoney(multiply(goods.cost_price, size))
}

/** Returns the special price of a specification for a customer level, a business area or a customer. */
function specialOf(
  shop: Shop,
  item_id: unknown,
  item_sku_id: unknown,
  type: SpecialKind,
  of: number,
): Omit<SpecialPrice, 'name'> & { item_id: number; item_sku_id: number } {
  const goods = goodsOf(shop, Number(item_sku_id))
  if (goods?.item_id !== Number(item_id)) throw new Refusal('商品不存在或已删除')
  const special = specialsOf(shop, goods!, Number(item_sku_id)).find((row) => row.type === type && row.of === of)
  return {
    item_id: goods!.item_id,
    item_sku_id: Number(item_sku_id),
    price: special?.price ?? '',
    unit1_price: special?.unit1_price ?? '',
    unit2_price: special?.unit2_price ?? '',
    unit_name: goods!.unit_name,
    unit_name1: goods!.assist1_unit_name,
    unit_name2: goods!.assist2_unit_name,
    assist1_unit_id: goods!.assist1_unit_id,
    assist2_unit_id: goods!.assist2_unit_id,
    item_price_id: special?.item_price_id,
    price_status: special ? 1 : 0,
  }
}

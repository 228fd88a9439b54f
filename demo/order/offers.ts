import { compare } from '@/common/money'
import { UnitType } from '@/common/units'
import type * as orderApi from '@/features/order/order.api'
import { findCustomer } from '../customer/records'
import { matchesText, skusOf } from '../goods/records'
import { skuRow, stockSale } from '../goods/rows'
import { isHidden } from '../price/shields'
import { isBelow } from '../trees'
import { page, withRight, type Handlers } from '../handlers'
import { SALES } from '../session/rights'
import type { Shop } from '../world'
import { giftsFor, goodsAmountOf, isOffered, priceLine, readLines, reductionOf, shownLine, taxFor, taxOn } from './prices'

type OfferApi = Pick<typeof orderApi, 'orderPrice' | 'getGiftItem' | 'customerPriceList' | 'getBargainGoodsList'>

const { orderPrice, getGiftItem, ...lists }: Handlers<OfferApi> = {
  orderPrice({ wholesaler_id, item_info, is_invoice, invoice_type }, { shop }) {
    const customer = findCustomer(shop, wholesaler_id)
    const list = readLines(item_info)
      .filter((line) => isOffered(shop, customer, line))
      .map((line) => priceLine(shop, customer, line))
    const total_fee = goodsAmountOf(list)
    return {
      list: list.map((line) => shownLine(shop, line)),
      total_fee,
      reduction_info: reductionOf(shop, total_fee) ?? {},
      ...(is_invoice === 1 && { tax_fee: taxOn(total_fee, taxFor(shop, is_invoice, invoice_type)) }),
    }
  },
  getGiftItem({ wholesaler_id, item_info }, { shop }) {
    const gifts = giftsFor(shop, findCustomer(shop, wholesaler_id), readLines(item_info))
    return gifts.map((line) => ({ purchase_price: line.price, ...shownLine(shop, line), title: line.item_title }))
  },
  customerPriceList(query, { shop }) {
    const customer = findCustomer(shop, query.wholesaler_id)
    const marked = markedFor(shop, query.wholesaler_id)
    const often = oftenBought(shop, query)
    // Customers may return goods that are now hidden from them. `source` 3 = goods for a return.
    const isOpen = (goods: Shop['goods'][number]) =>
      Number(query.source) === 3 || (goods.check_status === 1 && !isHidden(shop, customer, goods.item_id))
    const offered = shop.goods
      .filter((goods) => matches(shop, goods, query) && (query.is_gift !== 1 || goods.is_gift) && isOpen(goods))
      .flatMap((goods) =>
        skusOf(goods)
          .filter((sku) => (!often || often.has(sku.item_sku_id)) && (query.is_stock_sale !== 1 || compare(stockSale(shop, [sku]), 0) > 0))
          .map((sku) => ({ goods, sku })),
      )
    const isReturn = Number(query.source) === 3
    return page(offered, query, ({ goods, sku }) => ({
      ...(isReturn ? skuRow : orderRow)(shop, goods, sku, customer),
      wholesaler_often_item_id: marked.get(sku.item_sku_id),
    }))
  },
  getBargainGoodsList(query, { shop }) {
    const customer = findCustomer(shop, query.wholesaler_id)
    const often = oftenBought(shop, query)
    const rows = shop.bargains.flatMap((bargain) => {
      const goods = shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === bargain.item_sku_id))
      const sku = goods && skusOf(goods).find((row) => row.item_sku_id === bargain.item_sku_id)
      return sku && (!often || often.has(sku.item_sku_id)) && matches(shop, goods, query) && !isHidden(shop, customer, goods.item_id)
        ? [{ ...skuRow(shop, goods, sku), ...bargain }]
        : []
    })
    return page(
      rows.filter((row) => query.is_stock_sale !== 1 || compare(row.stock_sale, 0) > 0),
      query,
    )
  },
}

/** What a customer can order, at their prices. */
export const offerRoutes = { orderPrice, getGiftItem, ...withRight(SALES, lists) }

/** Returns a row with only the units that the shop takes orders in, the default one first. */
function orderRow(...[shop, goods, sku, customer]: Parameters<typeof skuRow>): ReturnType<typeof skuRow> {
  const row = skuRow(shop, goods, sku, customer)
  const units = row.unit_info
    .filter(({ type_unit }) => goods.order_unit[type_unit - 1] !== 2)
    .sort((a, b) => Number(b.unit_id === goods.default_order_unit) - Number(a.unit_id === goods.default_order_unit))
  return goods.unit_type === UnitType.several && units.length ? { ...row, unit_info: units } : row
}

function matches(
  shop: Shop,
  goods: Shop['goods'][number],
  { name, search: text, category_id, brand_id, item_label_id, is_show }: orderApi.GoodsQuery,
): boolean {
  return (
    matchesText(goods, String(name ?? '')) &&
    matchesText(goods, String(text ?? '')) &&
    isBelow(shop.categories, 'category_id', category_id, goods.category_id) &&
    (!Number(brand_id) || goods.brand_id === Number(brand_id)) &&
    (!Number(is_show) || goods.status === Number(is_show)) &&
    (!Number(item_label_id) || goods.item_label.includes(Number(item_label_id)))
  )
}

/** Returns the goods that are marked as usual for a customer, with the ids of the marks. */
const markedFor = (shop: Shop, wholesaler_id: number) =>
  new Map(
    shop.oftenItems
      .filter((row) => row.wholesaler_id === Number(wholesaler_id))
      .map((row) => [row.item_sku_id, row.wholesaler_often_item_id]),
  )

/** Returns the specifications that a query with `is_often` is limited to; `undefined` = all. */
const oftenBought = (shop: Shop, { wholesaler_id, is_often }: orderApi.GoodsQuery) =>
  is_often === 1 ? boughtBy(shop, wholesaler_id, 2) : is_often === 2 ? markedFor(shop, wholesaler_id) : undefined

/** Returns the specifications that at least `times` orders of a customer contain. */
function boughtBy(shop: Shop, wholesaler_id: number, times: number): Set<number> {
  const counts = new Map<number, number>()
  for (const order of shop.orders) {
    if (order.wholesaler_id !== Number(wholesaler_id) || order.status < 0) continue
    for (const id of new Set(order.lines.map((line) => line.item_sku_id))) counts.set(id, (counts.get(id) ?? 0) + 1)
  }
  return new Set([...counts].filter(([, count]) => count >= times).map(([id]) => id))
}

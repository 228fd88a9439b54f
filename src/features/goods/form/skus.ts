import type { SkuAttribute } from '../goods'
import { createSkuItem } from '../goods.api'
import { liveSkus, pricedSlots, priceOf, valuesOfSku, type GoodsForm, type SkuForm } from './form'

type Question = Parameters<typeof createSkuItem>[0]

/** Asks for the specifications of a goods under entry: all of them, or with `sku_current` those that one value adds. */
export async function askSkus(goods: GoodsForm, sku_list: SkuAttribute[], more?: Partial<Question>): Promise<SkuForm[]> {
  const { item_sn, item_id, unit_name, assist1_unit_name = '', assist2_unit_name = '' } = goods
  return (
    await createSkuItem({
      sku_list,
      item_sn,
      item_id,
      unit_name,
      assist1_unit_name,
      assist2_unit_name,
      purchase_price: priceOf(goods, 'purchase_price'),
      ...more,
    })
  ).data
}

/** What was typed into a specification stays with its values. Codes that the server gave out are given out anew. */
export function keepTyped(arrived: SkuForm[], held: SkuForm[]): SkuForm[] {
  const given = new Set(arrived.map((row) => row.sku_sn))
  return arrived.map((row) => {
    const old = held.find((other) => valuesOfSku(other) === valuesOfSku(row))
    return old ? { ...row, ...old, sku_sn: given.has(old.sku_sn) ? row.sku_sn : old.sku_sn } : row
  })
}

/** A copied goods sells the specifications that the original still sells, and for what it does. */
export const soldLike = (original: GoodsForm, rows: SkuForm[]): SkuForm[] =>
  rows.map((row) => {
    const sold = liveSkus(original).find((other) => valuesOfSku(other) === valuesOfSku(row))
    if (!sold) return { ...row, del_status: 2 }
    const { purchase_price, unit1_price, unit2_price } = sold
    return { ...row, purchase_price, unit1_price, unit2_price }
  })

/** Specifications with prices of their own begin with those of the goods: without one they would be sold for nothing. */
export function startPrices(goods: GoodsForm): void {
  if (goods.sku_price_type !== 1) return
  for (const { price } of pricedSlots(goods)) {
    const usual = priceOf(goods, price)
    for (const row of goods.mulspeclist) row[price] ||= usual
  }
}

/** The specifications left when a value goes. */
export const withoutValue = (rows: SkuForm[], attribute: number, value: string) =>
  rows.filter((row) => row[`mulspec${attribute + 1}_value` as 'mulspec1_value'] !== value)

import type { SkuAttribute } from '../goods'
import { createSkuItem } from '../goods.api'
import { liveSkus, pricedSlots, priceOf, valuesOfSku, type GoodsForm, type SkuForm } from './form'

type GenerateRequest = Parameters<typeof createSkuItem>[0]

/** Has the server generate the specifications of goods being edited: all, or with `sku_current` only those that this new value adds. */
export async function generateSkus(goods: GoodsForm, sku_list: SkuAttribute[], more?: Partial<GenerateRequest>): Promise<SkuForm[]> {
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

/**
 * Merges what the user typed into the old specifications (`previous`) into the new ones with the same values. Old codes that the server
 * has now given to new specifications are dropped, so that no code occurs twice.
 */
export function mergeEdited(generated: SkuForm[], previous: SkuForm[]): SkuForm[] {
  const generatedCodes = new Set(generated.map((row) => row.sku_sn))
  return generated.map((row) => {
    const old = previous.find((other) => valuesOfSku(other) === valuesOfSku(row))
    return old ? { ...row, ...old, sku_sn: generatedCodes.has(old.sku_sn) ? row.sku_sn : old.sku_sn } : row
  })
}

/** Gives the specifications of copied goods the original's prices, and removes those that the original no longer sells. */
export const copyPrices = (original: GoodsForm, rows: SkuForm[]): SkuForm[] =>
  rows.map((row) => {
    const sold = liveSkus(original).find((other) => valuesOfSku(other) === valuesOfSku(row))
    if (!sold) return { ...row, del_status: 2 }
    const { purchase_price, unit1_price, unit2_price } = sold
    return { ...row, purchase_price, unit1_price, unit2_price }
  })

/** If specifications have their own prices, fills empty ones with the price of the goods. Otherwise they would be sold for 0. */
export function fillEmptyPrices(goods: GoodsForm): void {
  if (goods.sku_price_type !== 1) return
  for (const { price } of pricedSlots(goods)) {
    const usual = priceOf(goods, price)
    for (const row of goods.mulspeclist) row[price] ||= usual
  }
}

/** Returns the specifications that remain when a value of an attribute is removed. */
export const withoutValue = (rows: SkuForm[], attribute: number, value: string) =>
  rows.filter((row) => row[`mulspec${attribute + 1}_value` as 'mulspec1_value'] !== value)

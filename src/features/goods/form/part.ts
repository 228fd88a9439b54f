import { navigateTo, tell, usePage } from '@/kit/pages'
import type { Route } from '@/kit/routes'
import { useRecord } from '@/ui/record'
import { blankGoods, type GoodsForm } from './form'

const PARTS = {
  unit: 'pages/goods/goods-unit/index',
  price: 'pages/goods/goods-price/index',
  sku: 'pages/goods/goods-sku/index',
} satisfies Record<string, Route>

export type GoodsPart = keyof typeof PARTS

/** Opens a page that edits a part of the goods under entry. What it changes comes back as an answer. */
export function editPart(part: GoodsPart, type: 'add' | 'edit', goods: GoodsForm): void {
  // The description can be long, and no part needs it. Its number tells the texts that the phone keeps of each goods apart.
  void navigateTo(PARTS[part], { field: 'part', type, item_sn: goods.item_sn, goods: { ...goods, content: '' } })
}

/** The goods on such a page: nothing reaches the form beneath before it is confirmed, and then only what has changed. */
export function useGoodsPart(check?: (goods: GoodsForm) => string | undefined | false, settle = (goods: GoodsForm) => goods) {
  const { query } = usePage<(typeof PARTS)[GoodsPart]>()
  const given: GoodsForm = { ...blankGoods(), ...query.goods }
  return useRecord<GoodsForm>('goods', {
    load: () => JSON.parse(JSON.stringify(given)) as GoodsForm,
    check,
    async save(goods) {
      const changed = Object.entries(settle(goods)).filter(
        ([name, value]) => JSON.stringify(value) !== JSON.stringify(given[name as keyof GoodsForm]),
      )
      tell(Object.fromEntries(changed))
      return { code: 0, msg: '', data: null }
    },
  })
}

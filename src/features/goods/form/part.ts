import { navigateTo, sendAnswer, usePage } from '@/kit/pages'
import type { Route } from '@/kit/routes'
import { useRecord } from '@/ui/record'
import { blankGoods, type GoodsForm } from './form'

const PARTS = {
  unit: 'pages/goods/goods-unit/index',
  price: 'pages/goods/goods-price/index',
  sku: 'pages/goods/goods-sku/index',
} satisfies Record<string, Route>

export type GoodsPart = keyof typeof PARTS

/** Opens the page that edits a part of the goods. Its changes come back as the answer `part`. */
export function editPart(part: GoodsPart, type: 'add' | 'edit', goods: GoodsForm): void {
  // No part needs `content`, which can be long. `item_sn` keeps the drafts of different goods apart on the phone.
  void navigateTo(PARTS[part], { field: 'part', type, item_sn: goods.item_sn, goods: { ...goods, content: '' } })
}

/** The record of a page opened by `editPart`. The form gets only the changed fields, and only when the user confirms. */
export function useGoodsPart(check?: (goods: GoodsForm) => string | undefined | false, prepare = (goods: GoodsForm) => goods) {
  const { query } = usePage<(typeof PARTS)[GoodsPart]>()
  const initialGoods: GoodsForm = { ...blankGoods(), ...query.goods }
  return useRecord<GoodsForm>('goods', {
    load: () => JSON.parse(JSON.stringify(initialGoods)) as GoodsForm,
    check,
    async save(goods) {
      const changed = Object.entries(prepare(goods)).filter(
        ([name, value]) => JSON.stringify(value) !== JSON.stringify(initialGoods[name as keyof GoodsForm]),
      )
      sendAnswer(Object.fromEntries(changed))
      return { code: 0, msg: '', data: null }
    },
  })
}

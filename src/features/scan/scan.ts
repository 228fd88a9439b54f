import { documentLines } from '@/common/lines'
import { multiply, quantity, type Money } from '@/common/money'
import type { GoodsUnit } from '@/common/units'
import { getArrayToObjData } from '@/common/utils'
import type { GoodsSku } from '@/features/goods/goods'
import { offersOf } from '@/features/order/lines/picking'
import { sameLine, type OrderLine } from '@/features/order/order'
import { itemPriceList, type GoodsQuery } from '@/features/order/order.api'
import { useOrderStore } from '@/features/order/order.store'
import { useUserStore } from '@/features/session/user.store'

export interface ScanQuery {
  /** the kind of document */
  pageType: string
  /** which list of it takes the goods */
  type: 'GoodsList' | 'GiftsList'
  wholesaler_id: number
  source: number
}

/** The document that scanned goods go into. */
interface ScanDocument {
  isOpen: boolean
  find(search: GoodsQuery): Promise<GoodsSku[]>
  /** its lines before the first scan */
  held: OrderLine[]
  isGift: boolean
  canPrice: boolean
  /** Puts the scanned lines, as they are now, on top of those held before. */
  put(lines: OrderLine[]): void
}

export const scanPageConfig: Record<string, (query: Partial<ScanQuery>) => ScanDocument> = {
  order({ type, source }) {
    const order = useOrderStore()
    const isGift = type === 'GiftsList'
    const held = isGift ? order.activeGiftsList : order.activeGoodsList
    const { reduction } = order
    return {
      isOpen: order.isOpen,
      find: async (search) => (await itemPriceList(search)).data.list,
      held,
      isGift,
      // New orders, source 1, are priced by the server where the shop wants it so.
      canPrice: !isGift && (Number(source) !== 1 || useUserStore().shop?.order_edit_price === 1),
      put(lines) {
        order.setActiveGoods({ arr: held, isGift: isGift ? 1 : 0, reduction })
        if (!lines.length) return
        const arr = lines.map((line) => ({ ...held.find((row) => sameLine(row, line)), ...line }))
        order.setActiveGoods({ arr, isGift: isGift ? 1 : 0, push: true })
      },
    }
  },
}

const priceIn = ({ purchase_price }: OrderLine, unit: GoodsUnit): Money => unit.price ?? multiply(purchase_price, unit.bsoperation)

export const scannedLines = documentLines<OrderLine>({}, priceIn)

/** What goods start with: unit, price and quantity of the line that is held already, else one in their first unit. */
export function startLine(goods: GoodsSku, { held, isGift }: Pick<ScanDocument, 'held' | 'isGift'>, decimals: number): OrderLine {
  const [offer] = offersOf(goods, isGift)
  const same = held.filter((line) => String(line.item_sku_id) === String(goods.item_sku_id))
  const own = same.findLast((line) => line.is_bargain !== 1) ?? same.at(-1)
  if (own) return { ...offer, ...getArrayToObjData(['type_unit', 'unit_id', 'unit_name', 'total', 'unit_total', 'price', 'total_fee'], own) }
  const line = { ...offer, price: priceIn(offer, goods.unit_info[0]) }
  return { ...line, ...scannedLines.changeTotal(line, quantity(1), decimals) }
}

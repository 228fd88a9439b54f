import { useOpenDocument } from '@/features/document/openDocuments'
import { confirm } from '@/kit/dialog'
import { navigateBack, type usePage } from '@/kit/pages'
import { newLines, type OrderLine } from '../order'
import { useOrderStore } from '../order.store'

/** For pages that copy the lines of a past order into the new one. */
export function usePastOrder(page: Pick<ReturnType<typeof usePage>, 'isTop' | 'onShow'>) {
  useOpenDocument(page)
  const order = useOrderStore()

  return {
    /** Replaces the new order's goods. Its gifts are only replaced if the past order has gifts. */
    async copyLines(lines: OrderLine[], pagesBack: number): Promise<void> {
      if (!page.isTop || (order.activeGoodsList.length && !(await confirm('复制后将替换已选的商品，确定复制该订单吗？')))) return
      if (!page.isTop) return
      const gifts = lines.filter((line) => line.is_gift === 1)
      order.setActiveGoods({ arr: newLines(lines.filter((line) => line.is_gift !== 1)) })
      order.isTakenUp = true
      if (gifts.length) order.setActiveGoods({ arr: newLines(gifts), isGift: 1 })
      navigateBack(pagesBack)
    },
  }
}

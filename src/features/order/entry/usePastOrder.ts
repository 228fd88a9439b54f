import { navigateBack, type usePage } from '@/kit/pages'
import { newLines, type OrderLine } from '../order'
import { useOpenOrder } from './useOpenOrder'

/** For the pages that take a past order's lines over into the order under entry. */
export function usePastOrder(page: Pick<ReturnType<typeof usePage>, 'isTop' | 'onShow'>) {
  const order = useOpenOrder(page)

  return {
    /** The order's own lines give way; its gifts only to other gifts. */
    copyLines(lines: OrderLine[], pagesBack: number): void {
      if (!page.isTop) return
      const gifts = lines.filter((line) => line.is_gift === 1)
      order.setActiveGoods({ arr: newLines(lines.filter((line) => line.is_gift !== 1)) })
      if (gifts.length) order.setActiveGoods({ arr: newLines(gifts), isGift: 1 })
      navigateBack(pagesBack)
    },
  }
}

import { navigateBack, type usePage } from '@/kit/pages'
import { useOrderStore } from '../order.store'

/** The order under entry, for the pages above its own. After a reload those lead back to it, for it has to be found first. */
export function useOpenOrder(page: Pick<ReturnType<typeof usePage>, 'onShow'>) {
  const order = useOrderStore()
  page.onShow(() => {
    if (!order.isOpen) navigateBack()
  })
  return order
}

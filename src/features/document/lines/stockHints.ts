import { useUserStore } from '@/features/session/user.store'
import { inventoryCheck, type InventoryCheck } from '@/features/stock/stock.api'
import { openOverlay } from '@/kit/device/overlay'
import { topPage } from '@/kit/pages'
import { isRefused, type ShortStock } from '@/kit/request'
import { waitFor } from '@/kit/toast'

/** Lists the goods for which the server refused an action. */
export async function showShortStock(goods: ShortStock[]): Promise<void> {
  const { default: dialog } = await import('./InsufficientInventory.vue')
  openOverlay(dialog, { goods })
}

/**
 * Asked before goods come back into stock: what once went out beyond it may have a wrong cost by now.
 * `if (await confirmExceeded({ type: 5, document_id: order_id })) await orderInvalid({ order_id })`
 */
export async function confirmExceeded(action: InventoryCheck): Promise<boolean> {
  if (useUserStore().exceedInventoryStockout !== 1) return true
  const page = topPage.value
  const goods = await waitFor(exceededGoods(action))
  if (!goods) return true
  // The question belongs to the page that asks.
  if (topPage.value !== page) return false
  const { default: dialog } = await import('./ExceedInventoryModal.vue')
  return (await openOverlay<boolean>(dialog, { goods }).answer) ?? false
}

/** A refused check holds nothing up; one without a reply does. */
async function exceededGoods(action: InventoryCheck) {
  try {
    const { data } = await inventoryCheck(action)
    return data?.is_hint ? data.err_list : undefined
  } catch (error) {
    if (!isRefused(error)) throw error
  }
}

import { useUserStore } from '@/features/session/user.store'
import { inventoryCheck, type InventoryCheck } from '@/features/stock/stock.api'
import { openOverlay } from '@/kit/device/overlay'
import { topPage } from '@/kit/pages'
import { unlessRefused, type ShortStock } from '@/kit/request'
import { waitFor } from '@/kit/toast'

/** Lists the goods for which the server refused an action. */
export async function showShortStock(goods: ShortStock[]): Promise<void> {
  const { default: dialog } = await import('./InsufficientInventory.vue')
  openOverlay(dialog, { goods })
}

/**
 * Asks before an action that brings goods into stock. If more of them went out earlier than the warehouse had, their cost may
 * now be wrong: `if (await confirmExceeded({ type: 5, document_id: order_id })) await orderInvalid({ order_id })`
 */
export async function confirmExceeded(action: InventoryCheck): Promise<boolean> {
  if (useUserStore().exceedInventoryStockout !== 1) return true
  const page = topPage.value
  const goods = await waitFor(exceededGoods(action))
  if (!goods) return true
  // The user has left the page that asked, so the question must not appear on another one.
  if (topPage.value !== page) return false
  const { default: dialog } = await import('./ExceedInventoryModal.vue')
  return (await openOverlay<boolean>(dialog, { goods }).answer) ?? false
}

/** Returns the goods to warn about. If the server refuses the check, the action goes on; if no reply comes, it doesn't. */
async function exceededGoods(action: InventoryCheck) {
  const reply = await unlessRefused(inventoryCheck(action))
  return reply?.data?.is_hint ? reply.data.err_list : undefined
}

import { confirm } from '@/kit/dialog'
import { scanCode } from '@/kit/device/scan'
import { navigateTo } from '@/kit/pages'
import { RequestFailure, unlessRefused, type Reply } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'
import { rowsOf } from '@/ui/pagedList'
import { bindCDB, unBindCDB } from '@/features/session/base.api'

/** Scans a code. Opens the document or goods that it belongs to, or binds the device. */
export async function scanAndOpen(): Promise<void> {
  const text = await scanCode()
  if (text) await openScanned(text)
}

async function openScanned(text: string): Promise<void> {
  if (/^s01.{12}$/i.test(text)) return bindDevice(text)
  const [prefix] = text.split('-')
  if (prefix === 'DD') return openOrder(text)
  if (prefix === 'RK') return navigateTo('pages/stock/stock-putin/putin-detail/index', { stock_sn: text })
  if (prefix === 'CK') return navigateTo('pages/stock/stock-putout/putout-detail/index', { stock_sn: text })
  return openGoods(text)
}

async function openOrder(key_word: string): Promise<void> {
  const { orderList } = await import('@/features/order/order.api')
  const [order] = await loadRows(orderList({ key_word, page: 1, limit: 1 }))
  if (order) await navigateTo('pages/order/order-detail/index', { id: order.order_id })
  else toast('未找到该订单，请重新扫描')
}

async function openGoods(search: string): Promise<void> {
  const { goodsList } = await import('@/features/goods/goods.api')
  const rows = await loadRows(goodsList({ search, page: 1, limit: 100 }))
  // The search also finds goods whose code only contains the text, so an exact match is preferred.
  const goods = rows.find(({ item_sn }) => item_sn === search) ?? rows[0]
  if (goods) await navigateTo('pages/goods/goods-detail/index', { id: goods.item_id })
  else toast('未查到到条码信息，请重新扫描')
}

const loadRows = <T>(reply: Promise<Reply<{ list: T[] }>>): Promise<T[]> => waitFor(unlessRefused(reply.then(rowsOf<T>), []))

async function bindDevice(device_id: string): Promise<void> {
  try {
    await bindCDB({ device_id }, { hideMsg: true })
    toast('绑定成功')
  } catch (error) {
    if (!(error instanceof RequestFailure)) throw error
    if (error.reply?.code !== 1012) return toast(error.message)
    if (!(await confirm(error.message))) return
    await unBindCDB({ device_id })
    toast('解除绑定成功')
  }
}

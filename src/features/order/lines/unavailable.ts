import { confirm } from '@/kit/dialog'
import type { OrderLine } from '../order'

/** Tells the user which goods were removed from the order, because the server no longer offers them. */
export function showUnavailable(unavailable: OrderLine[]): void {
  const names = unavailable.map((line) => [line.item_title, line.sku_name].filter((name) => name && name !== '无').join(' '))
  void confirm({ title: '提示', message: `以下商品已不能订购，已从订单中移除：\n${names.join('\n')}`, noCancel: true })
}

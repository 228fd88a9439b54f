import type { Tone } from '@/features/document/kind'

interface Standing {
  status: number
  stock_status?: number
  ship_status?: number
}

const texts: Record<number, string> = { [-20]: '已作废', [-10]: '已取消', 10: '待审核', 20: '待财务审核', 40: '已发货', 50: '已完成' }
const shipTexts: Record<number, string> = { 1: '待发货', 2: '部分发货' }

/** What of it is paid. */
export const paidTexts = { 1: '未收款', 2: '部分收款', 3: '已收款', 4: '无需收款' }

/** Where an order stands, in a word. While its goods go out, stock and shipping say more. */
export function orderStatusText({ status, stock_status, ship_status = 0 }: Standing): string {
  if (status !== 30) return texts[status] ?? ''
  if (stock_status === 1) return '待出库'
  const shipped = shipTexts[ship_status] ?? ''
  if (stock_status === 2) return `部分出库${shipped && `（${shipped}）`}`
  return stock_status === 3 ? shipped : ''
}

/** Orange waits for someone, blue is under way, green is done, grey is over. */
export function orderStatusTone({ status }: Standing): Tone {
  if (status === 10 || status === 20) return 'text-warn'
  if (status === 30 || status === 40) return 'text-brand'
  return status === 50 ? 'text-ok' : 'text-mute'
}

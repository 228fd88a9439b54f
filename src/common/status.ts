interface OrderStatus {
  status: number
  stock_status?: number
  ship_status?: number
}

// A status sent as text is none that these tables know
const textOf = (texts: Record<number, string>, status: unknown) => (typeof status === 'number' ? texts[status] : undefined)

const orderTexts = { [-20]: '已作废', [-10]: '已取消', 10: '待审核', 20: '待财务审核', 40: '已发货', 50: '已完成' }

export function orderStatusFormat({ status, stock_status, ship_status }: OrderStatus) {
  if (status !== 30) return textOf(orderTexts, status) ?? ''
  if (stock_status === 1) return '待出库'
  if (stock_status === 2) return '部分出库' + (textOf({ 1: '（待发货）', 2: '（部分发货）' }, ship_status) ?? '')
  if (stock_status === 3) return textOf({ 1: '待发货', 2: '部分发货' }, ship_status) ?? ''
  return ''
}

/** Orange waits for someone, blue is under way, green is done, grey is over. */
export function orderStatusTone({ status }: OrderStatus) {
  if (status === 10 || status === 20) return 'text-warn'
  if (status === 30 || status === 40) return 'text-brand'
  return status === 50 ? 'text-ok' : 'text-mute'
}

export const putinStatusFormat = (document: { status: number }) =>
  textOf({ [-1]: '已取消', 0: '待审核', 1: '已入库' }, document.status) ?? ''

const returnTexts = { [-20]: '已删除', [-10]: '已作废', 10: '待审核', 20: '待发货', 30: '待收货', 40: '已收货', 50: '已完成' }

export const chargebackFormat = (document: { status: number | string }) => textOf(returnTexts, Number(document.status)) ?? ''

type Cell = (row: object, column: { field: string }) => string | undefined

const valueOf = (row: object, { field }: { field: string }) => (row as Record<string, unknown>)[field]
const cell =
  (texts: Record<number, string>): Cell =>
  (row, column) =>
    textOf(texts, valueOf(row, column))

export const invoicePermissionTableFormatter = {
  ship_status: cell({ 1: '未发货', 2: '部分发货', 3: '已发货' }),
  stock_status: cell({ 1: '未出库', 2: '部分出库', 3: '已出库' }),
  finance_status: cell({ 1: '未收款', 2: '部分收款', 3: '已收款' }),
  pay_status: cell({ 1: '现付', 2: '预付', 3: '后付' }),
  mark_status: cell({ [-1]: '已作废', 1: '正常', 2: '缺货' }),
  /** The names are the shop's own, see `order_split_static_type`. */
  split_type: (row: object, column: { field: string }, names: Record<number, { label: string }>) =>
    names[Number(valueOf(row, column))]?.label ?? '',
}

/**
 * The methods that come before the shop's own. Those with `select` are offered in batch forms,
 * those with `search` when filtering receipts and payments.
 */
export const otherPaymentMethod: { payment_method_id: number; name: string; select?: true; search?: true }[] = [
  { payment_method_id: 1, name: '预存款账户', select: true, search: true },
  { payment_method_id: 2, name: '返利账户', select: true, search: true },
  { payment_method_id: 3, name: '现金收款' },
  { payment_method_id: 4, name: '银行转账' },
  { payment_method_id: 5, name: '微信支付', search: true },
  { payment_method_id: 6, name: '京东支付', search: true },
  { payment_method_id: 7, name: '工银支付', search: true },
  { payment_method_id: 8, name: '腾讯微企付', search: true },
  { payment_method_id: 9, name: '微信B2B', search: true },
  { payment_method_id: 10, name: '微信线下' },
  { payment_method_id: 11, name: '支付宝线下' },
  { payment_method_id: 12, name: '退款', search: true },
]

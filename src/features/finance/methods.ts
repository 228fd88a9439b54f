/**
 * The built-in payment methods, listed before the shop's own ones. Those with `select` are offered in batch forms,
 * those with `search` when filtering receipts and payments.
 */
export const builtInMethods: { payment_method_id: number; name: string; select?: true; search?: true }[] = [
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

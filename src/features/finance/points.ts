/** Why points were added (+) or deducted (-), by the `type` of an entry. */
const KINDS: Record<number, [text: string, sign: '+' | '-']> = {
  1: ['订单赠送', '+'],
  2: ['订单抵扣', '-'],
  3: ['系统充值', '+'],
  4: ['系统扣减', '-'],
  5: ['注册赠送', '+'],
  6: ['订单取消返还', '+'],
  7: ['订单取消扣减', '-'],
  8: ['订单退货返还', '+'],
  9: ['订单退货扣减', '-'],
  10: ['积分订单抵扣', '-'],
}

/** Returns the texts for an entry. Both are empty for a `type` that the app doesn't know. */
export function pointsText({ type, integral_num }: { type: number; integral_num: number }): { kind: string; change: string } {
  const [kind, sign] = KINDS[type] ?? []
  return { kind: kind ?? '', change: sign ? `${sign}${integral_num}` : '' }
}

import { expect, test } from 'vitest'
import { orderStatusText, orderStatusTone } from './status'

test.each([
  [30, 3, 3, '', 'text-brand'],
  [30, 1, 3, '待出库', 'text-brand'],
  [30, 2, 1, '部分出库（待发货）', 'text-brand'],
  [30, 2, 2, '部分出库（部分发货）', 'text-brand'],
  [30, 2, 3, '部分出库', 'text-brand'],
  [30, 3, 1, '待发货', 'text-brand'],
  [30, undefined, undefined, '', 'text-brand'],
  [20, 1, 1, '待财务审核', 'text-warn'],
  [50, 3, 3, '已完成', 'text-ok'],
  [-20, 1, 1, '已作废', 'text-mute'],
  [99, 1, 1, '', 'text-mute'],
])('an order in status %s, stock status %s and shipping status %s is shown as "%s"', (status, stock_status, ship_status, text, tone) => {
  const order = { status, stock_status, ship_status }
  expect([orderStatusText(order), orderStatusTone(order)]).toEqual([text, tone])
})

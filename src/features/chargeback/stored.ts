import { isZero, quantity, subtract, yuan } from '@/common/money'
import { AUXILIARY_UNIT, inChosenUnit } from '@/common/units'
import { byStatus, type StoredKind } from '@/features/document/kind'
import { withSubtotal } from '@/features/document/lines/line'
import { openOverlay } from '@/kit/device/overlay'
import type { Question } from '@/kit/dialog'
import * as api from './chargeback.api'
import { ReturnOrderType, ReturnStatus, type ReturnLine, type ReturnOrder, type ReturnRow, type ReturnShipment } from './chargeback.api'

export const returnStatus = byStatus({
  [-20]: ['已删除', 'text-mute'],
  [-10]: ['已作废', 'text-mute'],
  10: ['待审核', 'text-warn'],
  20: ['待发货', 'text-warn'],
  30: ['待收货', 'text-brand'],
  40: ['已收货', 'text-brand'],
  50: ['已完成', 'text-ok'],
})

export const storedReturn: StoredKind<ReturnRow & Partial<ReturnOrder>> = {
  kind: 'returnOrder',
  name: '退货单',
  stored: {
    right: 'return_order',
    status: returnStatus,
    actions: [
      {
        name: '作废',
        when: ({ status }) => status === ReturnStatus.review,
        ask: '确定作废该退货单吗?',
        send: ({ return_order_id }) => api.returnRefuse({ return_order_id }),
      },
      {
        name: '退回',
        when: ({ status }) => status === ReturnStatus.sending || status === ReturnStatus.underWay,
        ask: '确定退回该退货单吗?',
        send: ({ return_order_id }) => api.returnBack({ return_order_id }),
      },
      {
        name: '审核',
        when: ({ status }) => status === ReturnStatus.review,
        ask: approvalQuestion,
        send: ({ return_order_id }) => api.returnCheck({ return_order_id }),
        next: true,
      },
      {
        name: '发货',
        when: ({ status }) => status === ReturnStatus.sending,
        form: askShipment,
        send: ({ return_order_id }, form: ReturnShipment) => api.returnShip({ return_order_id, ...form }),
        next: true,
      },
      {
        name: '收货',
        when: ({ status }) => status === ReturnStatus.underWay,
        ask: '确定该退货单已收货吗?',
        send: ({ return_order_id }) => api.returnConfirm({ return_order_id }),
        next: true,
      },
      {
        name: '完成',
        when: ({ status }) => status === ReturnStatus.received,
        ask: '确定完成该退货单吗?',
        send: ({ return_order_id }) => api.returnComplete({ return_order_id }),
        next: true,
      },
    ],
  },
}

/** The question before a return is approved. For goods from an order it shows how much of the order's amount remains. */
function approvalQuestion({ type, order_money, total_fee }: ReturnRow & Partial<ReturnOrder>): Question {
  const amounts = [
    `关联订单金额: ${yuan(order_money)}`,
    `本次退货金额: ${yuan(total_fee)}`,
    `剩余可退金额: ${yuan(subtract(order_money, total_fee))}`,
  ]
  return { title: '审核确认', message: ['确认审核该退货单订单?', ...(type === 2 ? amounts : [])].join('\n') }
}

async function askShipment(): Promise<ReturnShipment | undefined> {
  const { default: form } = await import('./ReturnShipForm.vue')
  return openOverlay<ReturnShipment>(form).answer
}

export const refundTexts = { 1: '未退款', 2: '已退款', 3: '部分退款', 4: '无需退款' } as const
const stockTexts = { 1: '待入库', 2: '部分入库', 3: '已入库', 4: '无需入库' } as const
export const stockTextOf = ({ return_order_type, ruku_status }: Pick<ReturnRow, 'return_order_type' | 'ruku_status'>) =>
  return_order_type === ReturnOrderType.moneyOnly ? '无需入库' : stockTexts[ruku_status]

/**
 * Adds the quantity in the line's unit to a stored line that has it only in base units: of goods in an auxiliary unit the server
 * gives just the weight, and some servers leave out `total` in other lines, too.
 */
export const withCount = (line: ReturnLine): ReturnLine =>
  line.type_unit === AUXILIARY_UNIT || isZero(line.total) ? { ...line, total: inChosenUnit(line, quantity(line.unit_total), 2) } : line

/** Prepares a line for editing: if it comes from an order, `proposed` keeps its original quantity and amounts. */
export function withProposal(given: ReturnLine): ReturnLine {
  const line = withSubtotal(given)
  const { order_item_id, total, unit_total, price, total_fee } = line
  return order_item_id ? { ...line, proposed: { total, unit_total, price, total_fee } } : line
}

/** Sets a line's quantity to what is left to be returned, or to be put into stock. */
export const withRemainingQuantity = (line: ReturnLine): ReturnLine =>
  line.type_unit === AUXILIARY_UNIT
    ? withCount({ ...line, unit_total: line.residue_total })
    : { ...line, total: quantity(line.residue_total) }

import type { Action, StoredKind } from '@/features/document/kind'
import { SHIPPING } from '@/features/session/rights'
import { shopSettings } from '@/features/settings/shopSettings'
import { OrderStatus, Progress } from '@/features/order/status'
import { confirm } from '@/kit/dialog'
import { navigateTo } from '@/kit/pages'
import { shipBillDelete, type ShipBill } from './invoiceShip.api'

const isVoid = ({ mark_status, status }: ShipBill) => mark_status === -1 || status === OrderStatus.void

/** The steps of a shipping bill, named like their buttons. */
type Step = '出库' | '发货' | '收货'

/** Returns the next step of a bill. `undefined`: there is none, or the page hasn't loaded the setting `process` yet. */
function nextStep(bill: ShipBill): Step | undefined {
  const { out_stock, ship, completed } = shopSettings.process ?? {}
  const { status, stock_status, ship_status, is_complete } = bill
  if (isVoid(bill) || status < 0 || status === OrderStatus.completed) return
  if (out_stock === 1 && stock_status !== Progress.all) return '出库'
  if (ship === 1 && ship_status !== Progress.all) return '发货'
  if (completed === 1 && is_complete === -1) return '收货'
}

/** Creates the action for a step. All steps open the same page, where the user does them. */
const step = (name: Step): Action<ShipBill> => ({
  name,
  next: true,
  when: (bill) => nextStep(bill) === name,
  async open({ ship_bill_id, return_status }) {
    if (return_status === 1 && !(await confirm('该订单有商品申请退货，是否确定发货?'))) return
    await navigateTo('pages/invoiceShip/invoice-delivery/index', { id: ship_bill_id })
  },
})

const stockTexts = { 1: '未出库', 2: '部分出库', 3: '已出库' }
const shipTexts = { 1: '未发货', 2: '部分发货', 3: '已发货' }
const progressText = ({ stock_status, ship_status }: ShipBill) => `${stockTexts[stock_status]} ${shipTexts[ship_status]}`

export const storedShipBill: StoredKind<ShipBill> = {
  kind: 'shipBill',
  name: '发货单',
  stored: {
    right: SHIPPING,
    status: (bill) =>
      isVoid(bill) ? ['已作废', 'text-mute'] : [progressText(bill), bill.ship_status === Progress.all ? 'text-ok' : 'text-warn'],
    actions: [
      step('出库'),
      step('发货'),
      step('收货'),
      {
        name: '删除',
        when: isVoid,
        ask: '确定删除该发货单吗?',
        send: ({ ship_bill_id }) => shipBillDelete({ ship_bill_id: [ship_bill_id] }),
        inList: true,
        closesPage: true,
      },
    ],
  },
}

import { byStatus, type StoredKind } from '@/features/document/kind'
import { navigateTo } from '@/kit/pages'
import { PurchaseStatus, purchaseCancel, purchaseDelete, purchaseExamine, purchaseInfo, type Purchase } from './purchase.api'
import {
  cancelPurchaseReturn,
  deletePurchaseReturn,
  purchaseReturnCheck,
  PurchaseReturnStatus,
  type PurchaseReturn,
} from './purchaseReturn.api'

const PUTIN = 'pages/stock/procurement-list/procurement-detail/putin'

/** Loads the current remark, because it has to be sent with every change. Otherwise it would be lost. */
const withCurrentRemark = async ({ purchase_sn }: Pick<Purchase, 'purchase_sn'>) => ({
  purchase_sn,
  remark: (await purchaseInfo({ purchase_sn })).data.purchase.remark,
})

export const storedPurchase: StoredKind<Pick<Purchase, 'purchase_id' | 'purchase_sn' | 'status'>, 'copy'> = {
  kind: 'purchase',
  name: '采购单',
  stored: {
    right: 'procurement_list',
    status: byStatus({
      1: ['待审核', 'text-warn'],
      2: ['待入库', 'text-warn'],
      3: ['部分入库', 'text-brand'],
      4: ['已完成', 'text-ok'],
      [-1]: ['已取消', 'text-mute'],
    }),
    actions: [
      {
        name: '删除',
        when: ({ status }) => status === PurchaseStatus.cancelled,
        ask: '确定删除该采购单?',
        send: async (row) => purchaseDelete(await withCurrentRemark(row)),
        closesPage: true,
      },
      {
        name: '取消',
        when: ({ status }) => status === PurchaseStatus.review,
        ask: '确定取消该采购单?',
        send: async (row) => purchaseCancel(await withCurrentRemark(row)),
      },
      {
        name: '撤回',
        when: ({ status }) => status === PurchaseStatus.approved,
        ask: '确定撤销审核该采购单?',
        send: async (row) => purchaseExamine({ ...(await withCurrentRemark(row)), status: '1' }),
      },
      { name: '复制', right: 'add_procurement', byPage: 'copy', when: () => true },
      {
        name: '审核',
        when: ({ status }) => status === PurchaseStatus.review,
        ask: '确定审核该采购单?',
        send: async (row) => purchaseExamine({ ...(await withCurrentRemark(row)), status: '2' }),
        next: true,
      },
      {
        name: '入库',
        when: ({ status }) => status === PurchaseStatus.approved || status === PurchaseStatus.partlyIn,
        open: ({ purchase_sn }) => navigateTo(PUTIN, { purchase_sn }),
        next: true,
      },
    ],
  },
}

const PAY_STATUS_TEXTS = { [-1]: '已取消', 1: '未付款', 2: '部分付款', 3: '已付款' }
export const paidText = ({ pay_status }: Pick<Purchase, 'pay_status'>) => PAY_STATUS_TEXTS[pay_status]
export const isDebt = ({ pay_status }: Pick<Purchase, 'pay_status'>) => pay_status === 1 || pay_status === 2

const requestFor = ({ purchase_return_sn, purchase_return_id }: PurchaseReturn) => ({
  remark: '' as const,
  purchase_return_sn,
  purchase_return_id,
})

export const storedPurchaseReturn: StoredKind<PurchaseReturn> = {
  kind: 'purchaseReturn',
  name: '采购退货单',
  stored: {
    right: 'purchase_return_list',
    status: byStatus({ 1: ['待出库', 'text-warn'], 2: ['已出库', 'text-ok'], 3: ['已出库', 'text-ok'], [-1]: ['已取消', 'text-mute'] }),
    actions: [
      {
        name: '取消',
        when: ({ status }) => status === PurchaseReturnStatus.waiting,
        ask: '确定取消该采购退货单?',
        send: (row) => cancelPurchaseReturn(requestFor(row)),
      },
      {
        name: '删除',
        when: ({ status }) => status === PurchaseReturnStatus.cancelled,
        ask: '确定删除该采购退货单?',
        send: (row) => deletePurchaseReturn(requestFor(row)),
        closesPage: true,
      },
      {
        name: '出库',
        when: ({ status }) => status === PurchaseReturnStatus.waiting,
        ask: '确定该采购退货单出库?',
        send: (row) => purchaseReturnCheck(requestFor(row)),
        next: true,
      },
    ],
  },
}
export const refundText = ({ pay_status }: PurchaseReturn) => (pay_status === 1 ? '已退款' : '未退款')

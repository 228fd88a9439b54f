import { byStatus, type StoredKind } from '@/features/document/kind'
import { navigateTo } from '@/kit/pages'
import { purchaseCancel, purchaseDelete, purchaseExamine, type Purchase } from './purchase.api'

const COPY = 'pages/stock/procurement-list/procurement-add/index'
const PUTIN = 'pages/stock/procurement-list/procurement-detail/putin'

export const storedPurchase: StoredKind<Purchase> = {
  kind: 'purchase',
  name: '采购单',
  stored: {
    status: byStatus({ 1: ['待审核', 'text-warn'], 2: ['待入库', 'text-warn'], 3: ['部分入库', 'text-brand'], 4: ['已完成', 'text-ok'], [-1]: ['已取消', 'text-mute'] }),
    actions: [
      { name: '删除', when: ({ status }) => status === -1, ask: '确定删除该采购单?', send: ({ purchase_sn }) => purchaseDelete({ purchase_sn }), ends: true },
      { name: '取消', when: ({ status }) => status === 1, ask: '确定取消该采购单?', send: ({ purchase_sn }) => purchaseCancel({ purchase_sn }) },
      { name: '撤回', when: ({ status }) => status === 2, ask: '确定撤销审核该采购单?', send: ({ purchase_sn }) => purchaseExamine({ purchase_sn, status: '1' }) },
      { name: '复制', when: () => true, open: ({ purchase_sn }) => navigateTo(COPY, { purchase_sn }) },
      { name: '审核', when: ({ status }) => status === 1, ask: '确定审核该采购单?', send: ({ purchase_sn }) => purchaseExamine({ purchase_sn, status: '2' }), next: true },
      { name: '入库', when: ({ status }) => status === 2 || status === 3, open: ({ purchase_sn }) => navigateTo(PUTIN, { purchase_sn }), next: true },
    ],
  },
}

const PAID = { [-1]: '已取消', 1: '未付款', 2: '部分付款', 3: '已付款' }
export const paidText = ({ pay_status }: Purchase) => PAID[pay_status]

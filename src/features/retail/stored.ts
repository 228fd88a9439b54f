import { byStatus, type StoredKind } from '@/features/document/kind'
import { RequisitionStatus, type Requisition } from './retailRequisition.api'

export const requisitionName = ({ type }: Pick<Requisition, 'type'>) => (type === 1 ? '要货' : '退货')

export const storedRequisition: StoredKind<Requisition, 'approve' | 'refuse'> = {
  kind: 'requisition',
  name: '要货单',
  stored: {
    right: 'storeDemandGoods',
    status: byStatus({ 1: ['待审核', 'text-warn'], 2: ['已通过', 'text-ok'], 3: ['已拒绝', 'text-mute'], [-1]: ['已取消', 'text-mute'] }),
    actions: [
      { name: '拒绝', byPage: 'refuse', when: ({ status }) => status === RequisitionStatus.waiting },
      { name: '审核并生成调拨单', byPage: 'approve', when: ({ status }) => status === RequisitionStatus.waiting, next: true },
    ],
  },
}

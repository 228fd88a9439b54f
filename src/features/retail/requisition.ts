import { choices } from '@/common/choices'
import { byStatus, type StoredKind } from '@/features/document/kind'
import { warehouses } from '@/features/stock/offers'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'
import { storeInDrawer } from './retail.filters'
import type { Requisition } from './retailRequisition.api'

export const wordOf = ({ type }: Pick<Requisition, 'type'>) => (type === 1 ? '要货' : '退货')

export const storedRequisition: StoredKind<Requisition> = {
  kind: 'requisition',
  name: '要货单',
  stored: {
    status: byStatus({ 1: ['待审核', 'text-warn'], 2: ['已通过', 'text-ok'], 3: ['已拒绝', 'text-mute'], [-1]: ['已取消', 'text-mute'] }),
    actions: [
      { name: '拒绝', when: ({ status }) => status === 1 },
      { name: '审核并生成调拨单', when: ({ status }) => status === 1, next: true },
    ],
  },
}

export const selectRequisitionListFilterList: TopFilter[] = [
  { title: '时间', range: ['start', 'end'], starts: '本月' },
  { title: '状态', field: 'status', options: choices({ 全部: 0, 待审核: 1, 已通过: 2, 已拒绝: 3, 已取消: -1 }) },
]
export const requisitionPopupFilterList: DrawerFilter[] = [
  { name: '要货类型', field: 'type', options: choices({ 全部: 0, 要货: 1, 退货: 2 }) },
  { ...storeInDrawer, name: '要货门店' },
  { name: '要货仓库', field: 'in_warehouse_id', options: warehouses, search: true },
  { name: '调出仓库', field: 'out_warehouse_id', options: warehouses, search: true },
]

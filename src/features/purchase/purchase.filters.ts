import type { DrawerFilter, TopFilter } from '@/features/filters/filters'
import { salesman } from '@/features/organiser/organiser.filters'
import { warehouse } from '@/features/stock/stock.filters'
import { anySupplier } from '@/features/supplier/supplier.filters'

export const procurementFilterList: TopFilter[] = [
  {
    title: '采购时间',
    range: ['start_time', 'end_time'],
    kinds: { field: 'time_type', options: [{ label: '下单时间', value: 1 }, { label: '交货日期', value: 2, days: true }] },
    starts: '近30天',
    maxDays: 366,
  },
  {
    title: '采购状态',
    field: 'status',
    options: [['全部', '0'], ['待审核', '1'], ['待入库', '2'], ['部分入库', '3'], ['已完成', '4'], ['已取消', '-1']].map(([label, value]) => ({ label, value })),
  },
]
export const procurementPopupFilterList: DrawerFilter[] = [anySupplier, warehouse, { ...salesman, name: '采购员', query: { type: 'buyer' } }]

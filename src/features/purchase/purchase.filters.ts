import { choices, timeOrDay } from '@/common/choices'
import { salesman } from '@/features/staff/staff.filters'
import { warehouses } from '@/features/stock/options'
import { warehouse } from '@/features/stock/stock.filters'
import { anySupplier } from '@/features/supplier/supplier.filters'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'
import { withAll } from '@/ui/options'

export const procurementFilterList: TopFilter[] = [
  {
    title: '采购时间',
    range: ['start_time', 'end_time'],
    kinds: timeOrDay('下单时间', '交货日期'),
    starts: '近30天',
    maxDays: 366,
  },
  {
    title: '采购状态',
    field: 'status',
    options: choices({ 全部: '0', 待审核: '1', 待入库: '2', 部分入库: '3', 已完成: '4', 已取消: '-1' }),
  },
]
export const procurementPopupFilterList: DrawerFilter[] = [
  anySupplier,
  warehouse,
  { ...salesman, name: '采购员', query: { type: 'buyer' } },
]

export const procurementReturnFilterList: TopFilter[] = [
  {
    title: '采购时间',
    range: ['start_time', 'end_time'],
    kinds: timeOrDay('下单时间', '记账日期'),
    starts: '近30天',
    maxDays: 366,
  },
  { title: '仓库', field: 'warehouse_id', options: withAll(warehouses) },
]
export const procurementReturnPopupFilterList: DrawerFilter[] = [
  { name: '退单状态', field: 'status', options: choices({ 已取消: -1, 待出库: 1, 已出库: 2 }) },
  { name: '退款状态', field: 'pay_status', options: choices({ 未退款: -1, 已退款: 1 }) },
  anySupplier,
]

import { choices } from '@/common/choices'
import { area } from '@/features/customer/customer.filters'
import { orderPopupDefaultSettingList } from '@/features/order/order.filters'
import { orderSplitFilterList } from '@/features/split/split.filters'
import { department, salesman } from '@/features/staff/staff.filters'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'

export const invoiceShipTopList: TopFilter[] = [
  { title: '时间', range: ['start', 'end'], starts: { ...orderPopupDefaultSettingList, field: 'invoice_default_search_time' } },
  { title: '状态', field: 'ship_status', options: choices({ 未发货: 1, 部分发货: 2, 已发货: 3 }) },
]

export const invoiceShipFilterList: DrawerFilter[] = [
  { ...department, name: '部门' },
  salesman,
  { ...area, alsoField: 'area_id' },
  ...orderSplitFilterList,
  { name: '付款状态', field: 'finance_status', options: choices({ 未收款: 1, 部分收款: 2, 已收款: 3 }) },
  { name: '单据状态', field: 'mark_status', options: choices({ 已作废: -1, 正常: 1, 缺货: 2 }) },
  { name: '出库状态', field: 'stock_status', options: choices({ 未出库: 1, 部分出库: 2, 已出库: 3 }) },
]

import { choices, timeOrDay } from '@/common/choices'
import { salesman } from '@/features/staff/staff.filters'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'

export const returnState = {
  title: '退货状态',
  field: 'status',
  options: choices({ 全部: 0, 已作废: -10, 待审核: 10, 待发货: 20, 待收货: 30, 已收货: 40, 已完成: 50 }),
} satisfies TopFilter
export const refundState: DrawerFilter = { name: '退款状态', field: 'pay_status', options: choices({ 待退款: 1, 已退款: 2 }) }
export const stockState: DrawerFilter = { name: '入库状态', field: 'ruku_status', options: choices({ 待入库: 1, 部分入库: 2, 已入库: 3 }) }

export const chargebackBar: TopFilter[] = [
  {
    title: '本月',
    range: ['start', 'end'],
    kinds: timeOrDay('下单时间', '记账日期'),
    starts: '本月',
  },
  returnState,
]

export const chargebackFilterList: DrawerFilter[] = [
  refundState,
  stockState,
  salesman,
  { ...salesman, name: '下单人', field: 'create_manage_id', query: { type: 'createManage' } },
  { name: '退货商品', field: 'item_key_word', input: 'text', placeholder: '请输入商品名称' },
]

import { choices, timeOrDay } from '@/common/choices'
import { refundState, returnState, stockState } from '@/features/chargeback/chargeback.filters'
import { warehouses } from '@/features/stock/options'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'
import { withAll } from '@/ui/options'
import { retailStoreList } from './retailStore.api'

/** The supplier's own stores, loaded when a chooser opens. */
const stores = async () =>
  (await retailStoreList({ page: 1, limit: 100 })).data.list.map((row) => ({ label: row.retail_store_name, value: row.retail_store_id }))

export const store: TopFilter = { title: '门店', field: 'retail_store_id', options: withAll(stores), search: '输入门店名称' }
export const storeInDrawer: DrawerFilter = { name: '门店', field: 'retail_store_id', options: stores, search: true }

export const shopOrderListFilterList: TopFilter[] = [
  { title: '时间', range: ['start', 'end'], starts: '近30天' },
  store,
  {
    title: '订单状态',
    field: 'status',
    options: choices<number | string>({ 全部: 0, 待确认: '10', 待出库: '30', 待发货: '35', 待收货: '40', 已完成: '50', 已取消: '-10' }),
  },
]
export const shopOrderPopupFilterList: DrawerFilter[] = [
  { name: '订单商品', field: 'item_search', input: 'text', placeholder: '商品名称/商品编码/商品条码' },
  { name: '付款状态', field: 'finance_status', options: choices({ 未收款: 1, 部分收款: 2, 已收款: 3 }) },
  { name: '打印状态', field: 'print_status', options: choices({ 全部: 0, 已打印: 2, 未打印: 1 }) },
  { name: '有无退货单', field: 'return_order_status', options: choices({ 全部: 0, 有: 1, 无: -1 }) },
  { name: '配送类型', field: 'retail_ship_type', options: choices({ 自提: 1, 即时配: 2, 商家自配: 3 }) },
  {
    name: '配送状态',
    field: 'retail_ship_status',
    options: choices({ 已取消: -2, 下单失败: -1, 待商家确认: 0, 待接单: 1, 已接单: 2, 已到店: 3, 配送中: 4, 已签收: 5, 退回签收: 6 }),
  },
]

export const shopReturnOrderListFilterList: TopFilter[] = [
  {
    title: '时间',
    range: ['start', 'end'],
    kinds: timeOrDay('申请时间', '记账日期'),
    starts: '本月',
  },
  store,
  { ...returnState, title: '退单状态' },
]
export const shopReturnOrderPopupFilterList: DrawerFilter[] = [
  { name: '退单商品', field: 'item_search', input: 'text', placeholder: '订单商品名称/商品编码/商品条码' },
  refundState,
  stockState,
]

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

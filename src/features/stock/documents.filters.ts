import { customerName } from '@/features/customer/customer.filters'
import { handler, salesman } from '@/features/staff/staff.filters'
import type { DrawerFilter, PeriodFilter, TopFilter } from '@/ui/filters/filters'
import { withAll, type Option } from '@/ui/options'
import { warehouses } from './options'
import { reasonsFor, type StockWay } from './reasons'
import { supplier } from '@/features/supplier/supplier.filters'
import { warehouse } from './stock.filters'

const time: PeriodFilter = {
  title: '时间',
  range: ['start_time', 'end_time'],
  starts: { field: 'inventory_default_search_time' },
  periods: ['本月', '近7天', '近30天', '近3个月', '近半年', '近一年'],
}
/** A period filter with two kinds of time: when the goods moved (shown as `label`), and when the document was created. */
const moved = (label: string): PeriodFilter => ({
  ...time,
  kinds: {
    field: 'time_type',
    options: [
      { label, value: 1 },
      { label: '创建时间', value: 2 },
    ],
  },
})

const all: Option = { label: '全部', value: '' }
const reasons = (way: StockWay): Option[] => [all, ...reasonsFor(way).map(({ name, intype }) => ({ label: name, value: String(intype) }))]

export const putinFilterList: TopFilter[] = [
  moved('入库时间'),
  {
    title: '状态',
    field: 'status',
    options: [all, { label: '已取消', value: '-1' }, { label: '待入库', value: '0' }, { label: '已入库', value: '1' }],
  },
  {
    title: '类型',
    field: 'intype',
    options: reasons('in'),
  },
]
export const putoutFilterList: TopFilter[] = [
  { ...moved('出库时间'), days: true },
  {
    title: '状态',
    field: 'status',
    options: [all, { label: '已取消', value: '-1' }, { label: '待审核', value: '0' }, { label: '已审核', value: '1' }],
  },
  { title: '类型', field: 'intype', options: reasons('out') },
]
export const putinPopupFilterList: DrawerFilter[] = [{ ...warehouse, name: '入库仓库' }, supplier, customerName, handler]
export const putoutPopupFilterList: DrawerFilter[] = [{ ...warehouse, name: '出库仓库' }, supplier, customerName, handler]

export const stockCheckFilterList: TopFilter[] = [
  { ...time, periods: undefined },
  {
    title: '状态',
    field: 'status',
    options: [
      { label: '全部', value: -2 },
      { label: '已取消', value: -1 },
      { label: '待审核', value: 0 },
      { label: '已审核', value: 10 },
    ],
  },
  { title: '盘点仓库', field: 'warehouse_id', options: withAll(warehouses, ''), search: '输入仓库名称' },
]
export const stockCheckPopupFilterList: DrawerFilter[] = [handler]

export const stockAllotFilterList: TopFilter[] = [
  { title: '调出仓库', field: 'out_warehouse_id', options: withAll(warehouses, '') },
  { title: '调入仓库', field: 'in_warehouse_id', options: withAll(warehouses, '') },
  {
    title: '调拨状态',
    field: 'status',
    options: [
      all,
      { label: '待出库', value: '1' },
      { label: '待入库', value: '2' },
      { label: '已取消', value: '-1' },
      { label: '已作废', value: '-2' },
      { label: '已完成', value: '3' },
    ],
  },
]
export const stockAllotPopupFilterList: DrawerFilter[] = [
  { name: '出库时间', field: 'out_stock_time', range: ['out_start_time', 'out_end_time'] },
  { name: '入库时间', field: 'in_stock_time', range: ['in_start_time', 'in_end_time'] },
  handler,
]

export const replenishFilterList: TopFilter[] = [
  { ...time, maxDays: 366 },
  { title: '仓库', field: 'warehouse_id', options: withAll(warehouses, ''), search: '输入仓库名称' },
  {
    title: '状态',
    field: 'status',
    options: [
      { label: '全部', value: '-2' },
      { label: '已取消', value: '-1' },
      { label: '未生成', value: '0' },
      { label: '已生成', value: '1' },
    ],
  },
]
export const replenishPopupFilterList: DrawerFilter[] = [
  { ...salesman, name: '制单人', field: 'operator_id' },
  supplier,
  { name: '商品名称', field: 'item_title', input: 'text', placeholder: '搜索商品名称/编码' },
  handler,
]

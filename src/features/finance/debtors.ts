import { timeOrDay } from '@/common/choices'
import { yuan, type Money } from '@/common/money'
import { area } from '@/features/customer/customer.filters'
import { department, salesman } from '@/features/staff/staff.filters'
import { warehouses } from '@/features/stock/options'
import { warehouse } from '@/features/stock/stock.filters'
import type { RecordKind } from '@/kit/records'
import type { Endpoint, Rows } from '@/kit/request'
import type { Route } from '@/kit/routes'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'
import { withAll } from '@/ui/options'
import { asListEndpoint } from '@/ui/pagedList'
import { supplierReceivables, wholesalerReceivables } from './finance.api'

type Figure = [label: string, value: string]

/** A customer or supplier, with the unpaid amount and the figures behind it. */
interface Debtor {
  id: number
  name: string
  unpaid: Money
  figures: Figure[]
}

type Debtors = Rows<Debtor> & { figures: Figure[] }

/** What differs between receivables (customers owe the shop) and payables (the shop owes suppliers). They share their page. */
export interface DebtorSide {
  title: string
  placeholder: string
  kinds: RecordKind[]
  search: string
  query: object
  list: Endpoint<any, Debtors>
  bar: TopFilter[]
  drawer: DrawerFilter[]
  actionName: '收款' | '付款'
  /** Money can be recorded even if nothing is owed yet. */
  allowsPrepayment?: boolean
  bill: Route
  key: 'wholesaler_id' | 'supplier_id'
  /** names of the period's start and end in the query of the page `bill` */
  period: [start: string, end: string]
}

export const receivables: DebtorSide = {
  title: '订单应收款',
  placeholder: '搜索客户名称',
  kinds: ['order', 'receipt', 'returnOrder'],
  search: 'wholesaler_name',
  query: { unpaid: 1 },
  list: asListEndpoint(wholesalerReceivables, ({ data: { list, count, ...all } }): Debtors => ({
    list: list.map((row) => ({
      id: row.wholesaler_id,
      name: row.wholesaler_name,
      unpaid: row.unpaid_money,
      figures: [
        ['订单数量', String(row.number)],
        ['应收金额', yuan(row.total_payed)],
        ['实际收款', yuan(row.paid_money)],
        ['现金折扣', yuan(row.discount_money)],
        ['退货金额', yuan(row.return_money)],
      ],
    })),
    count,
    figures: [
      ['应收总额', yuan(all.total_payed)],
      ['已收金额', yuan(all.count_paid_money)],
      ['现金折扣', yuan(all.count_discount_money)],
      ['退货金额', yuan(all.count_return_money)],
      ['待收金额', yuan(all.count_unpaid_money)],
    ],
  })),
  bar: [
    {
      title: '时间',
      range: ['start', 'end'],
      kinds: timeOrDay('下单时间', '记账日期'),
      starts: '本月',
      withTime: true,
      maxDays: 366,
    },
    {
      title: '默认',
      field: 'order_by',
      options: [
        { label: '默认', value: '' },
        { label: '待收金额从高到低', value: 1 },
        { label: '待收金额从低到高', value: 2 },
      ],
    },
  ],
  drawer: [
    area,
    { ...department, name: '部门' },
    { ...salesman, query: { type: 'fundGathering' } },
    { name: '待收金额大于0', field: 'unpaid', switch: [1, 0] },
  ],
  actionName: '收款',
  allowsPrepayment: true,
  bill: 'pages/finance/fundGathering/add',
  key: 'wholesaler_id',
  period: ['start', 'end'],
}

export const payables: DebtorSide = {
  title: '采购应付款',
  placeholder: '搜索供应商名称',
  kinds: ['purchase', 'payment', 'purchaseReturn'],
  search: 'search',
  query: { unpaid_price_status: 1 },
  list: asListEndpoint(supplierReceivables, ({ data: { list, count, ...all } }): Debtors => ({
    list: list.map((row) => ({
      id: row.supplier_id,
      name: row.supplier_name,
      unpaid: row.unpaid_price,
      figures: [
        ['采购单数', String(row.number)],
        ['应付金额', yuan(row.total_fee)],
        ['已付金额', yuan(row.paid_price)],
        ['采购退货金额', yuan(row.return_price)],
      ],
    })),
    count,
    figures: [
      ['应付总额', yuan(all.count_total_fee)],
      ['已付金额', yuan(all.count_paid_price)],
      ['采购退货金额', yuan(all.count_return_price)],
      ['待付金额', yuan(all.count_unpaid_price)],
    ],
  })),
  bar: [
    {
      title: '时间',
      range: ['start', 'end'],
      kinds: timeOrDay('采购时间', '记账日期'),
      starts: '近30天',
      withTime: true,
      maxDays: 366,
    },
    {
      title: '默认',
      field: 'order_by',
      options: [
        { label: '默认', value: 0 },
        { label: '待付金额从低到高', value: 2 },
        { label: '待付金额从高到低', value: 1 },
      ],
    },
  ],
  drawer: [
    { ...warehouse, options: withAll(warehouses) } as DrawerFilter,
    { name: '待付金额大于0', field: 'unpaid_price_status', switch: [1, -1] },
  ],
  actionName: '付款',
  bill: 'pages/finance/fundPaymentOrders/add',
  key: 'supplier_id',
  period: ['start_time', 'end_time'],
}

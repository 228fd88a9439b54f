import { isZero, yuan, type Money } from '@/common/money'
import { regions } from '@/features/place/options'
import type { ProfitFigures } from '@/features/statistics/data.api'
import { reportTime, type Figure } from '@/features/statistics/report'
import type { PeriodFilter, TopFilter } from '@/ui/filters/filters'
import { withAll } from '@/ui/options'

/** What the reports of the retail stores have in common. */

export const storeTime: PeriodFilter = { ...reportTime, maxDays: undefined }
export const storeArea: TopFilter = { title: '省市区', field: 'district_id', tree: withAll(regions, '') }

/** Formats a total. '' if it is missing or 0. */
export const sumOf = (amount: Money | undefined) => (amount === undefined || isZero(amount) ? '' : yuan(amount))

export const profitFigures = (row: ProfitFigures): Figure[] => [
  ['销售金额:', yuan(row.item_fee)],
  ['退货金额:', yuan(row.return_item_fee)],
  ['销售成本:', yuan(row.item_price_fee)],
  ['退货成本:', yuan(row.return_item_price_fee)],
  ['实际金额:', yuan(row.all_true_total)],
  ['实际成本:', yuan(row.item_price)],
  ['毛利:', yuan(row.profit)],
  ['毛利率:', `${row.profit_margin}%`],
]

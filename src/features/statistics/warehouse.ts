import { yuan } from '@/common/money'
import type { Figure } from './report'
import type { WarehouseTotals } from './statistics.api'

export const warehouseTotals = (info?: WarehouseTotals): Figure[] => [
  ['销售金额', yuan(info?.order_profit)],
  ['销售成本', yuan(info?.item_price_fee)],
  ['退货金额', yuan(info?.refund_profit)],
  ['退货成本', yuan(info?.return_item_price_fee)],
  ['毛利', yuan(info?.profit)],
  ['毛利率', `${info?.profit_margin || 0}%`],
]

import { plain, yuan, type Quantity } from '@/common/money'
import type { SoldFigures } from './data.api'
import type { Figure } from './report'

/** Returns the figures on how much of certain goods a customer has bought. `total` is the ordered quantity. */
export const boughtFigures = (total: Quantity, row: Omit<SoldFigures, 'number_total'> & { return_total: Quantity }): Figure[] => [
  ['订货数量', plain(total)],
  ['退货数量', plain(row.return_total)],
  ['订货金额', yuan(row.total_fee)],
  ['退货金额', yuan(row.return_total_fee)],
  ['实际数量', plain(row.practical_number_total)],
  ['实际均价', yuan(row.practical_average_price)],
]

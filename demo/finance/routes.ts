import * as financeApi from '@/features/finance/finance.api'
import { createRoutes, withRight, type ServerRoute } from '../handlers'
import { billRoutes } from './bills'
import { fundRoutes } from './funds'
import { pointsRoutes } from './points'
import { receivableRoutes } from './receivables'
import { statementRoutes } from './statements'

export const financeRoutes: ServerRoute[] = createRoutes(financeApi, {
  ...billRoutes,
  ...withRight(['fund_gathering', 'fund_payment_purchase'], receivableRoutes, 'month_finances'),
  ...fundRoutes,
  ...statementRoutes,
  ...pointsRoutes,
})

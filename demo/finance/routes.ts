import * as financeApi from '@/features/finance/finance.api'
import { serve, withRight, type ServerRoute } from '../serve'
import { billRoutes } from './bills'
import { fundRoutes } from './funds'
import { pointsRoutes } from './points'
import { receivableRoutes } from './receivables'
import { statementRoutes } from './statements'

export const financeRoutes: ServerRoute[] = serve(financeApi, {
  ...billRoutes,
  ...withRight(['fund_gathering', 'fund_payment_purchase'], receivableRoutes, 'month_finances'),
  ...fundRoutes,
  ...statementRoutes,
  ...pointsRoutes,
})

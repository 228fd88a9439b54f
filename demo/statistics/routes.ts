import type { ServerRoute } from '../handlers'
import { analysisRoutes } from './analyses'
import { homeRoutes } from './dashboard'
import { reportRoutes } from './reports'

export const statisticsRoutes: ServerRoute[] = [...homeRoutes, ...analysisRoutes, ...reportRoutes]

import type { ServerRoute } from '../serve'
import { analysisRoutes } from './analyses'
import { homeRoutes } from './dashboard'
import { reportRoutes } from './reports'

export const statisticsRoutes: ServerRoute[] = [...homeRoutes, ...analysisRoutes, ...reportRoutes]

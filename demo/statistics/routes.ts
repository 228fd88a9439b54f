import type { Route } from '../serve'
import { analysisRoutes } from './analyses'
import { homeRoutes } from './dashboard'
import { reportRoutes } from './reports'

export const statisticsRoutes: Route[] = [...homeRoutes, ...analysisRoutes, ...reportRoutes]

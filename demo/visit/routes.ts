import * as visitApi from '@/features/visit/visit.api'
import { serve, type Route } from '../serve'
import { eitherLog, logRoutes } from './log'
import { taskRoutes } from './tasks'
import { visitRoutes } from './visits'

export const followUpRoutes: Route[] = [...serve(visitApi, { ...visitRoutes, ...taskRoutes, ...eitherLog }), ...logRoutes]

import * as visitApi from '@/features/visit/visit.api'
import { serve, type ServerRoute } from '../serve'
import { eitherLog, logRoutes } from './log'
import { taskRoutes } from './tasks'
import { visitRoutes } from './visits'

export const followUpRoutes: ServerRoute[] = [...serve(visitApi, { ...visitRoutes, ...taskRoutes, ...eitherLog }), ...logRoutes]

import * as visitApi from '@/features/visit/visit.api'
import { createRoutes, type ServerRoute } from '../handlers'
import { eitherLog, logRoutes } from './log'
import { taskRoutes } from './tasks'
import { visitRoutes } from './visits'

export const followUpRoutes: ServerRoute[] = [...createRoutes(visitApi, { ...visitRoutes, ...taskRoutes, ...eitherLog }), ...logRoutes]

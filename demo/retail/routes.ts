import * as itemApi from '@/features/retail/retailItem.api'
import * as manageApi from '@/features/retail/retailManage.api'
import * as orderApi from '@/features/retail/retailOrder.api'
import * as returnApi from '@/features/retail/retailReturn.api'
import * as storeApi from '@/features/retail/retailStore.api'
import { createRoutes, type ServerRoute } from '../handlers'
import { adminHandlers } from './admins'
import { freightRoutes } from './freight'
import { itemHandlers } from './goods'
import { retailOrderHandlers } from './orders'
import { requisitionRoutes } from './requisitions'
import { retailReturnHandlers } from './returns'
import { retailStatisticsRoutes } from './statistics'
import { storeHandlers } from './stores'

export const retailRoutes: ServerRoute[] = [
  ...createRoutes(storeApi, storeHandlers),
  ...createRoutes(itemApi, itemHandlers),
  ...createRoutes(manageApi, adminHandlers),
  ...createRoutes(orderApi, retailOrderHandlers),
  ...createRoutes(returnApi, retailReturnHandlers),
  ...freightRoutes,
  ...requisitionRoutes,
  ...retailStatisticsRoutes,
]

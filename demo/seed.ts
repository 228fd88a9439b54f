import { seedAlerts } from './alerts/alerts'
import { seedReturns } from './chargeback/seed'
import { seedCustomers } from './customer/seed'
import { seedCustomerActivity } from './customer/seedActivity'
import { seedAccounts } from './finance/accounts'
import { seedPoints } from './finance/points'
import { seedCarries } from './place/seed'
import { seedGoods } from './goods/seed'
import { seedFiles } from './media/files'
import { seedCampaigns } from './market/campaigns'
import { seedOrders } from './order/seed'
import { seedReceipts } from './print/receipts'
import { seedPrinting } from './print/seed'
import { seedRetail } from './retail/seed'
import { seedPrices } from './price/seed'
import { seedPurchases } from './purchase/seed'
import { seedPerformance } from './statistics/performance'
import { seedStockDocuments } from './stock/examples'
import { seedSuppliers } from './supplier/seed'
import { seedSettings } from './settings/routes'
import { seedSorting } from './sorting/seed'
import { seedStaff } from './staff/seed'
import { seedWorkers } from './staff/workers'
import { seedVisits } from './visit/seed'
import type { World } from './world'

/** Creates the demo data: one shop with all settings switched on, and one with all of them off. */
export function seed(): World {
  const world: World = {
    shops: [],
    sessions: {},
    sms: {},
    captchas: {},
    devices: {},
    lastId: 1000,
    files: {},
    shared: {},
    printouts: [],
    weight: '0',
  }
  seedStaff(world)
  seedCarries(world)
  seedAccounts(world)
  seedCustomers(world)
  seedGoods(world)
  seedOrders(world)
  seedCustomerActivity(world)
  seedStockDocuments(world)
  seedSuppliers(world)
  seedPurchases(world)
  seedReturns(world)
  seedPrinting(world)
  seedPoints(world)
  seedPrices(world)
  seedFiles(world)
  seedVisits(world)
  seedCampaigns(world)
  seedAlerts(world)
  seedPerformance(world)
  seedReceipts(world)
  seedRetail(world)
  seedSorting(world)
  seedSettings(world)
  seedWorkers(world)
  return world
}

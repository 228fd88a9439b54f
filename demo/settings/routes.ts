import type { Feedback } from '@/features/settings/feedback.api'
import type { SmsLog } from '@/features/settings/sms.api'
import type { ServerRoute } from '../handlers'
import type { World } from '../world'
import { exampleFeedback, feedbackRoutes } from './feedback'
import { exampleNotices, noticeRoutes, type StoredNotice } from './notices'
import { shopRoutes, shopTables, type ShopTables } from './shop'
import { smsRoutes, smsTables, type SmsOrder } from './sms'

export interface SettingsTables extends ShopTables {
  /** the newest first, as in the tables below */
  notices: StoredNotice[]
  feedback: Feedback[]
  smsLogs: SmsLog[]
  smsOrders: SmsOrder[]
}

export const settingsRoutes: ServerRoute[] = [...shopRoutes, ...noticeRoutes, ...feedbackRoutes, ...smsRoutes]

export function seedSettings(world: World): void {
  for (const shop of world.shops) {
    Object.assign(shop, {
      ...shopTables(shop),
      notices: exampleNotices(world, shop),
      feedback: exampleFeedback(world),
      ...smsTables(shop),
    } satisfies SettingsTables)
  }
}

import type { Feedback } from '@/features/settings/feedback.api'
import type { SmsLog } from '@/features/settings/sms.api'
import type { ServerRoute } from '../serve'
import type { World } from '../world'
import { feedbackRoutes, seedFeedback } from './feedback'
import { noticeRoutes, seedNotices, type StoredNotice } from './notices'
import { seedShop, shopRoutes, type ShopTables } from './shop'
import { seedSms, smsRoutes, type SmsOrder } from './sms'

export interface SettingsTables extends ShopTables {
  /** of all these the newest first */
  notices: StoredNotice[]
  feedback: Feedback[]
  smsLogs: SmsLog[]
  smsOrders: SmsOrder[]
}

export const settingsRoutes: ServerRoute[] = [...shopRoutes, ...noticeRoutes, ...feedbackRoutes, ...smsRoutes]

export function seedSettings(world: World): void {
  for (const shop of world.shops) {
    seedShop(shop)
    seedNotices(world, shop)
    seedFeedback(world, shop)
    seedSms(shop)
  }
}

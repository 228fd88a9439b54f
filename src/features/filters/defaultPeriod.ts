import type { Period } from '@/common/periods'
import { personalKey } from '@/kit/persist'
import { readRecord, storage } from '@/kit/storage'

/** The period that a list starts with, as each staff member has set it for himself. */
export interface DefaultPeriod {
  /** its key among all lists' settings */
  field: string
  /** said under the choice; a list without it follows the setting, but doesn't offer to change it */
  describe?: string
}

export const orderPopupDefaultSettingList: DefaultPeriod = {
  field: 'order_default_search_time',
  describe: '点击确定立即生效，之后进入订单列表，日期按照默认设置项筛选',
}
export const invoiceShipDefaultSettingList: DefaultPeriod = { ...orderPopupDefaultSettingList, field: 'invoice_default_search_time' }
/** The lists of stock documents and counts follow it. */
export const inventoryPopupDefaultSettingList: DefaultPeriod = { field: 'inventory_default_search_time' }

export const defaultPeriods: { label: Period; value: number }[] = [
  { label: '昨日', value: 1 },
  { label: '今日', value: 2 },
  { label: '近7天', value: 3 },
  { label: '近30天', value: 4 },
]

const key = () => personalKey('defaultSetting')
const settings = () => readRecord<Record<string, number>>(key()) ?? {}

export const defaultPeriod = ({ field }: DefaultPeriod): Period =>
  defaultPeriods.find(({ value }) => value === settings()[field])?.label ?? '近30天'

export function setDefaultPeriod({ field }: DefaultPeriod, period: Period): void {
  const value = defaultPeriods.find(({ label }) => label === period)!.value
  storage.set(key(), JSON.stringify({ ...settings(), [field]: value }))
}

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

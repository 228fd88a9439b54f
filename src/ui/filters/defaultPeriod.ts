import type { Period } from '@/common/periods'
import { personalKey } from '@/kit/persist'
import { readRecord, storage } from '@/kit/storage'

/** The setting for the period that a list starts with. Every user has their own. */
export interface DefaultPeriod {
  /** key of this list in the stored settings */
  field: string
  /** explanation below the choice; a list without it uses the setting, but has no button to change it */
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

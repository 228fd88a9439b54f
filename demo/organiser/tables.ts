import type { Carry, MoneySettings } from '@/features/organiser/organiser'

export interface OrganiserTables {
  carries: Carry[]
  moneyInfo: MoneySettings
}

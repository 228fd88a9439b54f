import type { Carry, MoneySettings } from '@/features/organiser/organiser'
import type { PrintTemplate } from '@/features/print/print.api'

export interface OrganiserTables {
  carries: Carry[]
  moneyInfo: MoneySettings
  /** the shop's own; without any, documents have their built-in look */
  printTemplates: (PrintTemplate & { type: string })[]
}

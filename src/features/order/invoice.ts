import { pick } from '@/common/pick'
import type { OrderInvoice } from './order'

const FIELDS = [
  'header_type',
  'finances_name',
  'finances_code',
  'finances_address',
  'finances_mobile',
  'finances_bank',
  'finances_bank_card',
] as const

/** Returns only the invoice header fields of a record. */
export const headerOf = <T extends Partial<OrderInvoice>>(record: T): Pick<T, (typeof FIELDS)[number]> => pick(FIELDS, record)

import { plain } from '@/common/money'
import { valuesOf } from '@/features/fields/field'
import type { Customer, EditedCustomer, Registration } from '../customer'

const blank: EditedCustomer = {
  name: '',
  contact_name: '',
  mobile: '',
  images: [],
  field_list: {},
  mark_id: [],
  pay_status: 1,
  province_id: '',
  province: '',
  city_id: '',
  city: '',
  district_id: '',
  district: '',
  address: '',
  latitude: '',
  longitude: '',
  recommend_type: 0,
  recommend_id: '',
  recommend_name: '',
  credit_money: 0,
  credit_tip_money: 0,
  finance_period: 0,
  finance_tip_period: 0,
  sync_wholesaler_address: 1,
}

/** Returns the start values of the form. Missing limits become 0, because users can't enter limits that the shop doesn't use. */
export function customerFormOf<T extends Partial<Customer> | Omit<Registration, 'status'>>(
  record: T,
): EditedCustomer & Omit<T, keyof EditedCustomer> {
  const { credit_money, credit_tip_money, finance_period, finance_tip_period, field_list, ...fields } = record
  const filledFields = Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null && value !== undefined))
  return {
    ...blank,
    ...filledFields,
    field_list: valuesOf(field_list),
    credit_money: plain(credit_money),
    credit_tip_money: plain(credit_tip_money),
    finance_period: finance_period || 0,
    finance_tip_period: finance_tip_period || 0,
  } as EditedCustomer & Omit<T, keyof EditedCustomer>
}

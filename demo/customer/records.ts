import { money } from '@/common/money'
import type { Customer } from '@/features/customer/customer'
import { customerById, staffName } from '../names'
import { Refusal, type Call } from '../handlers'
import type { Shop } from '../world'
import type { StoredCustomer } from './tables'

export function findCustomer(shop: Shop, id: number): StoredCustomer {
  const customer = customerById(shop, id)
  if (!customer) throw new Refusal('客户不存在')
  return customer
}

export const daysOwed = ({ owed_since }: StoredCustomer, { now }: Call) =>
  owed_since ? Math.round((Date.parse(now.slice(0, 10)) - Date.parse(owed_since)) / 86_400_000) : 0

/** Returns the record as the server sends it, with the names of the records that it refers to by id. */
export function customerOf(customer: StoredCustomer, call: Call): Customer {
  const { owed_since: _, last_login: __, password: ___, mark_id, ...stored } = customer
  const { shop } = call
  const nameOf = <K extends string>(rows: ({ [P in K]: number } & { name?: string })[], key: K, id: unknown) =>
    rows.find((row) => row[key] === id)?.name ?? ''
  return {
    ...stored,
    contact_mobile: stored.mobile,
    type_name: stored.type === 1 ? '会员' : '批发商',
    level_name: nameOf(shop.customerLevels, 'level_id', stored.level_id),
    department_name: nameOf(shop.departments, 'department_id', stored.department_id),
    manage_name: staffName(shop, stored.manage_id),
    business_area_name: nameOf(shop.businessAreas, 'business_area_id', stored.business_area_id),
    recommend_name:
      stored.recommend_type === 1 ? nameOf(shop.customers, 'wholesaler_id', stored.recommend_id) : staffName(shop, stored.recommend_id),
    mark: shop.customerMarks.filter((row) => mark_id.includes(row.wholesaler_mark_id)),
    diff_days: daysOwed(customer, call),
    closing_balance: stored.use_credit_money,
    receiver_address: shop.customerAddresses.find((row) => row.wholesaler_id === stored.wholesaler_id && row.is_default === 1),
  }
}

export function blankCustomer(
  shop: Shop,
): Omit<StoredCustomer, 'wholesaler_id' | 'wholesaler_sn' | 'name' | 'mobile' | 'user_name' | 'created' | 'department_id' | 'manage_id'> {
  return {
    remark_sn: null,
    contact_name: '',
    status: 1,
    type: 2,
    level_id: shop.customerLevels[0].level_id,
    business_area_id: shop.businessAreas[0].business_area_id,
    pay_status: 1,
    recommend_type: 0,
    recommend_id: '',
    mark_id: [],
    province_id: '',
    province: '',
    city_id: '',
    city: '',
    district_id: '',
    district: '',
    address: '',
    latitude: '',
    longitude: '',
    credit_money: money(0),
    credit_tip_money: money(0),
    use_credit_money: money(0),
    finance_period: 0,
    finance_tip_period: 0,
    owed_since: '',
    advance: money(0),
    cash_back: money(0),
    images: [],
    field_list: {},
    remark: '',
    email: '',
    qq_number: '',
    wechat_number: '',
    last_login: '',
    password: '',
    finances_name: '',
    finances_code: '',
    finances_account: '',
    finances_bank: '',
    finances_bank_card: '',
    finances_mobile: '',
    finances_address: '',
  }
}

import * as customerApi from '@/features/customer/customer.api'
import { creditState, periodState, type Customer, type LimitState } from '@/features/customer/customer'
import { compare, money } from '@/common/money'
import { by, filterRows, search, treeOf, withBelow } from '../rest'
import { Answer, hasRight, need, page, Refusal, serve, type Call, type Route } from '../serve'
import { nextId, type Shop } from '../world'
import type { StoredCustomer } from './tables'

export const customerRoutes: Route[] = serve(customerApi, {
  customerList(query, call) {
    const { shop } = call
    if (!['wholesaler_list', 'create_wholesaler', 'add_order'].some((tag) => hasRight(call, tag))) throw new Refusal('没有权限')
    const rows = filterRows(shop.customers, query, {
      search: search('name', 'contact_name', 'mobile', 'remark_sn'),
      level_id: by('level_id'),
      type: by('type'),
      status: by('status'),
      business_area_id: (row, ids) => isBelow(shop.businessAreas, 'business_area_id', ids, row.business_area_id),
      pay_status: by('pay_status'),
      mark: (row, marks) => row.mark_id.some((id) => [marks].flat().map(Number).includes(id)),
      department_id: (row, ids) => isBelow(shop.departments, 'department_id', ids, row.department_id),
      manage_id: by('manage_id'),
      recommend_type: (row, type) => row.recommend_type === Number(type),
      recommend_id: by('recommend_id'),
      payment_days: (row, kind) => {
        const limits = [0, compare(row.credit_money, 0) <= 0 && !row.finance_period, row.finance_period > 0, compare(row.credit_money, 0) > 0]
        return !Number(kind) || Boolean(limits[Number(kind)])
      },
      credit_money: (row, state) => isState(creditState(row), state),
      finance_period_order: (row, state) => isState(periodState({ ...row, diff_days: daysOwed(row, call) }), state),
      wholesaler_account_id: (row, id) =>
        shop.customerAccounts.some((account) => account.wholesaler_account_id === Number(id) && account.wholesaler_id === row.wholesaler_id),
      active_status: (row, state) => !Number(state) || (row.last_login ? 1 : -1) === Number(state),
    })
    const { list, count } = page(rows, query)
    return { list: list.map((row) => customerOf(row, call)), count }
  },
  customerInfo: ({ wholesaler_id }, call) => customerOf(findCustomer(call.shop, wholesaler_id), call),
  customerDelete({ wholesaler_id }, call) {
    need(call, 'wholesaler_list')
    const leaving = [wholesaler_id].flat().map((id) => findCustomer(call.shop, id))
    const owing = leaving.find((row) => compare(row.use_credit_money, 0) > 0)
    if (owing) throw new Refusal(`${owing.name}尚有欠款，不能删除`)
    const ids = leaving.map((row) => row.wholesaler_id)
    const { shop } = call
    const without = <T extends { wholesaler_id: number }>(rows: T[]) => rows.filter((row) => !ids.includes(row.wholesaler_id))
    shop.customers = without(shop.customers)
    shop.customerAddresses = without(shop.customerAddresses)
    shop.invoiceHeaders = without(shop.invoiceHeaders)
    shop.customerAccounts = without(shop.customerAccounts)
    return new Answer(null, { msg: '删除成功' })
  },
  customerFastAdd({ name, contact_name, user_name }, call) {
    need(call, 'create_wholesaler')
    const { shop, staff, world, now } = call
    if (!/^1\d{10}$/.test(user_name)) throw new Refusal('请输入正确的手机号')
    if (shop.customers.some((row) => row.user_name === user_name)) throw new Refusal('该登录账号已存在')
    const customer: StoredCustomer = {
      ...blankCustomer(shop),
      wholesaler_id: nextId(world),
      wholesaler_sn: `KH${String(world.lastId).padStart(6, '0')}`,
      name: name || user_name,
      contact_name,
      mobile: user_name,
      user_name,
      created: now,
      department_id: staff.department_id,
      manage_id: staff.manage_id,
    }
    shop.customers.unshift(customer)
    return new Answer(null, { msg: '添加成功', wholesaler_id: customer.wholesaler_id })
  },
  customerLevelList: (_, { shop }) => shop.customerLevels,
  markList: (_, { shop }) => shop.customerMarks,
  areaList: (_, { shop }) => treeOf(shop.businessAreas, 'business_area_id'),
  fieldWholesaler: (_, { shop }) => shop.customerFields,
  wholesalerAccountList(query, { shop }) {
    return page(filterRows(shop.customerAccounts, query, { wholesaler_id: by('wholesaler_id'), search: search('name', 'contact_name', 'user_name') }), query)
  },

  batchSetManager({ wholesaler_ids, department_id, manage_id }, call) {
    known(call.shop.staff, 'manage_id', manage_id, '业务员不存在')
    return change(call, wholesaler_ids, { department_id, manage_id })
  },
  batchSetArea({ wholesaler_id, business_area_id }, call) {
    known(call.shop.businessAreas, 'business_area_id', business_area_id, '业务区域不存在')
    return change(call, wholesaler_id, { business_area_id })
  },
  batchSetLevel({ wholesaler_id, level_id }, call) {
    known(call.shop.customerLevels, 'level_id', level_id, '客户等级不存在')
    return change(call, wholesaler_id, { level_id })
  },
  batchSetPayStatus({ wholesaler_id, pay_status }, call) {
    if (![1, 2, 3].includes(pay_status)) throw new Refusal('结算方式不存在')
    return change(call, wholesaler_id, { pay_status })
  },
  batchSetType({ wholesaler_id, type }, call) {
    if (![1, 2].includes(type)) throw new Refusal('客户类型不存在')
    return change(call, wholesaler_id, { type })
  },
  batchSetMark({ wholesaler_id, mark_id }, call) {
    mark_id.forEach((id) => known(call.shop.customerMarks, 'wholesaler_mark_id', id, '客户标签不存在'))
    return change(call, wholesaler_id, { mark_id })
  },
})

/** All or none: an unknown customer stops the change before it begins. */
function change(call: Call, ids: number[], fields: Partial<StoredCustomer>): Answer<null> {
  need(call, 'wholesaler_list')
  if (!ids.length) throw new Refusal('请选择客户')
  ids.map((id) => findCustomer(call.shop, id)).forEach((row) => Object.assign(row, fields))
  return new Answer(null, { msg: '设置成功' })
}

function known<K extends string>(rows: { [P in K]: number }[], key: K, id: number, refusal: string): void {
  if (!rows.some((row) => row[key] === Number(id))) throw new Refusal(refusal)
}

export function findCustomer(shop: Shop, id: number): StoredCustomer {
  const customer = shop.customers.find((row) => row.wholesaler_id === Number(id))
  if (!customer) throw new Refusal('客户不存在')
  return customer
}

function isBelow<K extends string, T extends { parent_id: number } & { [P in K]: number }>(rows: T[], key: K, ids: number | number[] | '', id: number): boolean {
  const asked = [ids].flat().map(Number).filter(Boolean)
  return !asked.length || withBelow(rows, key, asked).includes(id)
}

/** 1 fine, 2 near the limit, 3 beyond it */
const isState = (state: LimitState, asked: unknown) => !Number(asked) || Number(asked) === { none: 1, tip: 2, exceed: 3 }[state ?? 'none']

const daysOwed = ({ owed_since }: StoredCustomer, { now }: Call) =>
  owed_since ? Math.round((Date.parse(now.slice(0, 10)) - Date.parse(owed_since)) / 86_400_000) : 0

/** The record as the server sends it, with the names of all that it points to. */
export function customerOf(customer: StoredCustomer, call: Call): Customer {
  const { owed_since: _, last_login: __, mark_id, ...stored } = customer
  const { shop } = call
  const nameOf = <K extends string>(rows: ({ [P in K]: number } & { name?: string })[], key: K, id: unknown) =>
    rows.find((row) => row[key] === id)?.name ?? ''
  const staffName = (id: unknown) => shop.staff.find((row) => row.manage_id === id)?.true_name ?? ''
  return {
    ...stored,
    contact_mobile: stored.mobile,
    type_name: stored.type === 1 ? '会员' : '批发商',
    level_name: nameOf(shop.customerLevels, 'level_id', stored.level_id),
    department_name: nameOf(shop.departments, 'department_id', stored.department_id),
    manage_name: staffName(stored.manage_id),
    business_area_name: nameOf(shop.businessAreas, 'business_area_id', stored.business_area_id),
    recommend_name: stored.recommend_type === 1 ? nameOf(shop.customers, 'wholesaler_id', stored.recommend_id) : staffName(stored.recommend_id),
    mark: shop.customerMarks.filter((row) => mark_id.includes(row.wholesaler_mark_id)),
    diff_days: daysOwed(customer, call),
    closing_balance: stored.use_credit_money,
    receiver_address: shop.customerAddresses.find((row) => row.wholesaler_id === stored.wholesaler_id && row.is_default === 1),
  }
}

/** What a customer starts with when only his name is known. */
export function blankCustomer(shop: Shop): Omit<StoredCustomer, 'wholesaler_id' | 'wholesaler_sn' | 'name' | 'mobile' | 'user_name' | 'created' | 'department_id' | 'manage_id'> {
  return {
    remark_sn: null, contact_name: '', status: 1,
    type: 2, level_id: shop.customerLevels[0].level_id, business_area_id: shop.businessAreas[0].business_area_id,
    pay_status: 1, recommend_type: 0, recommend_id: '', mark_id: [],
    province_id: '', province: '', city_id: '', city: '', district_id: '', district: '', address: '', latitude: '', longitude: '',
    credit_money: money(0), credit_tip_money: money(0), use_credit_money: money(0), finance_period: 0, finance_tip_period: 0, owed_since: '',
    advance: money(0), cash_back: money(0),
    images: [], field_list: {}, remark: '', email: '', qq_number: '', wechat_number: '', last_login: '',
    finances_name: '', finances_code: '', finances_account: '', finances_bank: '', finances_bank_card: '', finances_mobile: '', finances_address: '',
  }
}

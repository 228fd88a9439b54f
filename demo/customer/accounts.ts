import type * as customerApi from '@/features/customer/customer.api'
import type { CustomerAccount } from '@/features/customer/customer'
import { by, filterRows, search } from '../filters'
import { done, needRow, page, Refusal, withRight, type Handlers } from '../handlers'
import { SALES } from '../session/rights'
import { nextId, type Shop } from '../world'
import { hashPassword } from './password'
import { findCustomer } from './records'

type AccountApi = Pick<
  typeof customerApi,
  'wholesalerAccountList' | 'addWholesalerAccount' | 'editWholesalerAccount' | 'deleteWholesalerAccount' | 'resetPassword'
>

const { wholesalerAccountList, ...changes }: Handlers<AccountApi> = {
  wholesalerAccountList(query, { shop }) {
    const rows = filterRows(shop.customerAccounts, query, {
      wholesaler_id: by('wholesaler_id'),
      search: search('name', 'contact_name', 'user_name'),
    })
    return page(rows, query, (account) => ({ ...account, password: undefined }))
  },
  addWholesalerAccount({ password = '', ...form }, call) {
    const { shop, world } = call
    findCustomer(shop, form.wholesaler_id)
    if (!password) throw new Refusal('请输入密码')
    shop.customerAccounts.push({ wholesaler_account_id: nextId(world), ...checked(shop, form), password: hashPassword(password) })
    return done('添加成功')
  },
  editWholesalerAccount({ wholesaler_account_id, password, ...form }, call) {
    const account = findAccount(call.shop, wholesaler_account_id)
    Object.assign(
      account,
      checked(call.shop, { ...form, wholesaler_id: account.wholesaler_id }, account),
      password && { password: hashPassword(password) },
    )
    return done('修改成功')
  },
  deleteWholesalerAccount({ wholesaler_account_ids }, call) {
    const leaving = wholesaler_account_ids.map((id) => findAccount(call.shop, id))
    call.shop.customerAccounts = call.shop.customerAccounts.filter((row) => !leaving.includes(row))
    return done('删除成功')
  },
  resetPassword({ wholesaler_id, password }, call) {
    if (String(password ?? '').length < 6) throw new Refusal('密码长度不能少于6位')
    findCustomer(call.shop, wholesaler_id).password = hashPassword(password)
    return done('重置成功')
  },
}

/** Routes for a customer's logins to the ordering client. */
export const customerAccountRoutes = { ...withRight(SALES, { wholesalerAccountList }), ...withRight('wholesaler_list', changes) }

const findAccount = (shop: Shop, id: number) => needRow(shop.customerAccounts, 'wholesaler_account_id', id, '子账号不存在或已删除')

type Form = Omit<CustomerAccount, 'wholesaler_account_id'>

function checked(shop: Shop, { wholesaler_id, name, contact_name, user_name, status, is_price_show }: Form, own?: CustomerAccount): Form {
  if (!name?.trim()) throw new Refusal('请输入姓名')
  if (!/^[\u4e00-\u9fa5A-Za-z\d]{6,32}$/.test(user_name)) throw new Refusal('需6-32位汉字/字母/数字组合')
  refuseTakenUserName(shop, user_name, own)
  return {
    wholesaler_id,
    name: name.trim(),
    contact_name: contact_name ?? '',
    user_name,
    status: status === -1 ? -1 : 1,
    is_price_show: is_price_show === -1 ? -1 : 1,
  }
}

/** Refuses a login name that is taken. Customers and their additional accounts use the same login page, so no two may share a name. */
export function refuseTakenUserName(shop: Shop, user_name: string, own?: object): void {
  if ([...shop.customers, ...shop.customerAccounts].some((row) => row !== own && row.user_name === user_name))
    throw new Refusal('该登录账号已存在')
}

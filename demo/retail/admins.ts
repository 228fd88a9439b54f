import { isMobile } from '@/common/mobile'
import type * as manageApi from '@/features/retail/retailManage.api'
import type { StoreAdminForm } from '@/features/retail/retailManage.api'
import { hashPassword } from '../customer/password'
import { by, filterRows, search } from '../filters'
import { done, needRow, page, Refusal, withRight, type Call, type Handlers } from '../handlers'
import { nextId, type Shop } from '../world'
import { findStore } from './stores'
import type { RetailTables } from './tables'

type StoredAdmin = RetailTables['storeAdmins'][number]

const find = ({ storeAdmins }: Shop, id: unknown): StoredAdmin => needRow(storeAdmins, 'retail_manage_id', id, '管理员不存在')

/** Leaves out the password, which is never sent. */
const shown = (shop: Shop, { password: _password, ...row }: StoredAdmin) => ({
  ...row,
  retail_store_name: findStore(shop, row.retail_store_id).retail_store_name,
})

function checked({ shop }: Call, form: StoreAdminForm, id = 0) {
  const { manage_name, contact_phone, login_account, qq, email, weixin, status } = form
  if (!manage_name.trim() || !isMobile(contact_phone)) throw new Refusal('请输入管理员姓名和正确的手机号')
  if (!login_account.trim()) throw new Refusal('请输入登录账号')
  if (shop.storeAdmins.some((row) => row.login_account === login_account && row.retail_manage_id !== id))
    throw new Refusal('登录账号已存在')
  const { retail_store_id } = findStore(shop, form.retail_store_id)
  return { manage_name, contact_phone, login_account, qq, email, weixin, status, retail_store_id }
}

function newPassword(text: unknown): string {
  const kinds = [/\d/, /[a-z]/i, /[^\da-z]/i].filter((kind) => kind.test(String(text))).length
  if (typeof text !== 'string' || text.length < 6 || text.length > 32 || kinds < 2)
    throw new Refusal('密码须为6-32位，数字/字母/特殊字符至少两种')
  return hashPassword(text)
}

export const adminHandlers = withRight<Handlers<typeof manageApi>>('storeAdministrator', {
  retailManageList(query, { shop }) {
    const found = filterRows(shop.storeAdmins, query, {
      search: search('manage_name', 'contact_phone'),
      status: by('status'),
      retail_store_id: by('retail_store_id'),
    })
    return page(found.reverse(), query, (row) => shown(shop, row))
  },
  getRetailManage: ({ retail_manage_id }, { shop }) => shown(shop, find(shop, retail_manage_id)),
  addRetailManage({ login_password, ...form }, call) {
    call.shop.storeAdmins.push({
      ...checked(call, form),
      password: newPassword(login_password),
      retail_manage_id: nextId(call.world),
      created: call.now,
    })
    return done('新增成功')
  },
  editRetailManage({ retail_manage_id, ...form }, call) {
    Object.assign(find(call.shop, retail_manage_id), checked(call, form, retail_manage_id))
    return done('修改成功')
  },
  editRetailManagePassword({ retail_manage_id, new_password, confirm_password }, call) {
    if (new_password !== confirm_password) throw new Refusal('两次密码不一致')
    find(call.shop, retail_manage_id).password = newPassword(new_password)
    return done('密码已重置')
  },
})

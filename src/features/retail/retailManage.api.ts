import { get, post, type Paging, type Rows } from '@/kit/request'
import type { Flag } from './retailStore.api'

/** The account of an administrator who manages one store. */
export interface StoreAdmin {
  retail_manage_id: number
  manage_name: string
  contact_phone: string
  login_account: string
  retail_store_id: number | ''
  retail_store_name: string
  qq: string
  email: string
  weixin: string
  status: Flag
  created: string
}

export type StoreAdminForm = Omit<StoreAdmin, 'retail_manage_id' | 'created'>

interface AdminId {
  retail_manage_id: number
}

export const retailManageList = get('/retailManage/retailManageList')<
  Paging & { search?: string; status?: number; retail_store_id?: number },
  Rows<StoreAdmin>
>()
export const getRetailManage = get('/retailManage/getRetailManage')<AdminId, StoreAdmin>()
export const addRetailManage = post('/retailManage/addRetailManage')<StoreAdminForm & { login_password: string }, null>()
export const editRetailManage = post('/retailManage/editRetailManage')<AdminId & StoreAdminForm, null>()
export const editRetailManagePassword = post('/retailManage/editRetailManagePassword')<
  AdminId & Record<'new_password' | 'confirm_password', string>,
  null
>()

import type { StaffRecord } from './staff'
import { get, post, type Paging } from '@/kit/request'

/** The fields that are sent to save a staff member. Some names are left out, because the server knows them by their ids. */
export type StaffForm = Omit<StaffRecord, 'role_name' | 'department_name' | 'split_warehouse_list' | 'split_supplier_list'>
export type NewStaff = Omit<StaffForm, 'manage_id' | 'type' | 'is_salesman' | 'warehouse_ids_name' | 'carry_list'> & { password: string }

/** A login or, with a `name`, a change: when and from where it was made. */
export interface StaffLog {
  created: string
  address: string
  ip: string
  name?: string
}

export const addWorker = post('/manage/addWorker')<NewStaff, null>()
export const editWorker = post('/manage/editWorker')<StaffForm, null>()
export const cancelBindMobile = post('/manage/cancelBindMobile')<{ manage_id: number }, null>()
export const loginLog = get('/manage/loginLog')<Paging & { manage_id: number }, { list: StaffLog[]; count: number }>()
export const operationList = get('/manage/operationList')<Paging & { manage_id: number }, StaffLog[]>()

export const bindMobile = post('/manage/bindMobile')<{ manage_id: number; mobile: string; code: string }, null>()
export const workerPassword = post('/manage/workerPassword')<{ manage_id: number; new_password: string; confirm_password: string }, null>()
export const checkMobile = post('/manage/checkMobile')<{ code: string }, null>()

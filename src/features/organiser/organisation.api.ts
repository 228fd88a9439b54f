import { get, type Paging } from '@/kit/request'
import type { Department, MoneySettings, Role, StaffRecord, Worker } from './organiser'

export interface WorkerQuery extends Paging {
  /** name or phone */
  name?: string
  /** 1 or 2, by the purpose of a pick */
  type?: number
  /** 1 = only salesmen */
  is_salesman?: number
  department_id?: number | ''
  role_id?: number | ''
  status?: string
}

export const workerList = get('/manage/workerList')<WorkerQuery, Worker[]>()
export const workerInfo = get('/manage/workerInfo')<{ manage_id: number }, StaffRecord>()
export const departmentList = get('/shop/departmentList')<{}, Department[]>()
export const roleList = get('/shop/roleList')<{}, Role[]>()
export const MoneyInfo = get('/shop/moneyInfo')<{}, MoneySettings>()

import type { Visit, VisitTask } from '@/features/visit/visit'
import { findCustomer } from '../customer/records'
import type { StoredCustomer } from '../customer/tables'
import { customerById, staffName } from '../names'
import { needRow } from '../handlers'
import type { Shop } from '../world'
import type { StoredVisit, StoredVisitTask } from './tables'

/** Returns the customer's fields that visits and tasks have in common. The customer may have been deleted since. */
function customerOf(shop: Shop, wholesaler_id: number) {
  const customer = customerById(shop, wholesaler_id)
  const { province = '', city = '', district = '', address = '', latitude = '', longitude = '' } = customer ?? {}
  return {
    wholesaler_id,
    wholesaler_name: customer?.name ?? '客户已删除',
    wholesaler_location: latitude && longitude ? { lat: latitude, lng: longitude } : null,
    province,
    city,
    district,
    address,
    latitude,
    longitude,
  }
}

const signsOf = ({ signIn, signOut }: Partial<StoredVisit> = {}) => ({
  sign_in_time: signIn?.time ?? null,
  sign_in_address: signIn?.address ?? '',
  sign_in_location: signIn?.location ?? null,
  sign_out_time: signOut?.time ?? null,
  sign_out_address: signOut?.address ?? '',
  sign_out_location: signOut?.location ?? null,
})

export function visitOf(shop: Shop, visit: StoredVisit): Visit {
  const { signIn: _, signOut: __, isSaved: ___, ...record } = visit
  const task = shop.visitTasks.find((row) => row.visit_task_id === record.visit_task_id)
  const manage_name = staffName(shop, record.manage_id)
  return {
    ...record,
    ...customerOf(shop, record.wholesaler_id),
    ...signsOf(visit),
    visit_task_id: record.visit_task_id || '',
    manage_name,
    salesman_name: manage_name,
    plan_visit_time: task?.plan_visit_time ?? '',
    task_content: task?.task_content ?? '',
  }
}

export const visitOfTask = (shop: Shop, { visit_task_id }: StoredVisitTask) =>
  shop.followUps.find((row) => row.visit_task_id === visit_task_id)

/** Returns a task as lists show it. Its positions are sent as JSON texts. */
export function taskOf(shop: Shop, task: StoredVisitTask): VisitTask {
  const visit = visitOfTask(shop, task)
  const customer = customerOf(shop, task.wholesaler_id)
  const { contact_name, mobile } = customerById(shop, task.wholesaler_id) ?? { contact_name: '', mobile: '' }
  const signs = signsOf(visit)
  const text = (location: object | null) => location && JSON.stringify(location)
  return {
    ...task,
    ...customer,
    ...signs,
    wholesaler_location: text(customer.wholesaler_location),
    sign_in_location: text(signs.sign_in_location),
    sign_out_location: text(signs.sign_out_location),
    wholesaler_address: [customer.province, customer.city, customer.district, customer.address].join('') || null,
    visit_id: visit?.visit_id ?? '',
    status: visit?.status ?? -1,
    contact_name,
    contact_mobile: mobile,
    salesman_name: staffName(shop, task.manage_id),
    visit_created: visit?.created ?? null,
  }
}

export const findVisit = (shop: Shop, id: unknown): StoredVisit => needRow(shop.followUps, 'visit_id', id, '跟进记录不存在或已删除')

export const findVisitTask = (shop: Shop, id: unknown): StoredVisitTask =>
  needRow(shop.visitTasks, 'visit_task_id', id, '跟进任务不存在或已删除')

/**
 * Assigns a customer to another salesman, together with the former one's tasks that haven't been started. With `manage_id` 0, the
 * customer has no salesman any more, and the tasks stay where they are.
 */
export function assignSalesman(shop: Shop, customer: StoredCustomer, manage_id: number): void {
  const isMeant = (task: StoredVisitTask) =>
    task.wholesaler_id === customer.wholesaler_id && task.manage_id === customer.manage_id && !visitOfTask(shop, task)
  for (const task of manage_id ? shop.visitTasks.filter(isMeant) : []) task.manage_id = manage_id
  customer.manage_id = manage_id
}

/** Returns the id of a salesman, or of the customer's own if none is given. Refuses staff that don't exist. */
export function salesmanOf(shop: Shop, id: unknown, wholesaler_id: number): number {
  const manage_id = Number(id) || Number(findCustomer(shop, wholesaler_id).manage_id)
  needRow(shop.staff, 'manage_id', manage_id, '请选择业务员！')
  return manage_id
}

import { pick } from '@/common/pick'
import type { Customer } from '@/features/customer/customer'
import { customerInfo } from '@/features/customer/customer.api'
import { TaskType, imagesOf, type FollowUp, type Signs, type Visit, type VisitReply, type VisitTask } from './visit'
import { visitInfo, visitTaskInfo } from './visit.api'

/** A visit or talk as its page edits it. It is loaded from a stored record, a task or a customer. */
export interface VisitForm extends FollowUp {
  visit_id?: number
  visit_task_id?: number
  name: string
  type: number
  status?: number
  manage_id?: number
  manage_name: string
  content: string
  images: string[]
  visit_reply: VisitReply[]
}

/** The query of the page: a stored record, or the task or customer for a new one. */
export interface VisitPageQuery {
  type: 'add' | 'edit'
  task_type?: number | string
  visit_id?: number | string
  visit_task_id?: number | string
  wholesaler_id?: number | string
  /** What the user had already entered when they chose to continue a visit that was started earlier. */
  written?: VisitContent
}

const unsigned: Signs = {
  sign_in_time: null,
  sign_in_address: '',
  sign_in_location: null,
  sign_out_time: null,
  sign_out_address: '',
  sign_out_location: null,
  wholesaler_location: null,
}

export async function loadVisit(query: Partial<VisitPageQuery>): Promise<VisitForm> {
  const task_type = Number(query.task_type) === 2 ? 2 : 1
  if (query.visit_id) return formOf((await visitInfo({ visit_id: Number(query.visit_id) })).data)
  if (!query.visit_task_id) return formOfCustomer((await customerInfo({ wholesaler_id: Number(query.wholesaler_id) })).data, task_type)
  const { data } = await visitTaskInfo({ visit_task_id: Number(query.visit_task_id) })
  // The visit has been started meanwhile, perhaps from this phone.
  if (data.visit_id) return formOf((await visitInfo({ visit_id: data.visit_id })).data)
  return { ...formOf(data), type: task_type === 1 ? 1 : 2 }
}

function formOf(record: Visit | VisitTask): VisitForm {
  const { wholesaler_name, salesman_name, manage_id, visit_id, visit_task_id, ...rest } = record
  const { content = '', images = [], visit_reply = [], manage_name = '', type = 1 } = record as Partial<Visit>
  return {
    ...rest,
    name: (record as Partial<Visit>).name || wholesaler_name,
    visit_id: visit_id || undefined,
    visit_task_id: visit_task_id || undefined,
    manage_id: manage_id || undefined,
    manage_name: manage_name || salesman_name,
    type,
    content: content ?? '',
    images: imagesOf(images),
    visit_reply: visit_reply ?? [],
  }
}

const CUSTOMER_FIELDS = [
  'wholesaler_id',
  'name',
  'province',
  'city',
  'district',
  'address',
  'latitude',
  'longitude',
  'contact_name',
  'contact_mobile',
  'manage_name',
] as const

const formOfCustomer = (customer: Customer, task_type: TaskType): VisitForm => ({
  ...unsigned,
  ...pick(CUSTOMER_FIELDS, customer),
  manage_id: Number(customer.manage_id) || undefined,
  task_type,
  type: task_type === TaskType.visit ? 1 : 2,
  plan_visit_time: '',
  task_content: '',
  content: '',
  images: [],
  visit_reply: [],
})

export type VisitContent = Pick<VisitForm, 'content' | 'images'>

/** Merges the content of a visit that is continued with what the user has entered since, so that neither is lost. */
export const mergeContent = (earlier: VisitContent, { content, images }: VisitContent): VisitContent => ({
  content: [earlier.content, content].filter(Boolean).join('\n'),
  images: [...new Set([...earlier.images, ...images])],
})

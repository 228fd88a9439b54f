import { pick } from '@/common/pick'
import type { Customer } from '@/features/customer/customer'
import type { Cycle, VisitPlan } from './visit.api'

export const WEEKDAYS = ['周一', '周二', '周三', '周四', '周五', '周六', '周日']

export const dayNames = (days: number[]) => days.map((day) => WEEKDAYS[day - 1]).join(', ')

/** Describes a cycle in words. '' = none is chosen yet. */
export function cycleText({ cycle_type, cycle_day, cycle_week }: Cycle): string {
  if (cycle_type === 2) return `每周，${dayNames(cycle_week)}`
  if (cycle_type !== 1) return ''
  return `每隔${cycle_day}天重复, ${[cycle_week.includes(6) && '跳过周六', cycle_week.includes(7) && '跳过周日'].filter(Boolean).join('')}`.replace(
    /, $/,
    '',
  )
}

const PLANNED = ['wholesaler_id', 'name', 'contact_name', 'mobile', 'province', 'city', 'district', 'address'] as const

export type PlannedCustomer = Pick<Customer, (typeof PLANNED)[number]>
export const plannedCustomer = (customer: PlannedCustomer): PlannedCustomer => pick(PLANNED, customer)

/** A plan as the form edits it, with customers instead of their ids. */
export type PlanForm = Omit<VisitPlan, 'wholesaler_id'> & { customers: PlannedCustomer[] }

/** Returns the message for the first missing field. `undefined`: the plan is complete. */
export function planFault({
  cycle_status,
  plan_visit_time,
  cycle_type,
  cycle_day,
  cycle_week,
  end_date,
  customers,
}: PlanForm): string | undefined {
  if (cycle_status === -1 && !plan_visit_time) return '请选择计划跟进时间！'
  const isCycle = cycle_type === 1 ? Number(cycle_day) > 0 || cycle_week.length > 0 : cycle_type === 2 && cycle_week.length > 0
  if (cycle_status === 1 && !isCycle) return '请选择拜访周期！'
  if (cycle_status === 1 && !end_date) return '请选择周期截止时间！'
  return customers.length ? undefined : '请选择选择拜访客户！'
}

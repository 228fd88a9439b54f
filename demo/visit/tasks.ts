import type * as visitApi from '@/features/visit/visit.api'
import type { TaskCounts, VisitTaskQuery, VisitPlan } from '@/features/visit/visit.api'
import { findCustomer } from '../customer/records'
import { groupBy } from '../ledger/documents'
import { staffName } from '../names'
import { done, page, Refusal, withRight, type Handlers } from '../handlers'
import { FOLLOW_UPS, SALES } from '../session/rights'
import { nextId, type Shop } from '../world'
import { findVisitTask, taskOf, visitOfTask } from './records'
import type { StoredVisitTask } from './tables'

type TaskApi = Pick<
  typeof visitApi,
  | 'dateStats'
  | 'taskSalesmen'
  | 'visitTaskList'
  | 'visitTaskInfo'
  | 'visitTaskAdd'
  | 'visitTaskEdit'
  | 'visitTaskDelete'
  | 'visitTaskConfig'
  | 'visitTaskConfigSet'
>

const DAY = 86_400_000
const LONGEST = 90

const dayOf = (task: StoredVisitTask) => task.plan_visit_time.slice(0, 10)
const statusOf = (shop: Shop, task: StoredVisitTask) => visitOfTask(shop, task)?.status ?? -1

function countsOf(shop: Shop, tasks: StoredVisitTask[]): TaskCounts {
  const count = (status: number) => tasks.filter((task) => statusOf(shop, task) === status).length
  return { followed_up_count: count(2), follow_up_count: count(1), not_follow_up_count: count(-1) }
}

const find = (shop: Shop, { manage_id, task_type, task_date, status }: VisitTaskQuery) =>
  shop.visitTasks
    .filter(
      (task) =>
        (!manage_id || task.manage_id === Number(manage_id)) &&
        (!task_type || task.task_type === Number(task_type)) &&
        (!task_date || dayOf(task) === task_date) &&
        (!status || statusOf(shop, task) === Number(status)),
    )
    .sort((a, b) => a.plan_visit_time.localeCompare(b.plan_visit_time))

const { visitTaskInfo, visitTaskAdd, visitTaskEdit, visitTaskDelete, visitTaskConfig, visitTaskConfigSet, ...lists }: Handlers<TaskApi> = {
  dateStats({ plan_visit_time: [first, last] = [], ...query }, { shop }) {
    const tasks = find(shop, { ...query, task_date: '' }).filter((task) => dayOf(task) >= first && dayOf(task) <= last)
    return [...groupBy(tasks, dayOf)].map(([date, own]) => ({ date, count: own.length }))
  },
  taskSalesmen(query, { shop, staff }) {
    const tasks = groupBy(find(shop, { ...query, manage_id: '' }), (task) => task.manage_id)
    const list = [...tasks].map(([manage_id, own]) => ({ manage_id, salesman_name: staffName(shop, manage_id), ...countsOf(shop, own) }))
    return { my_task: list.find((row) => row.manage_id === staff.manage_id) ?? null, list }
  },
  visitTaskList(query, { shop }) {
    const tasks = find(shop, query)
    return { ...page(tasks, query, (task) => taskOf(shop, task)), summary: countsOf(shop, tasks) }
  },
  visitTaskInfo: ({ visit_task_id }, { shop }) => taskOf(shop, findVisitTask(shop, visit_task_id)),
  visitTaskAdd(plan, call) {
    const { shop, world, now } = call
    const customers = [...new Set([plan.wholesaler_id].flat())].map((id) => findCustomer(shop, id))
    if (!customers.length) throw new Refusal('请选择拜访客户')
    const salesman = (own: number) => shop.staff.find((row) => row.manage_id === (Number(plan.manage_id) || own))?.manage_id
    const without = customers.filter((customer) => !salesman(Number(customer.manage_id)))
    if (without.length)
      throw new Refusal(
        '存在未分配业务员的客户',
        500,
        without.map(({ wholesaler_id, name }) => ({ wholesaler_id, wholesaler_name: name })),
      )
    const task_content = String(plan.task_content ?? '')
    if (task_content.length > 500) throw new Refusal('计划跟进内容不能超过500字')
    const times = timesOf(plan, now)
    if (!times.length) throw new Refusal('所选周期内没有可安排的日期')
    for (const plan_visit_time of times) {
      for (const { wholesaler_id, manage_id } of customers) {
        const task_type = Number(plan.task_type) === 2 ? 2 : 1
        shop.visitTasks.push({
          visit_task_id: nextId(world),
          wholesaler_id,
          manage_id: salesman(Number(manage_id))!,
          task_type,
          plan_visit_time,
          task_content,
        })
      }
    }
    return done('新增成功')
  },
  visitTaskEdit({ visit_task_id, task_content }, { shop }) {
    const task = findVisitTask(shop, visit_task_id)
    if (statusOf(shop, task) !== -1) throw new Refusal('该任务已开始跟进，不能修改')
    task.task_content = String(task_content ?? '').slice(0, 500)
    return done('修改成功')
  },
  visitTaskDelete({ visit_task_id }, { shop }) {
    const leaving = [visit_task_id].flat().map((id) => findVisitTask(shop, id))
    if (leaving.some((task) => statusOf(shop, task) !== -1)) throw new Refusal('该任务已开始跟进，不能删除')
    shop.visitTasks = shop.visitTasks.filter((task) => !leaving.includes(task))
    return done('删除成功')
  },
  visitTaskConfig: (_, { shop }) => shop.visitSettings,
  visitTaskConfigSet(settings, call) {
    for (const field of ['sign_distance', 'sign_time', 'visit_notice_before_hours', 'visit_notice_overdue_hours'] as const) {
      if (!(Number(settings[field]) >= 0)) throw new Refusal('请输入大于等于0的数字')
    }
    Object.assign(call.shop.visitSettings, settings)
    return done('保存成功')
  },
}

export const taskRoutes = {
  visitTaskConfig,
  ...withRight(SALES, { visitTaskInfo }),
  ...withRight(FOLLOW_UPS, lists),
  ...withRight('follow_up_add', { visitTaskAdd }),
  ...withRight(['follow_up_duty', 'follow_up_add'], { visitTaskEdit, visitTaskDelete }),
  ...withRight('follow_up_setting', { visitTaskConfigSet }),
}

/** Returns the times at which the tasks of a plan are due: once, or repeatedly from today until the end date. */
function timesOf(plan: VisitPlan, now: string): string[] {
  const today = Date.parse(now.slice(0, 10))
  const day = (text: string) => Date.parse(String(text).slice(0, 10))
  const isOpen = (time: number) => time >= today && time <= today + LONGEST * DAY
  if (plan.cycle_status !== 1) {
    if (!isOpen(day(plan.plan_visit_time))) throw new Refusal('计划跟进时间须在今天起90天内')
    return [plan.plan_visit_time]
  }
  const last = day(plan.end_date)
  if (!isOpen(last)) throw new Refusal('周期截止日期须在今天起90天内')
  const weekdays = plan.cycle_week.map(Number)
  // A skipped weekday doesn't shift the days after it.
  const step = Number(plan.cycle_type) === 1 ? Math.max(1, Number(plan.cycle_day)) : 1
  const times = []
  for (let time = today; time <= last; time += step * DAY) {
    const weekday = new Date(time).getUTCDay() || 7
    if (weekdays.includes(weekday) === (Number(plan.cycle_type) === 2))
      times.push(`${new Date(time).toISOString().slice(0, 10)} ${now.slice(11, 16)}`)
  }
  return times
}

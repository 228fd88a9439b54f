import { get, post, type Paging, type Rows } from '@/kit/request'
import type { TaskType, Visit, VisitRow, VisitSettings, VisitTask } from './visit'
import type { Point } from '@/kit/device/place'

// ——— visits and talks ———

export interface VisitQuery extends Paging {
  search?: string
  manage_id?: number | ''
  created_date?: ''
  /** start and end time */
  created?: string[]
  start?: string
  end?: string
  /** a single day; if set, `created` is ignored */
  visit_date?: string
  status?: number | ''
  level_id?: number | ''
  mark?: number[] | ''
  order_by_type?: number
  order_by?: string
  order_by_sort?: number | ''
}

export interface VisitCounts {
  wholesaler_count: number
  visit_count: number
  contact_count: number
}

/** One day of a month, for all salesmen or for one. */
interface DayQuery {
  visit_date: string
  /** first and last day of its month */
  created: string[]
  manage_id?: number | ''
}

export const visitDateStats = get('/visit/dateStats')<DayQuery, (VisitCounts & { date: string; manage_count: number })[]>([
  { visit_count: 0, contact_count: 0 },
])
export const visitSalesmanList = get('/visit/salesmanList')<
  DayQuery,
  { my_visit: (VisitCounts & { manage_id: number }) | null; list: (VisitCounts & { manage_id: number; salesman_name: string })[] }
>()
export const visitList = get('/visit/list')<VisitQuery, Rows<VisitRow> & { summary: VisitCounts }>()
export const visitInfo = get('/visit/info')<{ visit_id: number }, Visit>({ images: [], visit_reply: [] })

export interface SignIn {
  /** only if the visit was saved before the sign-in */
  visit_id?: number
  visit_task_id?: number
  wholesaler_id: number
  manage_id?: number
  sign_in_location: Point
  sign_in_address: string
  /** 1 = the customer's address is replaced, too; -1 = only a missing position is added */
  sync_address: 1 | -1
  province_id: number
  province: string
  city_id: number
  city: string
  district_id: number
  district: string
  address: string
}

export const visitSignIn = post('/visit/signIn')<SignIn, { visit_id: number }>()
export const visitSignOut = post('/visit/signOut')<{ visit_id: number; sign_out_location: Point; sign_out_address: string }, null>()
export const visitSave = post('/visit/save')<
  {
    visit_id?: number
    visit_task_id?: number
    wholesaler_id: number
    manage_id?: number
    task_type: TaskType
    type: number
    content: string
    contact_name: string
    contact_mobile: string
    images: string[]
  },
  null
>()
export const visitReply = post('/visit/reply')<{ visit_id: number; reply_content: string }, null>()
export const visitDelete = post('/visit/delete')<{ visit_id: number[] }, null>()

// ——— planned visits and talks ———

export interface TaskCounts {
  followed_up_count: number
  follow_up_count: number
  not_follow_up_count: number
}

export interface VisitTaskQuery {
  manage_id?: number | ''
  task_type?: TaskType
  task_date?: string
  /** first and last day of its month */
  plan_visit_time?: string[]
  status?: number | ''
  order_by?: 'plan_visit_time'
  order_by_sort?: 1
}

/**
 * How a plan repeats. `cycle_type` 1 = every `cycle_day` days, without the weekend days in `cycle_week`; 2 = every week on the
 * days in `cycle_week`. Days of the week are 1 (Monday) to 7 (Sunday).
 */
export interface Cycle {
  cycle_type: 1 | 2 | ''
  cycle_day: number | ''
  cycle_week: number[]
}

export interface VisitPlan extends Cycle {
  manage_id: number | ''
  manage_name: string
  task_type: TaskType
  /** -1 = once, at the planned time; 1 = repeated until the end date */
  cycle_status: 1 | -1
  /** "yyyy-mm-dd hh:mm" */
  plan_visit_time: string
  end_date: string
  wholesaler_id: number[]
  task_content: string
}

export const dateStats = get('/visitTask/dateStats')<VisitTaskQuery, { date: string; count: number }[]>()
export const taskSalesmen = get('/visitTask/salesmanList')<
  VisitTaskQuery,
  { my_task: (TaskCounts & { manage_id: number }) | null; list: (TaskCounts & { manage_id: number; salesman_name: string })[] }
>()
export const visitTaskList = get('/visitTask/list')<VisitTaskQuery & Paging, Rows<VisitTask> & { summary: TaskCounts }>()
export const visitTaskInfo = get('/visitTask/info')<{ visit_task_id: number }, VisitTask>({ task_content: '' })
/** If the request is refused, its `data` lists the customers that are the reason. */
export const visitTaskAdd = post('/visitTask/add')<VisitPlan, null>()
export const visitTaskEdit = post('/visitTask/edit')<VisitTask, null>()
export const visitTaskDelete = post('/visitTask/delete')<{ visit_task_id: number[] }, null>()
export const visitTaskConfig = get('/visitTask/config')<{}, VisitSettings>()
export const visitTaskConfigSet = post('/visitTask/configSet')<VisitSettings, null>()

// ——— on the map ———

export interface TrackStop {
  visit_id: number
  wholesaler_name: string
  sign_in_location?: Point | string | null
}

export const visitTrack = get('/visit/track')<
  { manage_id: number; manage_name: string; visit_date: string },
  { summary: { wholesaler_count: number; time_in_shop: number; count: number }; visit_track: TrackStop[] }
>()

export interface NearbyCustomer {
  wholesaler_id: number
  wholesaler_name: string
  wholesaler_address: string
  latitude: number
  longitude: number
}

export const getWholesalerByDistance = get('/wholesaler/getWholesalerByDistance')<
  {
    search: string
    lat: number
    lng: number
    distance: number | ''
    distance_name: string
    manage_id: ''
    department_id: ''
    mark: number[]
    mark_name: string
  },
  { count: number; nearby_count: number; list: NearbyCustomer[] }
>()

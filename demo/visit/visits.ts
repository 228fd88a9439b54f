import { pick } from '@/common/pick'
import type * as visitApi from '@/features/visit/visit.api'
import type { VisitCounts, VisitQuery } from '@/features/visit/visit.api'
import { metresBetween } from '@/common/distance'
import { TaskType } from '@/features/visit/visit'
import { findCustomer } from '../customer/records'
import { groupBy } from '../ledger/documents'
import { customerById, staffName } from '../names'
import { by, filterRows, isWithin, since, until } from '../filters'
import { Answer, done, needRight, page, Refusal, withRight, type Call, type Handlers } from '../handlers'
import { FOLLOW_UPS, SALES } from '../session/rights'
import { nextId, type Shop } from '../world'
import { findVisitTask, findVisit, salesmanOf, visitOf, visitOfTask } from './records'
import type { StoredVisit } from './tables'

type VisitApi = Pick<
  typeof visitApi,
  | 'visitDateStats'
  | 'visitSalesmanList'
  | 'visitList'
  | 'visitSignIn'
  | 'visitSignOut'
  | 'visitSave'
  | 'visitReply'
  | 'visitTrack'
  | 'getWholesalerByDistance'
>

const CUSTOMER = ['wholesaler_name', 'contact_name', 'address', 'wholesaler_location'] as const
const SIGNS = ['sign_in_time', 'sign_out_time', 'sign_in_location', 'sign_out_location'] as const
const ROW = [...CUSTOMER, ...SIGNS, 'visit_id', 'task_type', 'status', 'type', 'content', 'plan_visit_time', 'created'] as const

const dayOf = (visit: StoredVisit) => visit.created.slice(0, 10)

const countsOf = (visits: StoredVisit[]): VisitCounts => ({
  wholesaler_count: new Set(visits.map((row) => row.wholesaler_id)).size,
  visit_count: visits.filter((row) => row.task_type === TaskType.visit).length,
  contact_count: visits.filter((row) => row.task_type === TaskType.talk).length,
})

/** Returns the finished visits and talks of one salesman, or of all if none is given. */
const doneBy = ({ followUps }: Shop, manage_id: unknown) =>
  followUps.filter((row) => row.status === 2 && (!manage_id || row.manage_id === Number(manage_id)))

function find({ visit_date, created, ...query }: VisitQuery, { shop }: Call): StoredVisit[] {
  const rows = visit_date
    ? shop.followUps.filter((row) => dayOf(row) === visit_date)
    : shop.followUps.filter((row) => isWithin(row.created, ...(created ?? [])))
  const customer = ({ wholesaler_id }: StoredVisit) => customerById(shop, wholesaler_id)
  const { order_by, order_by_sort, order_by_type: _, created_date: __, ...filters } = query
  const found = filterRows(rows, filters, {
    search: (row, text) =>
      [customer(row)?.name, customer(row)?.contact_name, customer(row)?.mobile, staffName(shop, row.manage_id)].some((field) =>
        field?.includes(text.trim()),
      ),
    manage_id: by('manage_id'),
    status: by('status'),
    start: since('created'),
    end: until('created'),
    level_id: (row, level) => !Number(level) || customer(row)?.level_id === Number(level),
    mark: (row, marks) => [marks].flat().some((mark) => customer(row)?.mark_id.includes(Number(mark))),
  })
  const key = (row: StoredVisit) => (order_by === 'plan_visit_time' ? visitOf(shop, row).plan_visit_time : row.created)
  const direction = Number(order_by_sort) === 1 ? 1 : -1
  return found
    .map((row) => ({ row, key: key(row) }))
    .sort((a, b) => direction * a.key.localeCompare(b.key))
    .map(({ row }) => row)
}

const { visitSignIn, visitSignOut, visitSave, visitReply, visitTrack, getWholesalerByDistance, ...lists }: Handlers<VisitApi> = {
  visitDateStats({ created: [first, last], manage_id }, { shop }) {
    const days = groupBy(
      doneBy(shop, manage_id).filter((row) => isWithin(dayOf(row), first, last)),
      dayOf,
    )
    return [...days].map(([date, visits]) => ({
      date,
      manage_count: new Set(visits.map((row) => row.manage_id)).size,
      ...countsOf(visits),
    }))
  },
  visitSalesmanList({ visit_date }, { shop, staff }) {
    const own = groupBy(
      doneBy(shop, '').filter((row) => dayOf(row) === visit_date),
      (row) => row.manage_id,
    )
    const list = [...own].map(([manage_id, visits]) => ({ manage_id, salesman_name: staffName(shop, manage_id), ...countsOf(visits) }))
    return { my_visit: list.find((row) => row.manage_id === staff.manage_id) ?? null, list }
  },
  visitList(query, call) {
    const rows = find(query, call)
    return { ...page(rows, query, (row) => pick(ROW, visitOf(call.shop, row))), summary: countsOf(rows) }
  },

  visitSignIn(form, call) {
    const { shop, now } = call
    const visit = form.visit_id ? findVisit(shop, form.visit_id) : begin({ ...form, task_type: TaskType.visit, type: 1 }, call)
    if (visit.signIn) throw new Refusal('该拜访已签到')
    const customer = findCustomer(shop, visit.wholesaler_id)
    const location = checkPlace(shop, visit, form.sign_in_location)
    visit.signIn = { time: now, address: String(form.sign_in_address), location }
    visit.status = 1
    if (!customer.latitude || !customer.longitude) Object.assign(customer, { latitude: location.lat, longitude: location.lng })
    if (form.sync_address === 1) {
      const { province_id, province, city_id, city, district_id, district, address } = form
      Object.assign(customer, { province_id, province, city_id, city, district_id, district, address })
    }
    if (!form.visit_id) shop.followUps.push(visit)
    return new Answer({ visit_id: visit.visit_id }, { msg: '签到成功' })
  },
  visitSignOut({ visit_id, sign_out_location, sign_out_address }, call) {
    const { shop, now } = call
    const visit = findVisit(shop, visit_id)
    if (!visit.signIn) throw new Refusal('请先签到')
    if (visit.signOut) throw new Refusal('该拜访已签退')
    const minutes = (Date.parse(now.replace(' ', 'T')) - Date.parse(visit.signIn.time.replace(' ', 'T'))) / 60_000
    if (minutes < Number(shop.visitSettings.sign_time)) throw new Refusal('未到离店签退时间')
    visit.signOut = { time: now, address: String(sign_out_address), location: checkPlace(shop, visit, sign_out_location) }
    settle(shop, visit)
    return done('签退成功')
  },
  visitSave({ visit_id, ...form }, call) {
    const { shop } = call
    const isNew = !visit_id
    const visit = isNew ? begin(form, call) : findVisit(shop, visit_id)
    const { type, contact_name, contact_mobile, images } = form
    const content = String(form.content ?? '')
    if (content.length > 500) throw new Refusal('跟进内容不能超过500字')
    if (!Array.isArray(images) || images.length > 6) throw new Refusal('附件不能超过6张')
    const { manage_id } = form
    if (manage_id && manage_id !== visit.manage_id) visit.manage_id = salesmanOf(shop, manage_id, visit.wholesaler_id)
    Object.assign(visit, {
      type: visit.task_type === TaskType.visit ? 1 : Number(type),
      content,
      contact_name,
      contact_mobile,
      images,
      isSaved: true,
    })
    settle(shop, visit)
    if (isNew) shop.followUps.push(visit)
    return done('保存成功')
  },
  visitReply({ visit_id, reply_content }, { shop, staff, now }) {
    if (!String(reply_content ?? '').trim()) throw new Refusal('请填写回复内容')
    findVisit(shop, visit_id).visit_reply.push({ manage_name: staff.true_name, created: now, reply_content: String(reply_content) })
    return done('回复成功')
  },

  visitTrack({ manage_id, visit_date }, { shop }) {
    const stops = shop.followUps
      .filter((row) => row.manage_id === Number(manage_id) && row.signIn?.time.startsWith(visit_date))
      .sort((a, b) => a.signIn!.time.localeCompare(b.signIn!.time))
    const seconds = stops.flatMap(({ signIn, signOut }) =>
      signOut ? (Date.parse(signOut.time.replace(' ', 'T')) - Date.parse(signIn!.time.replace(' ', 'T'))) / 1000 : [],
    )
    return {
      summary: {
        wholesaler_count: countsOf(stops).wholesaler_count,
        time_in_shop: seconds.reduce((sum, own) => sum + own, 0),
        count: stops.length,
      },
      visit_track: stops.map((row) => ({
        visit_id: row.visit_id,
        wholesaler_name: visitOf(shop, row).wholesaler_name,
        sign_in_location: row.signIn!.location,
      })),
    }
  },
  getWholesalerByDistance({ search, lat, lng, distance, mark }, { shop }) {
    const text = String(search ?? '').trim()
    const found = shop.customers.filter(
      (row) =>
        !row.is_deleted &&
        [row.name, row.contact_name, row.mobile, staffName(shop, row.manage_id)].some((field) => field.includes(text)) &&
        (!mark?.length || row.mark_id.some((id) => mark.map(Number).includes(id))),
    )
    const list = found.flatMap(({ wholesaler_id, name, province, city, district, address, latitude, longitude }) => {
      if (!latitude || !longitude) return []
      if (distance && metresBetween({ lat, lng }, { lat: latitude, lng: longitude }) > Number(distance) * 1000) return []
      return { wholesaler_id, wholesaler_name: name, wholesaler_address: `${province}${city}${district}${address}`, latitude, longitude }
    })
    return { count: found.length, nearby_count: list.length, list }
  },
}

export const visitRoutes = {
  ...withRight(SALES, lists),
  ...withRight([...FOLLOW_UPS, 'visiting_track'], { visitTrack }),
  ...withRight('client_distribution', { getWholesalerByDistance }),
  ...withRight(FOLLOW_UPS, { visitReply, visitSignIn, visitSignOut, visitSave }),
}

/** Returns a new record. If it belongs to a task, the customer comes from there, and so does the salesman unless the form names one. */
function begin(
  form: { visit_task_id?: number; wholesaler_id: number; manage_id?: number; task_type: TaskType; type: number },
  call: Call,
): StoredVisit {
  needRight(call, 'follow_up_record_add', 'follow_up_duty')
  const { shop, now, world } = call
  const task = form.visit_task_id ? findVisitTask(shop, form.visit_task_id) : undefined
  if (task && visitOfTask(shop, task)) throw new Refusal('该任务已有跟进记录')
  const customer = findCustomer(shop, task?.wholesaler_id ?? form.wholesaler_id)
  return {
    visit_id: nextId(world),
    visit_task_id: task?.visit_task_id ?? 0,
    wholesaler_id: customer.wholesaler_id,
    manage_id: salesmanOf(shop, form.manage_id ?? task?.manage_id, customer.wholesaler_id),
    task_type: Number(form.task_type) === 2 ? TaskType.talk : TaskType.visit,
    type: form.type,
    status: 1,
    content: '',
    contact_name: customer.contact_name,
    contact_mobile: customer.mobile,
    images: [],
    visit_reply: [],
    created: now,
    isSaved: false,
  }
}

/** Updates the status. A talk is done once its notes are saved. A visit also needs the sign-out, if it was signed in or has to be. */
function settle({ visitSettings }: Shop, visit: StoredVisit): void {
  const signs = visit.task_type === TaskType.visit && (visit.signIn || visitSettings.must_sign === 1)
  visit.status = visit.isSaved && (!signs || visit.signOut) ? 2 : 1
}

function checkPlace({ visitSettings, customers }: Shop, visit: StoredVisit, { lat, lng }: { lat: number; lng: number }) {
  const point = { lat: Number(lat), lng: Number(lng) }
  if (!point.lat || !point.lng) throw new Refusal('定位信息不正确')
  const { latitude, longitude } = customers.find((row) => row.wholesaler_id === visit.wholesaler_id) ?? {}
  const isFar = latitude && longitude && metresBetween({ lat: latitude, lng: longitude }, point) > Number(visitSettings.sign_distance)
  if (visitSettings.sign_distance_status === 1 && isFar) throw new Refusal('不在打卡范围内')
  return point
}

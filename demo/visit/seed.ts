import { TaskType } from '@/features/visit/visit'
import { seededRandom, type Random } from '../random'
import { staffName } from '../names'
import { localTime, nextId, type Shop, type World } from '../world'
import type { VisitTables, StoredVisit, StoredVisitTask } from './tables'

const DONE = [
  '老板反馈冷冻品到货时间偏晚，约定改早班配送',
  '介绍本月满减活动，有意向增加调味品',
  '核对上月账单，答应本周五前结清',
  '试吃新到的半成品菜，要求留两箱样品',
  '确认节前备货清单，库存不足的先登记',
]
const PLANNED = ['回访上次的冷链破损，带新包装样品', '谈节前备货，确认酒水饮料数量', '催收上月账款', '介绍新到的粮油规格']

const MINUTE = 60_000
const DAY = 86_400 * 1000
const midnight = () => new Date().setHours(0, 0, 0, 0)

export function seedVisits(world: World): void {
  world.shops.forEach((shop, index) => {
    Object.assign(shop, {
      followUps: [],
      visitTasks: [],
      visitSettings: {
        must_sign: 1,
        sign_distance_status: -1,
        sign_distance: 200,
        sign_time: 0,
        must_upload: -1,
        must_upload_photograph: -1,
        visit_notice_status: 1,
        visit_notice_before_hours: 2,
        visit_notice_overdue_hours: 24,
        visit_notice_method: [1],
      },
      contactLog: [],
    } satisfies VisitTables)
    const random = seededRandom(2101 + index)
    // A few customers have no position yet.
    shop.customers.forEach((customer, number) => number % 24 === 22 && Object.assign(customer, { latitude: '', longitude: '' }))
    shop.customers.forEach((customer, number) => {
      for (let talk = 0; talk < (number + 4) % 6; talk++) {
        const time = midnight() - (8 + talk * (5 + (number % 5))) * DAY + (540 + random(480)) * MINUTE
        record(world, shop, customer, talk % 2 ? TaskType.talk : TaskType.visit, time, random)
      }
    })
    if (!index) {
      followClerk(world, shop, random)
      shop.customers.slice(0, 14).forEach((customer, number) => logOld(world, shop, customer, number))
    }
  })
}

type Customer = Shop['customers'][number]

/** Adds a finished visit or talk, and its task. */
function record(world: World, shop: Shop, customer: Customer, task_type: TaskType, time: number, random: Random): void {
  const content = DONE[random(DONE.length)]
  const { visit_task_id } = plan(world, shop, customer, task_type, time, content)
  const visit = begin(world, customer, task_type, time, visit_task_id, random)
  Object.assign(visit, { status: 2, isSaved: true, content })
  if (visit.signIn) visit.signOut = { ...visit.signIn, time: localTime(new Date(time + (12 + random(55)) * MINUTE)) }
  if (random(6) === 0)
    visit.visit_reply.push({
      manage_name: shop.staff[0].true_name,
      created: localTime(new Date(time + 5 * 3_600_000)),
      reply_content: '收到，配送已经安排，下周再回访一次。',
    })
  shop.followUps.push(visit)
}

function begin(world: World, customer: Customer, task_type: TaskType, time: number, visit_task_id: number, random: Random): StoredVisit {
  const { wholesaler_id, manage_id, contact_name, mobile, latitude, longitude, province, city, district, address } = customer
  const created = localTime(new Date(time))
  // Some sign-ins are far away from the customer.
  const off = (random(9) ? 8 : 40) / 10_000
  return {
    visit_id: nextId(world),
    visit_task_id,
    wholesaler_id,
    manage_id: Number(manage_id),
    task_type,
    type: task_type === TaskType.visit ? 1 : 2 + random(4),
    status: 1,
    content: '',
    contact_name,
    contact_mobile: mobile,
    images: [],
    visit_reply: [],
    created,
    isSaved: false,
    ...(task_type === TaskType.visit &&
      latitude &&
      longitude && {
        signIn: {
          time: created,
          address: `${province}${city}${district}${address}`,
          location: { lat: Number((latitude + off).toFixed(6)), lng: longitude },
        },
      }),
  }
}

function plan(
  world: World,
  shop: Shop,
  { wholesaler_id, manage_id }: Customer,
  task_type: TaskType,
  time: number,
  task_content: string,
): StoredVisitTask {
  const task = {
    visit_task_id: nextId(world),
    wholesaler_id,
    manage_id: Number(manage_id),
    task_type,
    plan_visit_time: localTime(new Date(time)).slice(0, 16),
    task_content,
  }
  shop.visitTasks.push(task)
  return task
}

/** Adds a salesman's visits of the last days, one in progress, planned ones for today, and planned tasks of other salesmen. */
function followClerk(world: World, shop: Shop, random: Random): void {
  const clerk = shop.staff.find((row) => row.username === 'clerk')!
  const own = shop.customers.filter((row) => row.manage_id === clerk.manage_id && row.latitude && row.city === '长沙市')
  for (let day = 1; day <= 6; day++) {
    own
      .slice(day % 3, (day % 3) + 4)
      .forEach((customer, stop) =>
        record(world, shop, customer, TaskType.visit, midnight() - day * DAY + (555 + stop * 95 + random(20)) * MINUTE, random),
      )
  }
  const [visited, ...others] = own
  const time = Math.max(midnight() + 1000, Date.now() - 25 * MINUTE)
  shop.followUps.push(
    begin(world, visited, TaskType.visit, time, plan(world, shop, visited, TaskType.visit, time, PLANNED[0]).visit_task_id, random),
  )
  for (const [index, customer] of [...others.slice(0, 4), ...shop.customers.slice(0, 20)].entries()) {
    const day = index < 4 ? 0 : index % 4
    plan(
      world,
      shop,
      customer,
      index % 3 === 2 ? TaskType.talk : TaskType.visit,
      midnight() + day * DAY + (540 + (index % 5) * 90) * MINUTE,
      PLANNED[index % PLANNED.length],
    )
  }
}

/** Adds an entry to the older log, which has neither plans nor sign-ins. */
function logOld(
  world: World,
  shop: Shop,
  { wholesaler_id, name, manage_id, mobile, latitude, longitude, province, city, district, address }: Customer,
  number: number,
): void {
  const isTalk = number % 2 === 1
  shop.contactLog.push({
    visit_id: nextId(world),
    kind: isTalk ? 'communication' : 'visit',
    wholesaler_id,
    wholesaler_name: name,
    manage_id: Number(manage_id),
    manage_name: staffName(shop, manage_id),
    created: localTime(new Date(midnight() - (60 + number * 3) * DAY + (560 + number * 31) * MINUTE)),
    context: DONE[number % DONE.length],
    images: number % 4 ? [] : ['/v3/pictures/text/0052ff/店.svg'],
    reply_list: [],
    type: isTalk ? 2 + (number % 5) : '',
    contact_name: isTalk ? mobile : '',
    coordinates_address: isTalk ? '' : `${province}${city}${district}${address}`,
    latitude: isTalk ? '' : latitude,
    longitude: isTalk ? '' : longitude,
  })
}

import { choices } from '@/common/choices'
import { metresBetween } from '@/common/distance'
import type { Point } from '@/kit/device/place'

/** A visit at the customer's place, or a talk by phone or message. */
export const TaskType = { visit: 1, talk: 2 } as const
export type TaskType = (typeof TaskType)[keyof typeof TaskType]

export const taskTypes = choices({ 拜访: '1', 沟通: '2' })

/** How a customer was contacted. A visit always has the first value, a talk one of the others. */
const followUpWays = choices({ 上门: 1, 电话: 2, 微信: 3, 短信: 4, 企业微信: 5, 钉钉: 6, 邮箱: 7, 其他: 8 })
export const talkWays = followUpWays.slice(1)

export const wayName = (type: unknown) => followUpWays.find(({ value }) => value === Number(type))?.label ?? ''

/** The shop's rules for visits and talks. Switches are 1 or -1. */
export interface VisitSettings {
  must_sign: 1 | -1
  sign_distance_status: 1 | -1
  /** metres */
  sign_distance: number | string
  /** minutes from the sign-in until the user may sign out */
  sign_time: number | string
  must_upload: 1 | -1
  must_upload_photograph: 1 | -1
  visit_notice_status: 1 | -1
  visit_notice_before_hours: number | string
  visit_notice_overdue_hours: number | string
  /** 1 = push message, 2 = notice in the app */
  visit_notice_method: number[]
}

/** A position as the server sends it: a record or its JSON text. */
export type Location = Point | string | null | undefined

export interface Signs {
  sign_in_time: string | null
  sign_in_address: string
  sign_in_location: Location
  sign_out_time: string | null
  sign_out_address: string
  sign_out_location: Location
  wholesaler_location: Location
}

export interface VisitReply {
  manage_name: string
  created: string
  reply_content: string
}

/** The fields that planned and recorded visits and talks have in common. */
export interface FollowUp extends Signs {
  task_type: TaskType
  wholesaler_id: number
  province: string
  city: string
  district: string
  address: string
  latitude: number | ''
  longitude: number | ''
  contact_name: string
  contact_mobile: string
  plan_visit_time: string
  task_content: string
}

/** The record of a visit or a talk. */
export interface Visit extends FollowUp {
  /** the customer's current name; `wholesaler_name` is the name at the time of the visit */
  name?: string
  visit_id: number
  visit_task_id: number | ''
  wholesaler_name: string
  manage_id: number | ''
  manage_name: string
  salesman_name: string
  type: number
  /** 1 = in progress, 2 = done */
  status: 1 | 2
  content: string
  images: string[] | string
  visit_reply: VisitReply[]
  created: string
}

/** A visit or a talk as shown in lists. */
export interface VisitRow
  extends
    Pick<Visit, 'visit_id' | 'wholesaler_name' | 'task_type' | 'status' | 'contact_name' | 'type' | 'content' | 'address' | 'created'>,
    Pick<Visit, 'sign_in_time' | 'sign_out_time' | 'wholesaler_location' | 'sign_in_location' | 'sign_out_location' | 'plan_visit_time'> {}

/** A visit or a talk that is planned. */
export interface VisitTask extends FollowUp {
  visit_task_id: number
  /** '' until the visit or talk is started */
  visit_id: number | ''
  /** -1 = not started, 1 = in progress, 2 = done */
  status: -1 | 1 | 2
  wholesaler_name: string
  wholesaler_address: string | null
  manage_id: number
  salesman_name: string
  visit_created: string | null
}

export const taskStatus = (status: number) =>
  ({ [-1]: ['未跟进', 'text-money'], 1: ['跟进中', 'text-warn'], 2: ['已跟进', 'text-ok'] })[status] ?? ['', '']

/** Converts a position from any format that the server uses. `undefined`: there is no valid position. */
export function pointOf(location: unknown): Point | undefined {
  const given = typeof location === 'string' ? parse(location) : location
  if (!given || typeof given !== 'object') return undefined
  const { lat, lng, latitude, longitude } = given as Record<string, unknown>
  const point = { lat: Number(lat ?? latitude), lng: Number(lng ?? longitude) }
  return point.lat && point.lng ? point : undefined
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/**
 * Returns by how many metres a sign-in or sign-out was outside the allowed distance. '' = it was inside, a position is unknown, or
 * the shop doesn't require visits to be signed.
 */
export function signDeviation(customer: Location, signed: Location, settings?: VisitSettings): string {
  const [from, to] = [pointOf(customer), pointOf(signed)]
  if (settings?.must_sign !== 1 || !from || !to) return ''
  const excess = metresBetween(from, to) - (Number(settings.sign_distance) || 0)
  return excess >= 0.05 ? excess.toFixed(1) : ''
}

export const imagesOf = (images: string[] | string | null | undefined): string[] =>
  typeof images === 'string' ? images.split(',').filter(Boolean) : (images ?? [])

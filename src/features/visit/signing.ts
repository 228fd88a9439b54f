import { dateTimeOf, today } from '@/common/dates'
import { metresBetween } from '@/common/distance'
import { requestPermission } from '@/kit/device/permission'
import { findPlaces, type Place, type Point } from '@/kit/device/place'
import { position } from '@/kit/device/position'
import { choose } from '@/kit/dialog'
import type { usePage } from '@/kit/pages'
import { isUnanswered, unlessDone } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'
import type { VisitForm } from './visitForm'
import { pointOf, type VisitRow, type VisitSettings } from './visit'
import { visitInfo, visitList, visitSignIn, visitSignOut, type SignIn } from './visit.api'

const timeOf = (text: string) => new Date(text.replace(' ', 'T')).getTime()

/** Returns the earliest time at which the user can sign out of a visit. '' = at any time. */
export function earliestSignOut({ sign_in_time }: VisitForm, settings?: VisitSettings): string {
  const minutes = Number(settings?.sign_time) || 0
  const start = timeOf(sign_in_time ?? '')
  return minutes && start ? dateTimeOf(start + minutes * 60_000) : ''
}

/** Returns why the user can't sign in or out now. `undefined`: they can. */
export function signFault(visit: VisitForm, settings?: VisitSettings, now = Date.now()): string | undefined {
  if (!visit.manage_id) return '请选择业务员！'
  const earliest = visit.sign_in_time && earliestSignOut(visit, settings)
  // If the phone's clock is behind the sign-in time, it can't tell how long the visit has taken, so signing out is allowed.
  if (earliest && now >= timeOf(visit.sign_in_time!) && now < timeOf(earliest)) return '打卡失败，未到离店签退时间无法签退!'
}

/** The page with the sign-in button. If the user leaves it before the request is sent, nothing is sent and no message is shown. */
type SigningPage = Pick<ReturnType<typeof usePage>, 'isTop'>

/**
 * Returns the phone's position with its address. `undefined`: the position is unknown or too far from the customer, which the user
 * has been told, or the user has left the page.
 */
export async function placeToSign(
  { latitude, longitude }: VisitForm,
  page: SigningPage,
  settings?: VisitSettings,
): Promise<(Place & Point) | undefined> {
  if ((await requestPermission('ACCESS_FINE_LOCATION')) !== 1 || !page.isTop) return
  const point = await waitFor(position(), '定位中...')
  if (!page.isTop) return
  if (!point) return void toast('获取定位信息失败！')
  const customer = pointOf({ latitude, longitude })
  const allowed = Number(settings?.sign_distance) || 0
  if (settings?.sign_distance_status === 1 && customer && metresBetween(customer, point) > allowed)
    return void toast(`打卡失败，请在目标地${allowed}米范围内打卡！`, 2500)
  const [place] = await waitFor(
    findPlaces({ ...point }).catch(() => []),
    '定位中...',
  )
  if (!page.isTop) return
  return place ? { ...place, ...point } : void toast('未能获取当前位置的地址，请稍后重试', 2500)
}

const fullAddress = ({ address, name }: Place) => (address.endsWith(name) ? address : address + name)

function signInOf({ visit_id, visit_task_id, wholesaler_id, manage_id }: VisitForm, place: Place, syncAddress: boolean): SignIn {
  const { province, city, district } = place
  const regions = province.name + city.name + district.name
  const address = fullAddress(place)
  return {
    visit_id,
    visit_task_id,
    wholesaler_id,
    manage_id,
    sign_in_location: { lat: place.lat, lng: place.lng },
    sign_in_address: address,
    sync_address: syncAddress ? 1 : -1,
    province_id: province.code,
    province: province.name,
    city_id: city.code,
    city: city.name,
    district_id: district.code,
    district: district.name,
    address: address.startsWith(regions) ? address.slice(regions.length) : address,
  }
}

/** The last sign-in without a reply: for which customer and from where it was sent, and which visits were open before. */
let unanswered: { wholesaler_id: number; from: Point; before: VisitRow[] } | undefined

/**
 * Signs in and returns the visit. If the reply to an earlier sign-in was lost, its visit is returned instead of creating a second
 * one. If another visit to the customer is still open, the user can choose to continue it. `undefined`: the user cancelled or left
 * the page.
 */
export async function signIn(
  visit: VisitForm,
  place: Place,
  syncAddress: boolean,
  page: SigningPage,
): Promise<{ visit_id: number; hasBegun?: boolean } | undefined> {
  const open = await waitFor(openVisits(visit), '签到中...').catch(() => [])
  if (!page.isTop) return
  const own = findSignedIn(visit, open)
  unanswered = undefined
  if (own) return own
  const [other] = visit.visit_id || visit.visit_task_id ? [] : open
  if (other) {
    const isContinuing = await choose({
      message: `${visit.manage_name} ${other.sign_in_time!.slice(11, 16)} 已签到，尚未签退`,
      confirmText: '继续该拜访',
      cancelText: '新建拜访',
    })
    if (isContinuing === undefined) return
    if (isContinuing) return { visit_id: other.visit_id, hasBegun: true }
  }
  try {
    return (await waitFor(visitSignIn(signInOf(visit, place, syncAddress)), '签到中...')).data
  } catch (error) {
    if (!isUnanswered(error)) throw error
    unanswered = { wholesaler_id: visit.wholesaler_id, from: place, before: open }
    const found = findSignedIn(visit, await waitFor(openVisits(visit), '签到中...').catch(() => []))
    if (!found) throw error
    unanswered = undefined
    toast('签到成功')
    return found
  }
}

/**
 * Returns today's visits of the salesman to the customer that have a sign-in but no sign-out, the newest first. They are found by
 * the customer's name, because the rows have no customer id.
 */
async function openVisits({ name, manage_id }: VisitForm): Promise<VisitRow[]> {
  const { data } = await visitList({ page: 1, limit: 100, visit_date: today(), status: 1, manage_id: manage_id ?? '' }, { hideMsg: true })
  return data.list.filter((row) => row.wholesaler_name === name && row.sign_in_time && !row.sign_out_time)
}

/** Finds the visit of an earlier sign-in: a stored visit by its id, a new one by the position from which the sign-in was sent. */
function findSignedIn({ visit_id, wholesaler_id }: VisitForm, open: VisitRow[]): VisitRow | undefined {
  if (visit_id) return open.find((row) => row.visit_id === visit_id)
  if (unanswered?.wholesaler_id !== wholesaler_id) return undefined
  const { from, before } = unanswered
  return open.find((row) => {
    const signed = pointOf(row.sign_in_location)
    return signed && metresBetween(signed, from) <= 1 && !before.some((other) => other.visit_id === row.visit_id)
  })
}

export const signOut = (visit_id: number, place: Place) =>
  visitSignOut({ visit_id, sign_out_location: { lat: place.lat, lng: place.lng }, sign_out_address: fullAddress(place) }).catch(
    unlessDone(async () => Boolean((await visitInfo({ visit_id })).data.sign_out_time), '签退成功'),
  )

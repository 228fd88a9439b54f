import { formatDateFn, getTodayDate } from '@/common/dates'
import { requestPermission } from '@/kit/device/permission'
import { findPlaces, position, type Place, type Point } from '@/kit/device/place'
import { RequestFailure, unlessDone } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'
import type { VisitForm } from './record'
import { metresBetween, pointOf, type VisitSettings } from './visit'
import { visitInfo, visitList, visitSignIn, visitSignOut, type SignIn } from './visit.api'

const timeOf = (text: string) => new Date(text.replace(' ', 'T')).getTime()

/** Before this moment a visit can't be signed out; '' where the shop doesn't mind. */
export function earliestLeave({ sign_in_time }: VisitForm, settings?: VisitSettings): string {
  const minutes = Number(settings?.sign_time) || 0
  const start = timeOf(sign_in_time ?? '')
  return minutes && start ? formatDateFn(start + minutes * 60_000) : ''
}

/** Why the visit can't be signed now, or nothing. */
export function signFault(visit: VisitForm, settings?: VisitSettings, now = Date.now()): string | undefined {
  if (!visit.manage_id) return '请选择业务员！'
  const earliest = visit.sign_in_time && earliestLeave(visit, settings)
  // A phone whose clock runs late can't tell how long the visit has taken.
  if (earliest && now >= timeOf(visit.sign_in_time!) && now < timeOf(earliest)) return '打卡失败，未到离店签退时间无法签退!'
}

/** Where the phone is, with its address. Nothing when that can't be told, or is too far from the customer; the user knows why. */
export async function placeToSign({ latitude, longitude }: VisitForm, settings?: VisitSettings): Promise<(Place & Point) | undefined> {
  if ((await requestPermission('ACCESS_FINE_LOCATION')) !== 1) return
  const point = await waitFor(position(), '定位中...')
  if (!point) return void toast('获取定位信息失败！')
  const customer = pointOf({ latitude, longitude })
  const allowed = Number(settings?.sign_distance) || 0
  if (settings?.sign_distance_status === 1 && customer && metresBetween(customer, point) > allowed)
    return void toast(`打卡失败，请在目标地${allowed}米范围内打卡！`, 2500)
  const [place] = await waitFor(
    findPlaces({ ...point }).catch(() => []),
    '定位中...',
  )
  return place ? { ...place, ...point } : void toast('获取定位信息失败！')
}

const fullAddress = ({ address, name }: Place) => (address.endsWith(name) ? address : address + name)

/** Signs in and answers with the visit's id. An earlier sign-in whose answer was lost is found, not repeated. */
export async function signIn(visit: VisitForm, place: Place, syncAddress: boolean): Promise<number> {
  const { province, city, district } = place
  const regions = province.name + city.name + district.name
  const address = fullAddress(place)
  const { visit_id, visit_task_id, wholesaler_id, manage_id } = visit
  const form: SignIn = {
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
  const begun = await visitUnderWay(visit)
  if (begun) return begun
  try {
    return (await visitSignIn(form)).data.visit_id
  } catch (error) {
    const found = error instanceof RequestFailure && error.isUnanswered && (await visitUnderWay(visit).catch(() => undefined))
    if (!found) throw error
    toast('签到成功')
    return found
  }
}

/** Today's visit to the customer that is signed in and not yet out. */
async function visitUnderWay({ visit_id, visit_task_id, wholesaler_id, manage_id }: VisitForm): Promise<number | undefined> {
  const { data } = await visitList({ page: 1, limit: 100, visit_date: getTodayDate(), status: 1, manage_id: manage_id ?? '' })
  const own = data.list.find(
    (row) =>
      row.wholesaler_id === wholesaler_id &&
      row.sign_in_time &&
      !row.sign_out_time &&
      (visit_id ? row.visit_id === visit_id : (row.visit_task_id || undefined) === visit_task_id),
  )
  return own?.visit_id
}

export const signOut = (visit_id: number, place: Place) =>
  visitSignOut({ visit_id, sign_out_location: { lat: place.lat, lng: place.lng }, sign_out_address: fullAddress(place) }).catch(
    unlessDone(async () => Boolean((await visitInfo({ visit_id })).data.sign_out_time), '签退成功'),
  )

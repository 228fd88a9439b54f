import { expect, test } from 'vitest'
import { mapApps } from './mapLinks'
import { groupNearby } from './nearby'
import { cycleText, planFault, type PlanForm } from './plan'
import type { VisitForm } from './visitForm'
import { earliestSignOut, signFault } from './signing'
import { pointOf, signDeviation, type VisitSettings } from './visit'

const settings = (more: Partial<VisitSettings> = {}) => ({ must_sign: 1, sign_distance: 200, sign_time: 0, ...more }) as VisitSettings
/** One degree of latitude is 111,195 m. */
const north = (metres: number, from = 28) => from + metres / 111_194.93

test('a position is read however the server sends it', () => {
  for (const location of [{ lat: 28.1, lng: 112.9 }, '{"lat":"28.1","lng":"112.9"}', { latitude: 28.1, longitude: '112.9' }])
    expect(pointOf(location)).toEqual({ lat: 28.1, lng: 112.9 })
  for (const location of [null, undefined, '', '[]', '{', 'null', { lat: 0, lng: 0 }, { lat: '', lng: '' }])
    expect(pointOf(location), String(location)).toBeUndefined()
})

test('signing in to a visit too far from the customer shows by how many metres', () => {
  const customer = { lat: 28, lng: 112 }
  const signedAt = (metres: number) => ({ lat: north(metres), lng: 112 })
  expect(signDeviation(customer, signedAt(250), settings())).toBe('50.0')
  expect(signDeviation(customer, signedAt(180), settings())).toBe('')
  expect(signDeviation(customer, signedAt(30), settings({ sign_distance: '' }))).toBe('30.0')
  expect([
    signDeviation(null, signedAt(900), settings()),
    signDeviation(customer, signedAt(900), settings({ must_sign: -1 })),
    signDeviation(customer, signedAt(900)),
  ]).toEqual(['', '', ''])
})

test("a visit can be ended after its minimum time, or if the phone's clock is behind", () => {
  const visit = { manage_id: 7, sign_in_time: '2027-03-01 10:00:00' } as VisitForm
  const at = (time: string) => signFault(visit, settings({ sign_time: 30 }), new Date(`2027-03-01T${time}`).getTime())
  expect(earliestSignOut(visit, settings({ sign_time: '30' }))).toBe('2027-03-01 10:30:00')
  expect([at('10:20:00'), at('10:31:00'), at('09:59:00')]).toEqual(['打卡失败，未到离店签退时间无法签退!', undefined, undefined])
  expect([
    earliestSignOut(visit, settings({ sign_time: '' })),
    earliestSignOut({ ...visit, sign_in_time: 'x' }, settings({ sign_time: 30 })),
  ]).toEqual(['', ''])
  expect(signFault({ ...visit, manage_id: undefined }, settings())).toBe('请选择业务员！')
})

test('customers share a map marker only if they are within 10 m of its first customer', () => {
  const groupsOf = (...metres: number[]) =>
    groupNearby(metres.map((metre) => ({ metre, latitude: north(metre), longitude: 112 }))).map(({ customers }) =>
      customers.map(({ metre }) => metre),
    )
  expect(groupsOf(0, 8, 16)).toEqual([[0, 8], [16]])
  expect(groupsOf(0, 9.96)).toEqual([[0], [9.96]])
  // A customer near two groups joins the older one.
  expect(groupsOf(0, 15, 7.5)).toEqual([[0, 7.5], [15]])
})

test('an incomplete visit plan says what is missing', () => {
  const plan = {
    cycle_status: 1,
    plan_visit_time: '',
    cycle_type: 1,
    cycle_day: 0,
    cycle_week: [6],
    end_date: '2027-03-01',
    customers: [{}],
  } as PlanForm
  const cases: [Partial<PlanForm>, string | undefined][] = [
    [{}, undefined],
    [{ cycle_status: -1 }, '请选择计划跟进时间！'],
    [{ cycle_type: '' }, '请选择拜访周期！'],
    [{ cycle_week: [] }, '请选择拜访周期！'],
    [{ cycle_type: 2, cycle_week: [] }, '请选择拜访周期！'],
    [{ end_date: '' }, '请选择周期截止时间！'],
    [{ customers: [] }, '请选择选择拜访客户！'],
  ]
  for (const [change, fault] of cases) expect(planFault({ ...plan, ...change }), JSON.stringify(change)).toBe(fault)
  expect([cycleText(plan), cycleText({ ...plan, cycle_type: 2, cycle_week: [1, 3] }), cycleText({ ...plan, cycle_type: '' })]).toEqual([
    '每隔0天重复, 跳过周六',
    '每周，周一, 周三',
    '',
  ])
})

test('links to the navigation apps contain the whole address, with its special characters encoded', () => {
  const place = { address: '五一大道 1#&2号', latitude: 28.1, longitude: 112.9 }
  const address = '%E4%BA%94%E4%B8%80%E5%A4%A7%E9%81%93%201%23%262%E5%8F%B7'
  expect(mapApps.高德地图(place, 'android').app).toBe(
    `androidamap://viewMap?sourceApplication=appname&poiname=${address}&lat=28.1&lon=112.9&dev=0`,
  )
  expect(mapApps.高德地图(place, 'ios').app).toMatch(`&did=&dlat=28.1&dlon=112.9&dname=${address}&dev=0&t=0`)
  expect(mapApps.百度地图(place, 'android').app).toBe(
    `baidumap://map/marker?location=28.1,112.9&title=${address}&coord_type=gcj02&src=andr.baidu.openAPIdemo`,
  )
  expect(mapApps.百度地图(place, 'ios').app).toMatch(`title=${address}&content=${address}&src=ios`)
})

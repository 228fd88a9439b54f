import { choices } from '@/common/choices'
import { compare, money, plain, roundMoney } from '@/common/money'
import type { Point } from '@/kit/device/place'
import type { MapArea } from '@/ui/MapView.vue'
import type { StoreDelivery, TypedNumber } from './retailStore.api'

export const feeCalculations = [
  { label: '按区域收取配送费', value: 1, note: '配送区域内不计算距离，按区域收取固定配送费' },
  { label: '按距离设置配送费', value: 2, note: '因考虑实际送货路况，配送费计算按步行距离，非地图直线距离' },
] as const
export const feeTypes = choices<1 | 2>({ 优配渠道: 1, 指定服务商: 2 })
export const reservationDays = choices<1 | 2 | 3>({ 当天: 1, 近2天: 2, 近3天: 3 })

/** Converts a typed number to one that the server accepts: from 0 to 9999, with at most 2 decimals. */
export function toAcceptedNumber(typed: TypedNumber): string {
  const value = roundMoney(money(typed))
  return plain(compare(value, 0) < 0 ? money(0) : compare(value, 9999) > 0 ? money(9999) : value)
}

/** The area that a store delivers to. */
export interface ServedArea {
  /** 1 = a radius around the store, 2 = a custom area */
  mode: 1 | 2
  /** km */
  radius: TypedNumber
}

export const areaText = ({ mode, radius }: ServedArea) =>
  mode === 2 ? '按自定义区域' : `按半径${Number(radius) ? `（${radius}km以内）` : ''}`

/** Returns the corners of a custom area, or `[]` if they are invalid or fewer than three. In `points` the latitude comes first. */
export const cornersOf = (points: StoreDelivery['geo_points'] | undefined): Point[] =>
  Array.isArray(points) && points.length >= 3 && points.every((point) => point.length === 2)
    ? points.map(([lat, lng]) => ({ lat: Number(lat), lng: Number(lng) }))
    : []

/** Returns points on the edge of an area, so that the map can show all of it. */
export function edgePoints(area: MapArea): Point[] {
  if ('corners' in area) return area.corners
  const {
    center: { lat, lng },
    radius,
  } = area
  const north = radius / 111_000
  const east = north / Math.cos((lat * Math.PI) / 180)
  return [
    { lat: lat + north, lng },
    { lat: lat - north, lng },
    { lat, lng: lng + east },
    { lat, lng: lng - east },
  ]
}

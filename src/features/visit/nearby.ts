import type { Point } from '@/kit/device/place'
import { metresBetween } from '@/common/distance'

/** Customers less than 10 m from the group's first one. */
export interface CustomerGroup<C> extends Point {
  customers: C[]
}

const NEAR = 10
const METRES_A_DEGREE = 111_195

/**
 * Groups customers who are close to each other. A customer is only compared with groups in the same or a neighbouring cell of a
 * grid, which keeps long lists fast.
 */
export function groupNearby<C extends { latitude: number | string; longitude: number | string }>(customers: C[]): CustomerGroup<C>[] {
  const groups: CustomerGroup<C>[] = []
  const cells = new Map<string, number[]>()
  const farthest = customers.reduce((most, { latitude }) => Math.max(most, Math.abs(Number(latitude))), 0)
  const height = NEAR / METRES_A_DEGREE
  // A degree of longitude gets shorter towards the poles. This width is enough for all customers of the list.
  const width = height / Math.max(Math.cos((farthest * Math.PI) / 180), 0.01)

  for (const customer of customers) {
    const point = { lat: Number(customer.latitude), lng: Number(customer.longitude) }
    const [row, column] = [Math.floor(point.lat / height), Math.floor(point.lng / width)]
    const around = [-1, 0, 1].flatMap((up) => [-1, 0, 1].flatMap((right) => cells.get(`${row + up} ${column + right}`) ?? []))
    const joined = around.sort((a, b) => a - b).find((index) => metresBetween(groups[index], point) < NEAR)
    if (joined !== undefined) {
      groups[joined].customers.push(customer)
      continue
    }
    const cell = `${row} ${column}`
    cells.set(cell, [...(cells.get(cell) ?? []), groups.length])
    groups.push({ ...point, customers: [customer] })
  }
  return groups
}

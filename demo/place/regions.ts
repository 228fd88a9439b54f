import { areaList } from '@vant/area-data'
import type { Region } from '@/features/session/base.api'
import { groupBy } from '../ledger/documents'

const below = (names: Record<string, string>, digits: number) => groupBy(Object.entries(names), ([code]) => code.slice(0, digits))
const cities = below(areaList.city_list, 2)
const districts = below(areaList.county_list, 4)

/** Provinces with their cities and districts, by codes of 2, 4 and 6 digits. */
export const regions: Region[] = Object.entries(areaList.province_list).map(([province, name]) => ({
  area_code: Number(province.slice(0, 2)),
  name,
  children: (cities.get(province.slice(0, 2)) ?? []).map(([city, name]) => ({
    area_code: Number(city.slice(0, 4)),
    name,
    children: (districts.get(city.slice(0, 4)) ?? []).map(([district, name]) => ({ area_code: Number(district), name })),
  })),
}))

/** Returns the names and codes of a district, its city and its province. */
export function regionOf(district_id: number) {
  const name = (code: number) => {
    const key = String(code).padEnd(6, '0')
    return areaList.province_list[key] ?? areaList.city_list[key] ?? areaList.county_list[key]
  }
  const city_id = Math.floor(district_id / 100)
  const province_id = Math.floor(city_id / 100)
  return { province_id, province: name(province_id), city_id, city: name(city_id), district_id, district: name(district_id) }
}

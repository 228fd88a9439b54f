import { areaList } from '@vant/area-data'
import type { Region } from '@/features/session/base.api'

/** Provinces with their cities and districts, by codes of 2, 4 and 6 digits. */
export const regions: Region[] = Object.entries(areaList.province_list).map(([province, name]) => ({
  area_code: Number(province.slice(0, 2)),
  name,
  children: below(areaList.city_list, province.slice(0, 2)).map(([city, name]) => ({
    area_code: Number(city.slice(0, 4)),
    name,
    children: below(areaList.county_list, city.slice(0, 4)).map(([district, name]) => ({ area_code: Number(district), name })),
  })),
}))

function below(names: Record<string, string>, code: string): [string, string][] {
  return Object.entries(names).filter(([key]) => key.startsWith(code))
}

/** The names and codes of a district and of what it belongs to. */
export function regionOf(district_id: number) {
  const name = (code: number) => {
    const key = String(code).padEnd(6, '0')
    return areaList.province_list[key] ?? areaList.city_list[key] ?? areaList.county_list[key]
  }
  const city_id = Math.floor(district_id / 100)
  const province_id = Math.floor(city_id / 100)
  return { province_id, province: name(province_id), city_id, city: name(city_id), district_id, district: name(district_id) }
}

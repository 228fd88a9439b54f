import { get, type Paging } from '@/kit/request'
import type { Carry } from './place'

export interface CarryQuery extends Paging {
  /** name, contact or phone */
  keywords?: string
  province_id?: number | ''
  province?: string
  city_id?: number | ''
  city?: string
  district_id?: number | ''
  district?: string
  status?: number
}

export const getCarryList = get('/carry/carryList')<CarryQuery, Carry[]>()

import { toOptions } from '@/ui/options'
import { areaList, customerLevelList, markList } from './customer.api'

/** Options for choosing a customer's level, labels and business area. They are loaded when a chooser opens. */
export const customerLevels = async () => toOptions((await customerLevelList()).data, 'level_id')
export const customerMarks = async () => toOptions((await markList()).data, 'wholesaler_mark_id')
export const businessAreas = async () => toOptions((await areaList()).data, 'business_area_id')

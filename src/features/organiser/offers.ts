import { getAreaList } from '@/features/session/base.api'
import { named } from '@/ui/options'
import { departmentList, roleList } from './organisation.api'

/** What staff are told apart by, and the country's regions, asked when a chooser opens. */
export const departments = async () => named((await departmentList()).data, 'department_id')
export const roles = async () => named((await roleList()).data, 'role_id')
export const regions = async () => named((await getAreaList()).data, 'area_code')

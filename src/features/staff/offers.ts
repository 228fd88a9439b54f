import { named } from '@/ui/options'
import { departmentList, roleList } from './organisation.api'

/** What staff are told apart by, asked when a chooser opens. */
export const departments = async () => named((await departmentList()).data, 'department_id')
export const roles = async () => named((await roleList()).data, 'role_id')

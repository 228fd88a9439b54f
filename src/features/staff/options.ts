import { toOptions } from '@/ui/options'
import { departmentList, roleList } from './organisation.api'

/** Options for choosing a staff member's department and role. They are loaded when a chooser opens. */
export const departments = async () => toOptions((await departmentList()).data, 'department_id')
export const roles = async () => toOptions((await roleList()).data, 'role_id')

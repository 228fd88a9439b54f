import { named } from '@/ui/options'
import { departmentList, roleList } from './organisation.api'

/** Options for choosing a staff member's department and role. They are loaded when a chooser opens. */
export const departments = async () => named((await departmentList()).data, 'department_id')
export const roles = async () => named((await roleList()).data, 'role_id')

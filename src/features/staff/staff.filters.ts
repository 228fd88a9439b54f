import type { DrawerFilter } from '@/ui/filters/filters'
import { departments } from './options'

export const department: DrawerFilter = { name: '所属部门', field: 'department_id', tree: departments, inner: true }
export const salesman: DrawerFilter = { name: '业务员', field: 'manage_id', picker: 'pages/commonPage/selectManage/index' }
/** The staff member who has handled a stock document. */
export const handler: DrawerFilter = { ...salesman, name: '经办人', field: 'buyer_id', query: { type: 'putin', manageType: 1 } }

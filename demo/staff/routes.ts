import * as organisationApi from '@/features/staff/organisation.api'
import * as salesmanApi from '@/features/staff/salesman.api'
import { by, filterRows, search } from '../filters'
import { isBelow, treeOf } from '../trees'
import { barePage, createRoutes, done, Refusal, withRight, type Handlers, type ServerRoute } from '../handlers'
import { assignSalesman } from '../visit/records'
import { findStaff, staffRecord, workerOf, workerRoutes } from './workers'

const { workerInfo, ...organisation }: Handlers<typeof organisationApi> = {
  workerList(query, { shop }) {
    const rows = filterRows(shop.staff, query, {
      name: search('true_name', 'mobile', 'username'),
      type: () => true,
      is_salesman: (staff, only) => Number(only) !== 1 || staff.is_salesman === 1,
      department_id: (staff, id) => isBelow(shop.departments, 'department_id', id, staff.department_id),
      role_id: by('role_id'),
      status: by('status'),
    })
    return barePage(rows, query, (staff) => workerOf(shop, staff))
  },
  workerInfo: ({ manage_id }, call) => staffRecord(call, manage_id),
  departmentList: (_, { shop }) => treeOf(shop.departments, 'department_id'),
  roleList: (_, { shop }) => shop.roles.map(({ role_id, name }) => ({ role_id, name })),
  moneySettings: (_, { shop }) => shop.moneyInfo,
}

const { salesmanList, ...salesmen }: Handlers<typeof salesmanApi> = {
  salesmanList({ search: text = '', ...query }, { shop }) {
    const served = new Set(shop.customers.filter((row) => !row.is_deleted).map((row) => row.manage_id))
    const rows = shop.staff.filter(
      (staff) =>
        // Staff who have customers stay listed until these are handed over, even if they have left or were never marked as salesmen.
        ((staff.is_salesman === 1 && staff.status === 1) || served.has(staff.manage_id)) && search('true_name', 'mobile')(staff, text),
    )
    return barePage(rows, Number(query.page) === -1 ? {} : query, ({ manage_id, true_name, username, mobile }) => ({
      manage_id,
      shop_id: shop.info.shop_id,
      true_name,
      username,
      mobile,
      has_wholesaler: served.has(manage_id) ? (1 as const) : (0 as const),
    }))
  },
  salesmanAdd({ manage_id }, call) {
    const staff = findStaff(call.shop, manage_id)
    if (staff.is_salesman === 1) throw new Refusal('该员工已是业务员')
    staff.is_salesman = 1
    return done('添加成功')
  },
  salesmanDelete({ manage_id, target_manage_id }, call) {
    const { shop } = call
    const staff = findStaff(shop, manage_id)
    const heir = target_manage_id ? findStaff(shop, target_manage_id) : undefined
    if (heir && (heir === staff || heir.is_salesman !== 1 || heir.status !== 1)) throw new Refusal('请选择其他业务员')
    staff.is_salesman = -1
    for (const customer of shop.customers.filter((row) => row.manage_id === staff.manage_id)) {
      assignSalesman(shop, customer, heir?.manage_id ?? 0)
      if (heir) customer.department_id = heir.department_id
    }
    return done('删除成功')
  },
}

export const staffRoutes: ServerRoute[] = [
  ...workerRoutes,
  ...createRoutes(organisationApi, { ...organisation, ...withRight('system_worker', { workerInfo }) }),
  ...createRoutes(salesmanApi, { salesmanList, ...withRight('system_salesman', salesmen) }),
]

import * as organisationApi from '@/features/organiser/organisation.api'
import * as organiserApi from '@/features/organiser/organiser.api'
import * as salesmanApi from '@/features/organiser/salesman.api'
import type { Worker } from '@/features/organiser/organiser'
import { by, filterRows, search, treeOf, withBelow } from '../rest'
import { Answer, page, Refusal, serve, type Route } from '../serve'
import type { Shop, Staff } from '../world'

export const organiserRoutes: Route[] = [
  ...serve(organisationApi, {
    workerList(query, { shop }) {
      const rows = filterRows(shop.staff, query, {
        name: search('true_name', 'mobile', 'username'),
        type: () => true,
        is_salesman: (staff, only) => Number(only) !== 1 || staff.is_salesman === 1,
        department_id: (staff, id) => !Number(id) || withBelow(shop.departments, 'department_id', [Number(id)]).includes(staff.department_id),
        role_id: by('role_id'),
        status: by('status'),
      })
      return new Answer(page(rows, query).list.map((staff) => workerOf(shop, staff)), { count: rows.length })
    },
    workerInfo({ manage_id }, { shop }) {
      const staff = shop.staff.find((row) => row.manage_id === Number(manage_id))
      if (!staff) throw new Refusal('员工不存在')
      return workerOf(shop, staff)
    },
    departmentList: (_, { shop }) => treeOf(shop.departments, 'department_id'),
    roleList: (_, { shop }) => shop.roles.map(({ role_id, name }) => ({ role_id, name })),
    MoneyInfo: (_, { shop }) => shop.moneyInfo,
  }),
  ...serve(salesmanApi, {
    salesmanList({ search: text = '', ...query }, { shop }) {
      const rows = shop.staff.filter((staff) => staff.is_salesman === 1 && staff.status === 1 && search('true_name', 'mobile')(staff, text))
      const { list, count } = page(rows, Number(query.page) === -1 ? {} : query)
      return new Answer(list.map(({ manage_id, true_name, mobile }) => ({ manage_id, true_name, mobile })), { count })
    },
  }),
  ...serve(organiserApi, {
    getCarryList(query, { shop }) {
      const rows = filterRows(shop.carries, query, {
        keywords: search('carry_name', 'carry_contact', 'carry_mobile'),
        province_id: by('province_id'),
        city_id: by('city_id'),
        district_id: by('district_id'),
        // The names only go along with their codes.
        province: () => true,
        city: () => true,
        district: () => true,
        status: by('status'),
      })
      return new Answer(page(rows, query).list, { count: rows.length })
    },
  }),
]

function workerOf(shop: Shop, record: Staff): Worker {
  const { password: _, ...staff } = record
  return {
    ...staff,
    role_name: shop.roles.find((role) => role.role_id === staff.role_id)?.name ?? '',
    department_name: shop.departments.find((row) => row.department_id === staff.department_id)?.name ?? '',
  }
}

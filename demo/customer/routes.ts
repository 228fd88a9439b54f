import * as customerApi from '@/features/customer/customer.api'
import { creditState, periodState, type LimitState } from '@/features/customer/customer'
import { compare, isZero } from '@/common/money'
import { by, filterRows, search } from '../filters'
import { isBelow, treeOf } from '../trees'
import { Answer, createRoutes, done, needRow, page, Refusal, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import { SALES } from '../session/rights'
import { assignSalesman, visitOfTask } from '../visit/records'
import { customerAccountRoutes } from './accounts'
import { formRoutes } from './forms'
import { customerGoodsRoutes } from './goods'
import { activityRoutes } from './activity'
import { customerOf, daysOwed, findCustomer } from './records'
import type { StoredCustomer } from './tables'

type OwnApi = Omit<
  typeof customerApi,
  keyof (typeof formRoutes & typeof customerAccountRoutes & typeof activityRoutes & typeof customerGoodsRoutes)
>

const { customerList, customerInfo, customerLevelList, markList, areaList, fieldWholesaler, ...changes }: Handlers<OwnApi> = {
  customerList(query, call) {
    const { shop } = call
    const rows = filterRows(
      shop.customers.filter((row) => !row.is_deleted),
      query,
      {
        search: search('name', 'contact_name', 'mobile', 'remark_sn'),
        level_id: by('level_id'),
        type: by('type'),
        status: by('status'),
        business_area_id: (row, ids) => isBelow(shop.businessAreas, 'business_area_id', ids, row.business_area_id),
        pay_status: by('pay_status'),
        mark: (row, marks) => row.mark_id.some((id) => [marks].flat().map(Number).includes(id)),
        department_id: (row, ids) => isBelow(shop.departments, 'department_id', ids, row.department_id),
        manage_id: by('manage_id'),
        recommend_type: (row, type) => row.recommend_type === Number(type),
        recommend_id: by('recommend_id'),
        payment_days: (row, kind) => {
          const limits = [
            0,
            compare(row.credit_money, 0) <= 0 && !row.finance_period,
            row.finance_period > 0,
            compare(row.credit_money, 0) > 0,
          ]
          return !Number(kind) || Boolean(limits[Number(kind)])
        },
        credit_money: (row, state) => isState(creditState(row), state),
        finance_period_order: (row, state) => isState(periodState({ ...row, diff_days: daysOwed(row, call) }), state),
        wholesaler_account_id: (row, id) =>
          shop.customerAccounts.some(
            (account) => account.wholesaler_account_id === Number(id) && account.wholesaler_id === row.wholesaler_id,
          ),
        has_location: (row, only) => Number(only) !== 1 || Boolean(row.latitude && row.longitude),
        active_status: (row, state) => !Number(state) || (row.last_login ? 1 : -1) === Number(state),
      },
    )
    return page(rows, query, (row) => customerOf(row, call))
  },
  customerInfo: ({ wholesaler_id }, call) => customerOf(findCustomer(call.shop, wholesaler_id), call),
  customerDelete({ wholesaler_id }, call) {
    const leaving = [wholesaler_id].flat().map((id) => findCustomer(call.shop, id))
    const { shop } = call
    for (const row of leaving) {
      if (!isZero(row.use_credit_money)) throw new Refusal(`${row.name}尚有欠款，不能删除`)
      if (!isZero(row.advance) || !isZero(row.cash_back)) throw new Refusal(`${row.name}的账户尚有余额，不能删除`)
      const isOpen = ({ wholesaler_id: id, status }: { wholesaler_id: number; status: number }) =>
        id === row.wholesaler_id && status > 0 && status < 50
      if (shop.orders.some(isOpen) || shop.returns.some(isOpen)) throw new Refusal(`${row.name}有未完成的单据，不能删除`)
    }
    // The record is only marked as deleted, because the customer's documents still refer to it.
    for (const row of leaving) Object.assign(row, { is_deleted: true, status: -1, user_name: '' })
    const ids = leaving.map((row) => row.wholesaler_id)
    shop.customerAccounts = shop.customerAccounts.filter((row) => !ids.includes(row.wholesaler_id))
    shop.visitTasks = shop.visitTasks.filter((row) => !ids.includes(row.wholesaler_id) || visitOfTask(shop, row))
    return done('删除成功')
  },
  customerLevelList: (_, { shop }) => shop.customerLevels,
  markList: (_, { shop }) => shop.customerMarks,
  areaList: (_, { shop }) => treeOf(shop.businessAreas, 'business_area_id'),
  fieldWholesaler: (_, { shop }) => shop.customerFields,

  batchSetManager({ wholesaler_ids, department_id, manage_id }, call) {
    needRow(call.shop.staff, 'manage_id', manage_id, '业务员不存在')
    const answer = change(call, wholesaler_ids, { department_id })
    for (const id of wholesaler_ids) assignSalesman(call.shop, findCustomer(call.shop, id), manage_id)
    return answer
  },
  batchSetArea({ wholesaler_id, business_area_id }, call) {
    needRow(call.shop.businessAreas, 'business_area_id', business_area_id, '业务区域不存在')
    return change(call, wholesaler_id, { business_area_id })
  },
  batchSetLevel({ wholesaler_id, level_id }, call) {
    needRow(call.shop.customerLevels, 'level_id', level_id, '客户等级不存在')
    return change(call, wholesaler_id, { level_id })
  },
  batchSetPayStatus({ wholesaler_id, pay_status }, call) {
    if (![1, 2, 3].includes(pay_status)) throw new Refusal('结算方式不存在')
    return change(call, wholesaler_id, { pay_status })
  },
  batchSetType({ wholesaler_id, type }, call) {
    if (![1, 2].includes(type)) throw new Refusal('客户类型不存在')
    return change(call, wholesaler_id, { type })
  },
  batchSetMark({ wholesaler_id, mark_id }, call) {
    mark_id.forEach((id) => needRow(call.shop.customerMarks, 'wholesaler_mark_id', id, '客户标签不存在'))
    return change(call, wholesaler_id, { mark_id })
  },
}

export const customerRoutes: ServerRoute[] = createRoutes(customerApi, {
  customerLevelList,
  markList,
  areaList,
  fieldWholesaler,
  // Staff who review registrations need the list, too: they look up the customer who recommended the new one.
  ...withRight([...SALES, 'wholesaler_register'], { customerList }),
  ...withRight(SALES, { customerInfo }),
  ...withRight('wholesaler_list', changes),
  ...formRoutes,
  ...customerAccountRoutes,
  ...activityRoutes,
  ...customerGoodsRoutes,
})

/** Changes all of these customers or none: an unknown id is refused before anything is written. */
function change(call: Call, ids: number[], fields: Partial<StoredCustomer>): Answer<null> {
  if (!ids.length) throw new Refusal('请选择客户')
  ids.map((id) => findCustomer(call.shop, id)).forEach((row) => Object.assign(row, fields))
  return done('设置成功')
}

/** `asked`: 1 = within the limit, 2 = near it, 3 = beyond it */
const isState = (state: LimitState, asked: unknown) => !Number(asked) || Number(asked) === { none: 1, tip: 2, exceed: 3 }[state ?? 'none']

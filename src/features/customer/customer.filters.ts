import { choices } from '@/common/choices'
import { department, salesman } from '@/features/staff/staff.filters'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'
import { withAll } from '@/ui/options'
import { customerTypes, payStatusList, recommendTypeList } from './customer'
import { businessAreas, customerLevels, customerMarks } from './options'

export const area: DrawerFilter = { name: '业务区域', field: 'business_area_id', tree: businessAreas, inner: true }
export const customerLevel: DrawerFilter = { name: '客户等级', field: 'level_id', options: customerLevels }
export const customerMark: DrawerFilter = { name: '客户标签', field: 'mark', options: customerMarks, multiple: true }
export const customerName: DrawerFilter = {
  name: '客户名称',
  field: 'wholesaler_id',
  picker: 'pages/commonPage/selectCustomer/index',
}

export const customerFilterList: TopFilter[] = [
  { title: '客户等级', field: 'level_id', options: withAll(customerLevels) },
  { title: '客户类型', field: 'type', options: [{ label: '全部', value: 0 }, ...customerTypes] },
]

export const customerPopupFilterList: DrawerFilter[] = [
  { name: '客户状态', field: 'status', options: choices({ 全部: 0, 开通: 1, 冻结: -1 }) },
  area,
  { name: '结算方式', field: 'pay_status', options: payStatusList },
  customerMark,
  department,
  salesman,
  { name: '推荐人', field: 'recommend_type', options: recommendTypeList },
  {
    name: '推荐客户',
    field: 'recommend_id',
    dependsOn: 'recommend_type',
    when: 1,
    picker: 'pages/customer/select-customer/index',
  },
  {
    name: '推荐员工',
    field: 'recommend_id',
    dependsOn: 'recommend_type',
    when: 2,
    picker: 'pages/commonPage/selectManage/index',
    query: { type: 'salesman' },
  },
  { name: '客户账期', field: 'payment_days', options: choices({ 全部: 0, 无: 1, 时间账期: 2, 授信额度: 3 }) },
  { name: '授信额度', field: 'credit_money', options: choices({ 全部: 0, 正常: 1, 授信额度提醒: 2, 授信额度超出: 3 }) },
  { name: '时间账期', field: 'finance_period_order', options: choices({ 全部: 0, 正常: 1, 时间账期提醒: 2, 时间账期逾期: 3 }) },
  {
    name: '子账号',
    field: 'wholesaler_account_id',
    picker: 'pages/commonPage/selectAccount/index',
  },
  { name: '激活状态', field: 'active_status', options: choices({ 全部: 0, 未激活: -1, 已激活: 1 }) },
]

import { compare, money } from '@/common/money'
import type * as customerApi from '@/features/customer/customer.api'
import { contactNotes, finances, type EditedCustomer } from '@/features/customer/customer'
import { customerFormOf } from '@/features/customer/form/formOf'
import { receiverOf } from '@/features/order/address/address'
import { valuesOf } from '@/features/fields/field'
import { keepAddress } from '../order/addresses'
import { filterRows, search } from '../filters'
import { Answer, done, needRow, page, Refusal, withRight, type Call, type Handlers } from '../handlers'
import { nextId, type Shop } from '../world'
import { assignSalesman } from '../visit/records'
import { refuseTakenUserName } from './accounts'
import { hashPassword } from './password'
import { blankCustomer, findCustomer } from './records'
import type { StoredCustomer } from './tables'

type FormApi = Pick<
  typeof customerApi,
  | 'customerCreate'
  | 'customerEdit'
  | 'getCustomerSn'
  | 'customerFastAdd'
  | 'customerRegister'
  | 'customerRegisterInfo'
  | 'registerAgree'
  | 'registerReject'
>

const { customerEdit, customerRegister, customerRegisterInfo, registerAgree, registerReject, ...entry }: Handlers<FormApi> = {
  getCustomerSn: (_, { shop }) => nextSn(shop),
  customerCreate({ password = '', ...form }, call) {
    if (!password) throw new Refusal('请输入密码')
    add(call, form, hashPassword(password))
    return done('添加成功')
  },
  customerEdit({ wholesaler_id, ...form }, call) {
    const customer = findCustomer(call.shop, wholesaler_id)
    writeCustomer(call, customer, form)
    return done('修改成功')
  },
  customerFastAdd({ name, contact_name, user_name }, call) {
    const { shop, staff } = call
    if (!/^1\d{10}$/.test(user_name)) throw new Refusal('请输入正确的手机号')
    const { level_id, business_area_id } = blankCustomer(shop)
    const own = { department_id: staff.department_id, manage_id: staff.manage_id, level_id, business_area_id }
    const { wholesaler_id } = add(
      call,
      { ...customerFormOf({}), ...own, wholesaler_sn: nextSn(shop), name, contact_name, mobile: user_name, user_name },
      '',
    )
    return new Answer(null, { msg: '添加成功', wholesaler_id })
  },

  customerRegister(query, call) {
    const rows = filterRows(call.shop.registrations, query, {
      status: (row, status) => row.status === Number(status),
      search: search('name', 'contact_name', 'mobile'),
    })
    return page(rows, query, (row) => ({ ...row, password: undefined }))
  },
  customerRegisterInfo({ wholesaler_register_id }, { shop }) {
    return { ...findRegistration(shop, wholesaler_register_id), password: undefined }
  },
  registerAgree({ wholesaler_register_id, mark, ...form }, call) {
    const registration = waiting(call, wholesaler_register_id)
    const login = registration.user_name ?? registration.mobile
    add(
      call,
      { ...form, mark_id: mark, user_name: login, wholesaler_sn: nextSn(call.shop), status: 1, type: 2 } as Form,
      registration.password,
    )
    registration.status = 2
    return done('审核成功')
  },
  registerReject({ wholesaler_register_id, remark }, call) {
    Object.assign(waiting(call, wholesaler_register_id), { status: 3, reject_remark: remark })
    return done('操作成功')
  },
}

/** Routes that add and edit customers, and review their registrations. */
export const formRoutes = {
  ...withRight('create_wholesaler', entry),
  ...withRight(['create_wholesaler', 'wholesaler_list'], { customerEdit }),
  ...withRight('wholesaler_register', { customerRegister, customerRegisterInfo, registerAgree, registerReject }),
}

const findRegistration = (shop: Shop, id: number) => needRow(shop.registrations, 'wholesaler_register_id', id, '注册申请不存在')

function waiting(call: Call, id: number) {
  const registration = findRegistration(call.shop, id)
  if (registration.status !== 1) throw new Refusal('该客户已审核，请刷新后重试')
  return registration
}

const nextSn = ({ customers }: Shop) =>
  `KH${String(Math.max(0, ...customers.map((row) => Number(/^KH(\d+)$/.exec(row.wholesaler_sn)?.[1] ?? 0))) + 1).padStart(6, '0')}`

type Form = Omit<EditedCustomer, 'password'>

function add(call: Call, form: Form, password: string): StoredCustomer {
  const { shop, world, now } = call
  const customer = { ...blankCustomer(shop), wholesaler_id: nextId(world), created: now, password } as StoredCustomer
  writeCustomer(call, customer, form)
  shop.customers.unshift(customer)
  return customer
}

const TEXTS: (keyof Form)[] = [
  'contact_name',
  'mobile',
  'address',
  'province',
  'city',
  'district',
  ...(Object.keys({ ...contactNotes, ...finances }) as (keyof Form)[]),
]
const CODES = ['province_id', 'city_id', 'district_id', 'latitude', 'longitude', 'recommend_id'] as const

/** Writes the fields that a form may change. What the customer owes isn't among them: it follows from the documents. */
function writeCustomer(call: Call, customer: StoredCustomer, form: Form): void {
  const { shop } = call
  const user_name = String(form.user_name ?? '').trim()
  const wholesaler_sn = String(form.wholesaler_sn ?? '').trim()
  if (!form.mobile) throw new Refusal('请输入手机号')
  if (!user_name) throw new Refusal('请输入登录账号')
  if (!wholesaler_sn) throw new Refusal('请输入客户编号')
  refuseTakenUserName(shop, user_name, customer)
  if (shop.customers.some((row) => row !== customer && row.wholesaler_sn === wholesaler_sn)) throw new Refusal('客户编号已存在')
  needRow(shop.customerLevels, 'level_id', form.level_id, '请选择客户等级')
  needRow(shop.departments, 'department_id', form.department_id, '请选择所属部门')
  needRow(shop.businessAreas, 'business_area_id', form.business_area_id, '请选择业务区域')
  if (form.manage_id) needRow(shop.staff, 'manage_id', form.manage_id, '业务员不存在')
  const [credit_money, credit_tip_money] = [money(form.credit_money), money(form.credit_tip_money)]
  const [finance_period, finance_tip_period] = [Number(form.finance_period), Number(form.finance_tip_period)]
  if (compare(credit_money, 0) < 0 || compare(credit_tip_money, credit_money) > 0) throw new Refusal('提醒金额需填写≤信用额度的数值')
  if (!(finance_period >= 0) || !(finance_tip_period <= finance_period)) throw new Refusal('提醒时间需填写≤账期时间的数值')

  assignSalesman(shop, customer, Number(form.manage_id) || 0)
  const addressOf = () => receiverOf({ ...customer, name: customer.contact_name || customer.name })
  const before = JSON.stringify(addressOf())
  const pick = <K extends keyof Form>(keys: readonly K[], given: (value: Form[K]) => unknown) =>
    Object.fromEntries(keys.map((key) => [key, given(form[key])]))
  Object.assign(
    customer,
    pick(TEXTS, (text) => String(text ?? '').trim()),
    pick(CODES, (code) => (Number(code) ? Number(code) : '')),
    {
      name: [form.name, form.contact_name, form.mobile].map((text) => String(text ?? '').trim()).find(Boolean),
      user_name,
      wholesaler_sn,
      remark_sn: form.remark_sn || null,
      status: form.status === -1 ? -1 : 1,
      type: form.type === 1 ? 1 : 2,
      level_id: Number(form.level_id),
      department_id: Number(form.department_id),
      business_area_id: Number(form.business_area_id),
      pay_status: ([1, 2, 3] as const).find((status) => status === form.pay_status) ?? 1,
      recommend_type: form.recommend_type ?? 0,
      mark_id: (form.mark_id ?? []).map(Number),
      images: (form.images ?? []).slice(0, 6),
      field_list: valuesOf(form.field_list),
      credit_money,
      credit_tip_money,
      finance_period,
      finance_tip_period,
    },
  )
  // The default address may have been changed elsewhere, so it is only overwritten if this form changed the customer's address.
  const isMoved = JSON.stringify(addressOf()) !== before
  if (isMoved && form.sync_wholesaler_address === 1 && customer.province_id && customer.address)
    keepAddress(call, customer.wholesaler_id, addressOf())
}

import { pick } from '@/common/pick'
import type { StaffRecord, StaffRow } from '@/features/staff/staff'
import * as workerApi from '@/features/staff/worker.api'
import type { NewStaff, StaffForm, StaffLog } from '@/features/staff/worker.api'
import {
  barePage,
  createRoutes,
  done,
  hasRight,
  needRight,
  needRow,
  page,
  Refusal,
  withRight,
  type Call,
  type Handlers,
  type ServerRoute,
} from '../handlers'
import { localTime, nextId, type Shop, type Staff, type World } from '../world'
import { DEFAULT_SCOPES, findExcess, readScopes, shownScopes } from './scopes'
import { bindMobileNumber, checkSms, setPassword, signOut } from '../session/session'

export interface StaffTables {
  /** the newest first */
  logins: (StaffLog & { manage_id: number })[]
}

export const findStaff = (shop: Shop, manage_id: unknown): Staff => needRow(shop.staff, 'manage_id', manage_id, '员工不存在')

const customersOf = (shop: Shop, { manage_id }: Pick<Staff, 'manage_id'>) =>
  shop.customers.filter((row) => row.manage_id === manage_id && !row.is_deleted)

const SHOWN = [
  'manage_id',
  'type',
  'username',
  'true_name',
  'mobile',
  'is_bind_mobile',
  'is_salesman',
  'is_admin',
  'is_manager',
  'role_id',
  'department_id',
  'status',
] as const

/** Returns a staff member as lists show them. */
export const workerOf = (shop: Shop, staff: Staff): StaffRow => ({
  ...pick(SHOWN, staff),
  role_name: shop.roles.find((role) => role.role_id === staff.role_id)?.name ?? '',
  department_name: shop.departments.find((row) => row.department_id === staff.department_id)?.name ?? '',
})

/** Returns a staff member with everything that their own pages show. */
export function staffRecord(call: Call, manage_id: unknown): StaffRecord {
  const { shop } = call
  const staff = findStaff(shop, manage_id)
  const scopes = shownScopes(shop, staff)
  const warehouses = (ids: number[]) =>
    shop.warehouses.filter((row) => ids.includes(row.warehouse_id)).map(({ warehouse_id, name }) => ({ warehouse_id, name }))
  return {
    ...workerOf(shop, staff),
    ...scopes,
    email: staff.email ?? '',
    qq: staff.qq ?? '',
    weixin_num: staff.weixin_num ?? '',
    order_ids: '',
    warehouse_ids_name: warehouses(scopes.warehouse_ids),
    carry_list: shop.carries
      .filter((row) => scopes.carry_id.includes(row.carry_id))
      .map(({ carry_id, carry_name }) => ({ carry_id, carry_name })),
    split_warehouse_list: warehouses(scopes.split_warehouse_id),
    split_supplier_list: shop.suppliers
      .filter((row) => scopes.split_supplier_id.includes(row.supplier_id))
      .map(({ supplier_id, supplier_name }) => ({ supplier_id, supplier_name })),
  }
}

/**
 * Checks a form and returns the fields that it may change. The staff member's type
 * and password, and whether the number is bound, aren't among them.
 */
function writableFields(call: Call, form: NewStaff | StaffForm, own?: Staff) {
  const { world, shop } = call
  const { role_id, true_name, username, mobile, department_id, is_manager, is_admin, status, email, qq, weixin_num } = form
  if (own?.type !== 1 && !shop.roles.some((row) => row.role_id === role_id)) throw new Refusal('请选择角色')
  if (own?.role_id !== role_id && isAbove(call, role_id)) throw new Refusal('不能分配超出自己权限的角色')
  if (!true_name.trim()) throw new Refusal('请输入员工姓名')
  if (!username.trim()) throw new Refusal('请输入登录账号')
  if (world.shops.some(({ staff }) => staff.some((row) => row !== own && row.username === username.trim())))
    throw new Refusal('登录账号已存在')
  needRow(shop.departments, 'department_id', department_id, '请选择部门')
  return {
    role_id,
    true_name: true_name.trim(),
    username: username.trim(),
    mobile,
    department_id,
    is_manager,
    is_admin,
    status,
    email,
    qq,
    weixin_num,
    scopes: readScopes(call, form, own),
  }
}

/** Whether a role has rights that the user lacks. The user must not get them by assigning the role, or by taking over an account. */
const isAbove = (call: Call, role_id: number) =>
  call.shop.roles.some((role) => role.role_id === role_id && role.purview.some((right) => !hasRight(call, right)))

/**
 * Returns the staff member whose account is to be changed. Unless it is the user's own, refuses the account
 * of the super administrator, and those of staff who have more rights than the user or may handle more.
 */
function accountOf(call: Call, manage_id: unknown): Staff {
  const own = findStaff(call.shop, manage_id)
  const isOther = own.manage_id !== call.staff.manage_id
  if (isOther && (own.type === 1 || isAbove(call, own.role_id) || findExcess(own, call.staff)))
    throw new Refusal('不能修改权限超出自己的员工账号')
  return own
}

const { bindMobile, checkMobile, ...others }: Handlers<typeof workerApi> = {
  addWorker(form, call) {
    const staff: Staff = {
      ...writableFields(call, form),
      manage_id: nextId(call.world),
      type: 2,
      password: '',
      is_bind_mobile: -1,
      is_salesman: -1,
    }
    setPassword(staff, form.password, form.password)
    call.shop.staff.push(staff)
    return done('新增成功')
  },
  editWorker(form, call) {
    const staff = findStaff(call.shop, form.manage_id)
    const { role_id, username, status, ...others } = writableFields(call, form, staff)
    // A bound mobile number can't be changed here: that takes an SMS code (`bindMobile`).
    const mobile = staff.is_bind_mobile === 1 ? staff.mobile : others.mobile
    const isSame = mobile === staff.mobile && username === staff.username && status === staff.status
    const losesRights = staff.type === 2 && (role_id !== staff.role_id || findExcess(staff, { type: 2, scopes: others.scopes }))
    if (!isSame || losesRights) accountOf(call, staff.manage_id)
    Object.assign(staff, others, { mobile, ...(staff.type === 2 && { role_id, username, status }) })
    if (staff.status === 1) return done('修改成功')
    signOut(call.world, staff)
    const count = customersOf(call.shop, staff).length
    return done(count ? `修改成功，请在业务员管理中转移他的${count}个客户` : '修改成功')
  },
  bindMobile({ manage_id, mobile, code }, call) {
    if (manage_id !== call.staff.manage_id) needRight(call, 'system_worker')
    bindMobileNumber(call.world, accountOf(call, manage_id), mobile, code)
    return done('绑定成功')
  },
  cancelBindMobile({ manage_id }, call) {
    accountOf(call, manage_id).is_bind_mobile = -1
    return done('解绑成功')
  },
  workerPassword({ manage_id, new_password, confirm_password }, call) {
    const staff = accountOf(call, manage_id)
    setPassword(staff, new_password, confirm_password)
    signOut(call.world, staff, call.token)
    return done('重置成功')
  },
  checkMobile({ code }, { world, staff }) {
    checkSms(world, staff.mobile, code)
    staff.is_check_mobile = 1
    return done('验证成功')
  },
  loginLog({ manage_id, ...query }, call) {
    return page(
      call.shop.logins.filter((row) => row.manage_id === Number(manage_id)),
      query,
    )
  },
  operationList({ manage_id, ...query }, call) {
    const { shop } = call
    const own = shop.logs.filter((row) => row.manage_id === Number(manage_id)).reverse()
    return barePage(own, query, ({ created, remark }) => {
      const { address = '', ip = '' } = shop.logins.find((row) => row.manage_id === Number(manage_id) && row.created <= created) ?? {}
      return { created, name: remark, address, ip }
    })
  },
}
export const workerRoutes: ServerRoute[] = createRoutes(workerApi, { ...withRight('system_worker', others), bindMobile, checkMobile })

/** Seeds the sign-in log, and limits one salesman to two warehouses and two pick-up points. */
export function seedWorkers(world: World): void {
  for (const shop of world.shops) {
    const days = Array.from({ length: 24 }, (_, ago) => ago).filter((ago) => ago % 7 < 6)
    const at = (ago: number, number: number) => localTime(new Date(Date.now() - ago * 86_400_000 - (number * 37 + ago * 11) * 60_000))
    shop.logins = shop.staff
      .flatMap(({ manage_id, role_id }, number) =>
        days.map((ago): StaffTables['logins'][number] => ({
          manage_id,
          created: at(ago + 1, number),
          address: role_id === 4 ? '湖南省长沙市雨花区' : '湖南省长沙市岳麓区',
          ip: `113.246.${10 + number}.${20 + (ago % 3)}`,
        })),
      )
      .sort((a, b) => b.created.localeCompare(a.created))
    const [one, two] = shop.warehouses
    const part = shop.staff.find((row) => row.username === 'sales8')
    if (part) {
      const salesman = shop.roles.find((role) => role.role_id === part.role_id)!
      part.role_id = nextId(world)
      shop.roles.push({
        ...salesman,
        role_id: part.role_id,
        name: '仓配专员',
        home_data: [...salesman.home_data, 'stock_related'],
        purview: [
          ...salesman.purview,
          'invoice_manage_list',
          'verification_center',
          'stock_inventory',
          'stock_putinstorage',
          'stock_putoutstorage',
        ],
      })
      part.scopes = {
        ...DEFAULT_SCOPES,
        warehouse_status: 0,
        warehouse_ids: [one.warehouse_id, two.warehouse_id],
        carry_verification_type: 2,
        carry_id: shop.carries.slice(2, 4).map((row) => row.carry_id),
        split_type_id: [1, 3],
      }
    }
  }
}

import type { Scopes, StaffRecord } from './staff'
import { workerInfo } from './organisation.api'
import { addWorker, editWorker } from './worker.api'
import { isPassword, PASSWORD_RULE } from '@/features/session/rules'
import { useUserStore } from '@/features/session/user.store'
import { useRecord } from '@/ui/record'

/** A staff member as the form edits it. '' = nothing is chosen yet. */
export type StaffEntry = Omit<StaffRecord, 'role_id' | 'department_id'> & {
  role_id: number | ''
  department_id: number | ''
  password: string
}

const blank = (): StaffEntry => ({
  ...({} as Pick<StaffRecord, 'manage_id' | 'type' | 'is_salesman'>),
  role_id: '',
  role_name: '',
  true_name: '',
  mobile: '',
  is_bind_mobile: -1,
  username: '',
  password: '',
  department_id: '',
  department_name: '',
  is_manager: -1,
  is_admin: -1,
  status: 1,
  email: '',
  qq: '',
  weixin_num: '',
  warehouse_status: 1,
  warehouse_ids: [],
  warehouse_ids_name: [],
  carry_verification_type: 3,
  carry_id: [],
  carry_list: [],
  order_ids: '',
  split_warehouse_id: [],
  split_warehouse_list: [],
  split_supplier_id: [],
  split_supplier_list: [],
  split_brand_id: [],
  split_category_id: [],
  split_type_id: [],
})

const ALL_WAREHOUSES = 0

const LISTS = [
  'warehouse_ids',
  'carry_id',
  'split_warehouse_id',
  'split_supplier_id',
  'split_brand_id',
  'split_category_id',
  'split_type_id',
] as const satisfies (keyof Scopes)[]

/** Loads a staff record. The server sends some ids as strings, so they are converted to numbers. */
export async function loadStaff(manage_id: number): Promise<StaffRecord> {
  const { data } = await workerInfo({ manage_id })
  const lists = Object.fromEntries(LISTS.map((name) => [name, data[name].map(Number)]))
  return { ...data, ...lists }
}

/** The form of a staff member, or of a new one without an id. With `done` it calls that after saving, instead of going back. */
export function useStaffForm(manage_id?: number, done?: () => void) {
  const user = useUserStore()
  const record = useRecord<StaffEntry>('staff', {
    isNew: !manage_id,
    load: async () => (manage_id ? { ...(await loadStaff(manage_id)), password: '' } : blank()),
    check({ role_id, true_name, username, password, department_id }) {
      if (role_id === '') return { field: 'role_id', message: '请选择角色' }
      if (!true_name.trim()) return { field: 'true_name', message: '请输入员工姓名' }
      if (!username.trim()) return { field: 'username', message: '请输入登录账号' }
      if (!manage_id && !isPassword(password)) return { field: 'password', message: PASSWORD_RULE }
      if (!department_id) return { field: 'department_id', message: '请选择部门' }
    },
    async save({
      role_name: _role,
      department_name: _department,
      split_warehouse_list: _warehouses,
      split_supplier_list: _suppliers,
      password,
      ...form
    }) {
      const warehouse_ids = form.warehouse_status === 0 ? form.warehouse_ids.filter((id) => id !== ALL_WAREHOUSES) : form.warehouse_ids
      const staff = { ...form, warehouse_ids, role_id: Number(form.role_id), department_id: Number(form.department_id) }
      if (manage_id) {
        const reply = await editWorker(staff)
        // Other pages show the name of the signed-in user, too.
        if (manage_id === user.manageInfo.info?.manage_id) void user.getManageInfo().catch(() => {})
        return reply
      }
      const { warehouse_ids_name: _names, carry_list: _points, ...own } = staff
      return addWorker({ ...own, password, warehouse_ids: own.warehouse_status === 1 ? [ALL_WAREHOUSES] : warehouse_ids })
    },
    done,
  })

  /** Loads the mobile number again after it was bound or unbound, which the server saves at once. Other changes in the form are kept. */
  async function reloadMobile(): Promise<void> {
    const { mobile, is_bind_mobile } = await loadStaff(manage_id!)
    record.fill({ mobile, is_bind_mobile })
    await record.refresh()
  }

  return { record, reloadMobile }
}

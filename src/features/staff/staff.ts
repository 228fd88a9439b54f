import type { Carry } from '@/features/place/place'

/** A staff member as shown in lists and pickers. */
export interface StaffRow {
  manage_id: number
  /** 1 = super administrator, 2 = staff member */
  type: 1 | 2
  username: string
  true_name: string
  mobile: string
  is_bind_mobile: 1 | -1
  is_salesman: 1 | -1
  is_admin: 1 | -1
  /** 1 = head of the department */
  is_manager: 1 | -1
  role_id: number
  role_name: string
  department_id: number
  department_name: string
  /** 1 = in use, -1 = disabled */
  status: 1 | -1
}

/** What a staff member may handle. */
export interface Scopes {
  /** 1 = all warehouses, 0 = those of `warehouse_ids`, -1 = none */
  warehouse_status: 1 | 0 | -1
  /** [0] = all warehouses */
  warehouse_ids: number[]
  /** may hand out orders at: 1 = all pick-up points, 2 = those in `carry_id`, 3 = none */
  carry_verification_type: 1 | 2 | 3
  carry_id: number[]
  /** the shipping bills that the staff member may handle, for each type by which orders can be split */
  split_warehouse_id: number[]
  split_supplier_id: number[]
  split_brand_id: number[]
  split_category_id: number[]
  split_type_id: number[]
}

/** All that is known of a staff member. */
export interface StaffRecord extends StaffRow, Scopes {
  email: string
  qq: string
  weixin_num: string
  warehouse_ids_name: { warehouse_id: number; name: string }[]
  carry_list: Pick<Carry, 'carry_id' | 'carry_name'>[]
  split_warehouse_list: { warehouse_id: number; name: string }[]
  split_supplier_list: { supplier_id: number; supplier_name: string }[]
  /** Sent back to the server unchanged. The app doesn't use it. */
  order_ids: number[] | ''
}

export interface Department {
  department_id: number
  name: string
  parent_id: number
  children?: Department[]
}

export interface Role {
  role_id: number
  name: string
}

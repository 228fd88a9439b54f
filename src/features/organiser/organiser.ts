/** A staff member as lists and pickers show him. */
export interface Worker {
  manage_id: number
  /** 1 super administrator, 2 staff member */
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
  /** 1 in use, -1 disabled */
  status: 1 | -1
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

/** A place where customers collect their orders themselves. */
export interface Carry {
  carry_id: number
  carry_name: string
  carry_contact: string
  carry_mobile: string
  province_id: number
  province_name: string
  city_id: number
  city_name: string
  district_id: number
  district_name: string
  address: string
  /** GCJ-02 */
  latitude: number
  longitude: number
  /** 1 in use, -1 disabled */
  status: 1 | -1
}

/** A province, city and district with their codes; '' where none is chosen. */
export interface RegionChoice {
  province_id: number | ''
  province: string
  city_id: number | ''
  city: string
  district_id: number | ''
  district: string
}

/** What of the customers' money the shop watches. */
export interface MoneySettings {
  /** 1 = credit limits count */
  is_credit_money: number
  /** 1 = payment periods count */
  finance_period_status: number
  /** -1 = no orders from customers beyond their limit or period */
  out_finance_period_order: number
}


/** The signed-in staff member with their shop and rights. */
export interface ManageInfo {
  info: StaffInfo
  shop: ShopInfo
  /** Staff without a role see no groups and no to-do tiles. */
  role?: { home_data: string[]; todo?: string[] }
  menu?: MenuNode[]
  admin_info?: { admin_mobile: string }
}

export interface StaffInfo {
  manage_id: number
  shop_id: number
  /** 1 = super administrator, 2 = staff member */
  type: 1 | 2
  username: string
  true_name: string
  mobile: string
  is_salesman: 1 | -1
  is_admin: 1 | -1
  /** 1 = head of the department */
  is_manager: 1 | -1
  /** 1 = bound, -1 = not bound */
  is_bind_mobile: 1 | -1
  is_check_mobile: 1 | -1
  avatar?: string
  department_id?: number
  department_name?: string
  role_name?: string
  email?: string
  qq?: string
  weixin_num?: string
}

export interface ShopInfo {
  shop_id: number
  shop_name: string
  shop_logo: string
  admin_mobile: string
  /** 1 = goods carry batch numbers and dates */
  is_stock_batch_status: number
  /** 2 = purchases take the last purchase price when there is one */
  purchase_price_type: number
  /** 1 = more goods may go out than are in stock */
  exceed_inventory_stockout: number
  is_discount: number
  is_invoice: number
  /** 1 = protected actions ask for an SMS code */
  security_export: number
  /** 1 = custom fields on */
  field_open_status: number
  /** decimals of quantities: 0, 1 or 2 */
  item_num_accuracy: number
  order_split_status: number
  /** the split types in use, "1" to "5" */
  order_split_type: string[]
  order_merge_status: number
  custom_split_name: string
  order_edit_price: number
  order_receipt_sign: number
  ship_show_price: number
  is_stock_status: number
  weight_unit: string
  sms_number: number
}

export interface MenuNode extends Right {
  children?: MenuNode[]
}

export interface Right {
  purview_tag: string
  admin_menu_id: number
  icon: string
  is_show: number
  name: string
  parent_id: number
}

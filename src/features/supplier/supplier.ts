import { choices } from '@/common/choices'
import type { SupplierForm, SupplierRecord } from './supplier.api'

export const blankSupplier = (): SupplierForm => ({
  supplier_name: '',
  supplier_sn: '',
  contact_name: '',
  mobile: '',
  phone: '',
  email: '',
  address: '',
  status: 1,
  remark: '',
  account_name: '',
  bank_name: '',
  bank_account: '',
  invoice_title: '',
  taxpayer_number: '',
  area: '',
  joint_status: -1,
  user_name: '',
  password: '',
  delivery_mode: 1,
  warehouse_id: '',
  item_purview: 1,
  show_wholesaler_mode: 1,
  show_wholesaler_info: [],
  edit_level_price: 1,
  sorting_mode: 1,
  supplier_sorting: -1,
  ship_print_template_id: '',
  stock_print_template_id: '',
})

/** What a supplier with a login may do and see. */
export const jointOptions = {
  delivery_mode: choices<SupplierForm['delivery_mode']>({ 集配模式: 1, 自配模式: 2 }),
  item_purview: choices<SupplierForm['item_purview']>({ 编辑商品: 1, 编辑商品及新增商品: 2, 无商品管理权限: -1 }),
  show_wholesaler_mode: choices<SupplierForm['show_wholesaler_mode']>({ 与供应商设置一致: 1, 独立配置: 2 }),
  edit_level_price: choices<SupplierForm['edit_level_price']>({ 可设置: 1, 不可设置: -1 }),
  sorting_mode: choices<SupplierForm['sorting_mode']>({ 与供应商设置一致: 1, 独立配置: 2 }),
}
export const wholesalerInfo = choices({ 客户名称: 1, 联系人: 2, 客户地址: 3, 客户电话: 4 })

const labelOf = (supplier: SupplierRecord, field: keyof typeof jointOptions) =>
  jointOptions[field].find(({ value }) => value === supplier[field])?.label

type Fact = readonly [label: string, text: string | undefined]

export const contactFacts = ({ phone, email, address, remark }: SupplierRecord): Fact[] => [
  ['座机', phone],
  ['邮箱', email],
  ['地址', address],
  ['备注', remark],
]

export const jointFacts = (row: SupplierRecord): Fact[] => [
  ['供应商联营', row.joint_status === 1 ? '已开启' : '已关闭'],
  ...(row.joint_status === 1
    ? ([
        ['登录账号', row.user_name],
        ['送货模式', labelOf(row, 'delivery_mode')],
        ['发货仓库', row.warehouse_name],
        ['管理商品权限', labelOf(row, 'item_purview')],
        ['客户信息显示', labelOf(row, 'show_wholesaler_mode')],
        ['商品客户等级价格', labelOf(row, 'edit_level_price')],
        ['供应商分拣', labelOf(row, 'sorting_mode')],
        ['发货单模版', row.ship_print_template_name],
        ['发货出库单', row.stock_print_template_name],
      ] as const)
    : []),
]

export const financeFacts = (row: SupplierRecord): Fact[] => [
  ['开户名称', row.account_name],
  ['开户银行', row.bank_name],
  ['银行账号', row.bank_account],
  ['开票抬头', row.invoice_title],
  ['纳税人识别号', row.taxpayer_number],
  ['财务地址', row.area],
]

import type { Money } from '@/common/money'
import type { StoredScopes } from './staff/scopes'
import type { ShopInfo } from '@/features/session/session'
import type { AlertTables } from './alerts/alerts'
import type { ReturnTables } from './chargeback/tables'
import type { CustomerTables } from './customer/tables'
import type { DeviceTables } from './devices/printouts'
import type { FinanceTables } from './finance/accounts'
import type { GoodsTables } from './goods/tables'
import type { OrderTables } from './order/tables'
import type { Remark } from './remarks'
import type { LogRow, StoredVoucher } from './ledger/documents'
import type { StoredBill, Posting } from './ledger/money'
import type { Batch, Hold, Stock, StockDoc } from './ledger/stock'
import type { MarketTables } from './market/campaigns'
import type { StoredFile } from './media/files'
import type { StoredTask } from './media/tasks'
import type { PlaceTables } from './place/tables'
import type { PriceTables } from './price/tables'
import type { ReceiptTables } from './print/receipts'
import type { PrintingTables } from './print/tables'
import type { PurchaseTables } from './purchase/tables'
import type { RetailTables } from './retail/tables'
import type { SettingsTables } from './settings/routes'
import type { SharedDocument } from './share/links'
import type { ShippingTables } from './shipping/tables'
import type { StaffTables } from './staff/workers'
import type { SortingTables } from './sorting/tables'
import type { PerformanceTables } from './statistics/performance'
import type { StockTables } from './stock/tables'
import type { SupplierTables } from './supplier/tables'
import type { VisitTables } from './visit/tables'

export interface Ledger {
  stockDocs: StockDoc[]
  /** what is set aside for documents, by their `refKey` */
  holds: Record<string, Hold[]>
  stock: Stock[]
  batches: Batch[]
  postings: Posting[]
  /** sums of the postings by partner, document and cause; `sumKeysOf` returns the keys */
  sums: Record<string, Money>
  bills: StoredBill[]
  logs: LogRow[]
  vouchers: StoredVoucher[]
}

/** All that the demo supplier knows: plain data, so that it can be kept in a file and copied for a test. */
export interface World extends DeviceTables {
  shops: Shop[]
  /** login token → staff member */
  sessions: Record<string, number>
  /** mobile → the SMS code sent last */
  sms: Record<string, string>
  /** captcha key → its answer */
  captchas: Record<string, string>
  /** bound device → its shop */
  devices: Record<string, number>
  lastId: number
  /** uploaded pictures and videos, and finished exports, by name */
  files: Record<string, { type: string; base64: string }>
  /** documents that were shared by a link, by the key in the link */
  shared: Record<string, SharedDocument>
}

export interface Shop
  extends
    CustomerTables,
    GoodsTables,
    OrderTables,
    PlaceTables,
    ShippingTables,
    ReturnTables,
    FinanceTables,
    StockTables,
    SupplierTables,
    PurchaseTables,
    PrintingTables,
    ReceiptTables,
    PriceTables,
    VisitTables,
    MarketTables,
    RetailTables,
    AlertTables,
    PerformanceTables,
    SortingTables,
    SettingsTables,
    StaffTables,
    Ledger {
  info: ShopInfo
  staff: Staff[]
  roles: StoredRole[]
  remarks: Remark[]
  departments: StoredDepartment[]
  /** the newest first */
  pictureSpace: StoredFile[]
  /** the newest first */
  videoSpace: StoredFile[]
  tasks: StoredTask[]
}

export interface Staff {
  manage_id: number
  /** 1 super administrator, 2 staff member */
  type: 1 | 2
  username: string
  password: string
  true_name: string
  mobile: string
  is_bind_mobile: 1 | -1
  /** -1 = the mobile number must be verified before the user can switch to another account */
  is_check_mobile?: 1 | -1
  email?: string
  qq?: string
  weixin_num?: string
  is_salesman: 1 | -1
  /** 1 = administrator, who may also see and enter the visits of colleagues */
  is_admin: 1 | -1
  /** 1 = head of the department */
  is_manager: 1 | -1
  role_id: number
  department_id: number
  /** 1 in use, -1 disabled */
  status: 1 | -1
  /** the warehouses, pick-up points and shipping bills that the staff member may handle; missing = all */
  scopes?: StoredScopes
}

export interface StoredRole {
  role_id: number
  name: string
  home_data: string[]
  todo: string[]
  /** tags of the rights */
  purview: string[]
}

export interface StoredDepartment {
  department_id: number
  name: string
  parent_id: number
}

/** A new id, unique in the whole demo. */
export function nextId(world: World): number {
  return ++world.lastId
}

/** "yyyy-mm-dd hh:MM:ss" in local time. */
export function localTime(date = new Date()): string {
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 19).replace('T', ' ')
}

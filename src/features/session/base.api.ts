import type { ShipMode } from '@/features/order/status'
import { get, post, type Defaults } from '@/kit/request'

export interface HostConfig {
  name: string
}

export interface LastVersion {
  internal_version_sn: number
  must_update: number
  /** 2 = a resource package, installed inside the running app */
  package_type: number
  download_url: string
}

/** A province with its cities and their districts. */
export interface Region {
  area_code: number
  name: string
  children?: Region[]
}

/** The template for copying a document as text. */
export interface CopyTemplate {
  header: CopyCell[]
  goods: CopyCell[]
  footer: CopyCell[]
  config: {
    /** the sections to copy, in order */
    sort: ('header' | 'goods' | 'footer')[]
    /** between a label and its value */
    divider: string
    /** opening and closing bracket */
    include: [string, string]
    /** leaves cells without a value out */
    clearEmpty: boolean
  }
}

interface CopyCell {
  key: string
  label: string
  /** cells of a goods row with the same `rowId` share a line */
  rowId?: number
  /** puts the cell in brackets */
  include?: boolean
}

/** An export that the server creates. Endpoints that start an export return it. */
export interface ExportTask {
  task_id: number
  /** 1 and 2 = in progress, 3 = done, 4 = failed */
  status: 1 | 2 | 3 | 4
  file_url: string
  file_name: string
}

export interface OrderConfig {
  /** as a record or its JSON text; '' = orders are not copied as text */
  order_copy: CopyTemplate | string
  /** the same for shipping bills */
  ship_copy: CopyTemplate | string
  /** -1 = shipping bills show who receives them */
  ship_shield_mobile: 1 | -1
  /** 1 = order lines show the last purchase price */
  is_show_last_purchase_price: 0 | 1
}

export interface ShipConfig {
  /** the shipping modes that the shop offers */
  ship_mode: ShipMode[]
  /** 1 = a delivery needs a detailed address */
  is_address_status: 0 | 1
}

export const hostConfig = get('/manage/hostConfig')<{}, HostConfig>()
export const lastVersion = get('/appVersion/lastVersion')<
  { app_type: number; system_type: number; internal_version_sn: number },
  LastVersion
>()
export const bindCDB = post('/shop/bindCDB')<{ device_id: string }, null>()
export const unBindCDB = post('/shop/unBindCDB')<{ device_id: string }, null>()
export const verifyMobile = post('/manage/verifyMobile')<{ mobile: string; code: string }, null>()
/** Sends an SMS code for protected actions. Only the user's own number and the shop's number are allowed. */
export const sendExcelCode = post('/common/sendExcelCode')<{ mobile: string }, null>()
/** Some servers send the codes as strings. The default 0 makes `get` convert them to numbers. */
const region: Defaults<Region> = { area_code: 0 }
region.children = [region]
export const getAreaList = get('/common/areaList')<{}, Region[]>([region])
export const exportInfoData = get('/task/info')<{ task_id: number }, ExportTask>()
export const shopOrderConfig = get('/shop/orderConfig')<{}, OrderConfig>()
export const shipMoney = get('/shop/shipMoney')<{}, { ship_config: ShipConfig }>()
/** Whether the shop has bound a WeChat official account and a WeChat mini program. */
export const thirdPartyAuthInfo = get('/shop/thirdPartyAuthInfo')<{}, { is_wechat_status: 0 | 1; is_mini_status: 0 | 1 }>({
  is_wechat_status: 0,
  is_mini_status: 0,
})

/** Posters with which staff invite customers, drawn by the server: `salesmanImgCode` to order, `shopImgCode` to register. */
export const salesmanImgCode = get('/salesman/shareImage')<{ shop_id: number; manage_id: number }, string>()
export const shopImgCode = get('/manage/shareImage')<{ shop_id: number; manage_id: number }, string>()

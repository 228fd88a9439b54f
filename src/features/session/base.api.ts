import { get, post } from '@/kit/request'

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

export const hostConfig = get('/manage/hostConfig')<{}, HostConfig>()
export const lastVersion = get('/appVersion/lastVersion')<
  { app_type: number; system_type: number; internal_version_sn: number },
  LastVersion
>()
export const bindCDB = post('/shop/bindCDB')<{ device_id: string }, null>()
export const unBindCDB = post('/shop/unBindCDB')<{ device_id: string }, null>()
export const verifyMobile = post('/manage/verifyMobile')<{ mobile: string; code: string }, null>()
export const getAreaList = get('/common/areaList')<{}, Region[]>()

import { get, post } from '@/kit/request'

export interface LoginForm {
  /** 1 = user name and password, 2 = mobile and SMS code */
  type: 1 | 2
  username: string
  password: string
  mobile: string
  /** answer to the picture captcha */
  code: string
  key: string
  sms_code: string
  /** the phone's push client */
  client_id: string
}

export interface BoundAccount {
  manage_id: number
  shop_name: string
  username: string
  true_name: string
  type: number
}

interface Captcha {
  mobile: string
  code: string
  key: string
}

export const login = post('/manage/login')<LoginForm, { token: string; switchover: { count: number } }>()
export const captcha = get('/manage/captcha')<{}, { img: string; key: string }>()
export const smsCaptcha = post('/manage/smsCaptcha')<Captcha, null>()
export const smsCode = post('/manage/smsCode')<Captcha, null>()
export const loginOut = get('/manage/loginOut')<{ client_id: string }, null>()
export const editPassword = post('/manage/password')<{ password: string; new_password: string; confirm_password: string }, null>()
export const switchoverList = get('/manage/switchoverList')<{}, { list: BoundAccount[] }>()
export const switchoverManage = post('/manage/switchoverManage')<{ manage_id: number; client_id: string }, { token: string }>()
export const removeBind = post('/manage/removeBind')<{ manage_id: number }, null>()

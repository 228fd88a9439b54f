import { config } from '@/kit/config'
import { get, post, type Paging } from '@/kit/request'

export interface Salesman {
  manage_id: number
  shop_id: number
  true_name: string
  username: string
  mobile: string
  /** 1 = customers are assigned to the salesman */
  has_wholesaler: 0 | 1
}

/** `page: -1` returns all salesmen at once. */
export const salesmanList = get('/salesman/index')<Paging & { search?: string }, Salesman[]>()
export const salesmanAdd = post('/salesman/add')<{ manage_id: number }, null>()
/** `target_manage_id` is the salesman who takes over the customers. */
export const salesmanDelete = post('/salesman/delete')<{ manage_id: number; target_manage_id: number | null }, null>()

/** Returns the URL of the QR code that leads customers to a salesman, in the browser or in WeChat. */
export const salesmanQrcode = ({ shop_id, manage_id }: Salesman, kind: 'H5' | 'wechat_mini') =>
  `${config.baseUrl}/salesman/qrcode?shop_id=${shop_id}&manage_id=${manage_id}&qrcode_type=${kind}&type=image`

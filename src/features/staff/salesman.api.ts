import { config } from '@/kit/config'
import { get, post, type Paging } from '@/kit/request'

export interface Salesman {
  manage_id: number
  shop_id: number
  true_name: string
  username: string
  mobile: string
  /** 1 = customers are assigned to him */
  has_wholesaler: 0 | 1
}

/** The page -1 has them all. */
export const salesmanList = get('/salesman/index')<Paging & { search?: string }, Salesman[]>()
export const salesmanAdd = post('/salesman/add')<{ manage_id: number }, null>()
/** `target_manage_id` takes over the customers. */
export const salesmanDelete = post('/salesman/delete')<{ manage_id: number; target_manage_id: number | null }, null>()

/** The picture of the code that leads customers to a salesman, in the browser or in the chat app. */
export const salesmanQrcode = ({ shop_id, manage_id }: Salesman, kind: 'H5' | 'wechat_mini') =>
  `${config.baseUrl}/salesman/qrcode?shop_id=${shop_id}&manage_id=${manage_id}&qrcode_type=${kind}&type=image`

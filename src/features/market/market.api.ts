import type { Money } from '@/common/money'
import type { LabelSku } from '@/features/goods/goods'
import { get, post, type Paging } from '@/kit/request'

/** A campaign to win new customers: the staff member or customer who wins one gets a commission on the new customer's orders. */
export interface Attract {
  attract_id: number
  /** 1 = all goods, 2 = selected goods */
  item_type: 1 | 2
  /** 1 = every order, 2 = only the first order */
  commission_rule: 1 | 2
  created: string
}

export interface AttractItem {
  attract_item_id: number
  /** missing if the campaign is for all goods */
  item_id?: number
  item_sku_id?: number
  /** one URL, or several separated by commas */
  images: string
  title: string
  sku_sn: string
  name: string
  unit_name: string
  purchase_price: Money
  /** commission for the staff member in per cent; `wholesaler`: for the customer */
  worker: string
  wholesaler: string
}

/** A specification in a campaign that is being edited, with the commissions as they were typed. */
export interface CampaignGoods extends Omit<AttractItem, 'attract_item_id' | 'worker' | 'wholesaler'> {
  item_id: number
  item_sku_id: number
  worker: string | number
  wholesaler: string | number
}

/** Converts a specification for the editor: a newly picked one, which has no commissions yet, or one of a stored campaign. */
export const campaignGoods = ({
  item_id = 0,
  item_sku_id = 0,
  images,
  title,
  sku_sn,
  name,
  unit_name,
  purchase_price,
  ...own
}: LabelSku | AttractItem): CampaignGoods => ({
  item_id,
  item_sku_id,
  images: String(images),
  title,
  sku_sn,
  name: name || ('sku_name' in own ? own.sku_name : ''),
  unit_name,
  purchase_price,
  worker: 'worker' in own ? Number(own.worker) : '',
  wholesaler: 'wholesaler' in own ? Number(own.wholesaler) : '',
})

export type AttractRow = Attract & { item_count: number; worker: string; wholesaler: string }
export type NewAttract = Pick<Attract, 'item_type' | 'commission_rule'> & {
  item_info: { item_id?: number; item_sku_id?: number; worker: string | number; wholesaler: string | number }[]
  workerAll?: string | number
  wholesalerAll?: string | number
}

export const attractList = get('/attract/attractList')<Paging, AttractRow[]>()
export const addAttract = post('/attract/addAttract')<NewAttract, null>()
export const editAttract = post('/attract/editAttract')<NewAttract & Partial<Attract> & { attract_id: number }, null>()
export const deleteAttract = post('/attract/deleteAttract')<{ attract_id: number }, null>()
export const getAttractInfo = get('/attract/getAttractInfo')<{ attract_id: number }, { attract: Attract; attract_item: AttractItem[] }>({
  attract_item: [{ images: '' }],
})
/** `attract_is_show`: 1 = the home page shows staff what they earn by campaigns, -1 = it doesn't. */
export const getAttractConfig = get('/attract/getAttractConfig')<{}, { attract_is_show: number | string }>()
export const setAttractConfig = post('/attract/setAttractConfig')<{ attract_is_show: 1 | -1 }, null>()

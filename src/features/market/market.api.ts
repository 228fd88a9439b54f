import type { Money } from '@/common/money'
import type { LabelSku } from '@/features/goods/goods'
import { get, post, type Paging } from '@/kit/request'

/** What the shop pays for a new customer: a share of his orders, to the staff member or the customer who won him. */
export interface Attract {
  attract_id: number
  /** 1 all goods, 2 chosen ones */
  item_type: 1 | 2
  /** 1 every order, 2 the first one alone */
  commission_rule: 1 | 2
  created: string
}

export interface AttractItem {
  attract_item_id: number
  /** without goods in a campaign on all of them */
  item_id?: number
  item_sku_id?: number
  /** one address, or several with commas */
  images: string
  title: string
  sku_sn: string
  name: string
  unit_name: string
  purchase_price: Money
  /** shares in per cent */
  worker: string
  wholesaler: string
}

/** A specification in the hands of a campaign's editor. */
export interface CampaignGoods extends Omit<AttractItem, 'attract_item_id' | 'worker' | 'wholesaler'> {
  item_id: number
  item_sku_id: number
  worker: string | number
  wholesaler: string | number
}

/** The same fields of goods that were just found, which earn nothing yet, and of those that the server has. */
export const campaignGoods = ({
  item_id = 0,
  item_sku_id = 0,
  images,
  title,
  sku_sn,
  unit_name,
  purchase_price,
  ...own
}: LabelSku | AttractItem): CampaignGoods => ({
  item_id,
  item_sku_id,
  images: String(images),
  title,
  sku_sn,
  name: 'sku_name' in own ? own.sku_name : own.name,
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
/** Whether the first tab shows what staff earn so: 1 or -1. */
export const getAttractConfig = get('/attract/getAttractConfig')<{}, { attract_is_show: number | string }>()
export const setAttractConfig = post('/attract/setAttractConfig')<{ attract_is_show: 1 | -1 }, null>()

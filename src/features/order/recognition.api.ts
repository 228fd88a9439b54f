import { blankLine } from '@/features/goods/blank.api'
import { get, readByPost, sendForm, type Defaults } from '@/kit/request'
import type { OrderLine } from './order'

/** A line of text that the server has read, and the goods that it may mean, best match first. */
export interface Recognised {
  text: string
  list: OrderLine[]
}

const defaults: Defaults<Recognised[]> = [{ list: [blankLine] }]

/** `text` has one line for each product. */
export const orderTextItem = readByPost('/order/textItem')<{ text: string; wholesaler_id: number }, Recognised[]>(defaults)
export const orderOcrItem = (image: File, wholesaler_id: number) =>
  sendForm<Recognised[]>('/order/ocrItem', { image, wholesaler_id: String(wholesaler_id) }, {}, defaults)
/** An address of the dictation service, signed by the server for one session. */
export const speechAddress = get('/order/getXfyunUrl')<{}, { appid: string; url: string }>()

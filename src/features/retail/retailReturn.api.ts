import type { returnMoneyLog, returnOrderLogList, returnOrderProof, returnRukuItem, returnRukuLog } from '@/features/chargeback/chargeback.api'
import { get, type Endpoint } from '@/kit/request'

interface RetailReturnId {
  retail_return_order_id: number
}
type DataOf<E> = E extends Endpoint<any, infer D> ? D : never

/** Returns to the supplier's own retail stores: their records have the form of those of customers. */
export const retailReturnMoneyLog = get('/retailReturnOrder/returnMoneyLog')<RetailReturnId, DataOf<typeof returnMoneyLog>>()
export const retailReturnRukuItem = get('/retailReturnOrder/returnRukuItem')<RetailReturnId & { warehouse_id: number | '' }, DataOf<typeof returnRukuItem>>()
export const retailReturnRukuLog = get('/retailReturnOrder/returnRukuLog')<RetailReturnId, DataOf<typeof returnRukuLog>>()
export const retailReturnOrderProof = get('/retailReturnOrder/returnOrderProof')<RetailReturnId, DataOf<typeof returnOrderProof>>()
export const retailReturnOrderLogList = get('/retailReturnOrder/returnOrderLogList')<RetailReturnId, DataOf<typeof returnOrderLogList>>()

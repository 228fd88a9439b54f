import { manageDocuments } from '@/features/document/manageDocuments'
import { atCost } from '@/features/stock/stockLine'
import type { RequisitionLine } from './retailRequisition.api'
import { storedRequisition } from './stored'

/** Requisitions are created by the stores. The supplier can change their lines, but not add goods. */
export const requisitions = manageDocuments<object, RequisitionLine>({
  ...storedRequisition,
  entry: {
    route: 'pages/shop/requisition/detail/editGoods/index',
    right: 'storeDemandGoods',
    blank: () => ({}),
    goods: () => '要货商品由门店添加',
    offers: () => [],
    lines: atCost as never,
    edits: { unit: true },
  },
})

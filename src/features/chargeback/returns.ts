import { lineArithmetic } from '@/common/lineArithmetic'
import { today } from '@/common/dates'
import { compare, divide, multiply, quantity } from '@/common/money'
import { AUXILIARY_UNIT, pricedQuantity } from '@/common/units'
import { pick } from '@/common/pick'
import type { Customer } from '@/features/customer/customer'
import { manageDocuments } from '@/features/document/manageDocuments'
import type { EnteredKind } from '@/features/document/kind'
import { unitPrice } from '@/features/order/order'
import { customerPriceList } from '@/features/order/order.api'
import { offersOf } from '@/features/order/lines/picking'
import { useUserStore } from '@/features/session/user.store'
import { ReturnOrderType, returnCreate, type NewReturn, type ReturnableOrder, type ReturnLine, type ReturnRow } from './chargeback.api'
import { storedReturn } from './stored'

/** The fields of a new return besides its lines. */
export interface ReturnHead extends Pick<
  NewReturn,
  'accounting_date' | 'return_order_remark_id' | 'create_manage_id' | 'create_manage_name' | 'remark' | 'remark_image'
> {
  customer?: Pick<Customer, 'wholesaler_id' | 'name'>
  /** The goods come from one order. */
  isLinked: boolean
  order?: Pick<ReturnableOrder, 'order_id' | 'order_sn' | 'created' | 'finance_status'>
  /** The user has chosen the creator, so choosing an order doesn't change it. */
  hasOwnCreator?: boolean
  /** stored returns only; 2 = only money is returned, so quantities can't be changed */
  return_order_type?: ReturnOrderType
}

const SENT_FIELDS = [
  'order_item_id',
  'item_id',
  'item_sku_id',
  'sku_sn',
  'type_unit',
  'total',
  'price',
  'total_fee',
  'unit_id',
  'unit_total',
] as const

/** Converts a line in boxes to its weight in the base unit, unless it comes from an order. */
const inWeight = (line: ReturnLine): ReturnLine =>
  line.type_unit === AUXILIARY_UNIT && !line.order_item_id
    ? { ...line, type_unit: 1, unit_id: line.unit_info?.[0]?.unit_id, total: quantity(line.unit_total), unit_total: undefined }
    : line

/**
 * Returns a line's share of the proposed subtotal. That way partial returns add up to the cent, and a rounded price doesn't make
 * the app warn that the subtotal isn't price × quantity. `undefined`: the user has changed the price, or nothing was proposed.
 */
function shareOf({ type_unit, total, unit_total, price, proposed }: ReturnLine) {
  if (!proposed || compare(price, proposed.price) !== 0) return
  return divide(multiply(proposed.total_fee, pricedQuantity({ type_unit, total, unit_total })), pricedQuantity({ type_unit, ...proposed }))
}

const returnKind: EnteredKind<ReturnHead, ReturnLine, ReturnRow> = {
  ...storedReturn,
  entry: {
    route: 'pages/chargeback/chargeback-add/index',
    right: ['add_return_order', 'order_list'],
    picker: 'pages/chargeback/chargeback-goods-add/index',
    blank() {
      const staff = useUserStore().manageInfo.info
      return {
        isLinked: false,
        accounting_date: '',
        return_order_remark_id: '',
        remark: '',
        remark_image: [],
        create_manage_id: staff?.manage_id ?? 0,
        create_manage_name: staff?.true_name ?? '',
      }
    },
    goods: ({ customer }) =>
      customer ? { list: customerPriceList, query: { wholesaler_id: customer.wholesaler_id, source: 3 } } : '请选择客户',
    offers: (goods) => offersOf(goods) as ReturnLine[],
    keyOf: (line) => `${line.item_sku_id}/${line.type_unit || 1}/${line.order_item_id ?? ''}`,
    lines: lineArithmetic<ReturnLine>({}, unitPrice, { worth: shareOf }),
    edits: { price: true, total: (_, { head, isStored }) => !(isStored && head.return_order_type === ReturnOrderType.moneyOnly) },
    problem: ({ customer }, lines) => (!customer ? '请选择客户!' : !lines.length ? '请选择商品!' : undefined),
    send({ customer, isLinked, order, ...head }, lines) {
      const { accounting_date, return_order_remark_id, create_manage_id, create_manage_name, remark, remark_image } = head
      return returnCreate({
        accounting_date: accounting_date || today(),
        wholesaler_id: customer!.wholesaler_id,
        order_id: (isLinked && order?.order_id) || '',
        type: isLinked ? 2 : 1,
        item_info: lines.map((line) => pick(SENT_FIELDS, inWeight(line))),
        remark,
        remark_image,
        return_order_remark_id,
        create_manage_id,
        create_manage_name,
      })
    },
  },
}

export const returnDocuments = manageDocuments(returnKind)

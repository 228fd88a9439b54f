import { money } from '@/common/money'
import type { StoredOrder } from '../order/tables'
import type { Shop } from '../world'
import type { ShippingDetails } from './shipments'
import type { ShippingTables } from './tables'

/** Returns the shipping tables before the first order: who can deliver, and no shipments. */
export const openShipping = ({ staff, info }: Shop): ShippingTables => ({
  shipments: [],
  shipBills: [],
  reassigned: [],
  billPrints: [],
  deliveryTasks: [],
  shippers: [
    { shipper_id: info.shop_id * 10 + 1, name: '仓配一组', mobile: '13800000210', is_default: 1 },
    { shipper_id: info.shop_id * 10 + 2, name: '仓配二组（冷链）', mobile: '13800000211', is_default: 0 },
    { shipper_id: info.shop_id * 10 + 3, name: staff[0].true_name, mobile: staff[0].mobile, is_default: 0 },
  ],
  carriers: [
    { express_title: '顺丰速运', company_sn: 'SF' },
    { express_title: '中通快递', company_sn: 'ZTO' },
    { express_title: '德邦物流', company_sn: 'DBL' },
    { express_title: '安能物流', company_sn: 'ANE' },
    { express_title: '湘运专线', company_sn: 'XYZX' },
  ],
  waybills: [
    {
      express_sheet_id: info.shop_id * 10 + 1,
      title: '顺丰标快（保价、代收）',
      company: '顺丰速运',
      company_sn: 'SF',
      is_cod: 1,
      is_insure: 1,
    },
    { express_sheet_id: info.shop_id * 10 + 2, title: '中通标准快递', company: '中通快递', company_sn: 'ZTO', is_cod: 0, is_insure: 0 },
  ],
})

/** Most orders go out with the shop's own drivers, some by logistics or express. */
export function shippingDetailsOf(
  { shippers, waybills }: Shop,
  { order_id, order_serial_number: number, unpaid_money }: StoredOrder,
): ShippingDetails {
  const [{ shipper_id, name: deliver_name, mobile: deliver_mobile }] = shippers
  const by = { shipper_id, deliver_name, deliver_mobile }
  if (number % 7 === 0)
    return {
      ...by,
      ship_type: 2,
      express_name: '德邦物流',
      company_sn: 'DBL',
      express_sn: `DPK3${String(order_id).padStart(8, '0')}`,
      is_subscribe: number % 2 ? 0 : 1,
    }
  if (number % 7 === 3)
    return {
      ...by,
      ship_type: 1,
      express_sheet_id: waybills[0].express_sheet_id,
      express_name: '顺丰速运',
      company_sn: 'SF',
      quantity: 1 + (number % 3),
      is_subscribe: 1,
    }
  return {
    ...by,
    ship_type: 3,
    cod_money: number % 7 === 1 ? String(Number(money(unpaid_money))) : '',
    deliver_remark: number % 5 ? '' : '随车带回空筐',
  }
}

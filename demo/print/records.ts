import { changeNumMoneyToChinese } from '@/common/capitals'
import { multiply, roundTo, yuan, type Money, type Quantity } from '@/common/money'
import { valuesOf } from '@/features/fields/field'
import type { DocumentLine } from '@/features/document/lines/line'
import type { Receiver } from '@/features/order/order'
import type { PrintLine } from '@/features/print/record'
import { customerOf, findCustomer } from '../customer/records'
import { goodsOf } from '../goods/records'
import { pricedUnits } from '../goods/rows'
import type { StoredLine } from '../order/tables'
import type { Call } from '../handlers'
import type { Shop } from '../world'

/** Returns the fields that all printed documents share: title, the shop's contact details, the time, and the total in Chinese capitals. */
export function headOf(call: Call, title: string, total: Money) {
  const { info, contact } = call.shop
  return {
    title,
    item_num_accuracy: info.item_num_accuracy,
    rmb: changeNumMoneyToChinese(yuan(total)),
    company_name: info.shop_name,
    company_mobile: contact.company_mobile,
    company_address: contact.company_address,
    company_logo: info.shop_logo,
    date_time: call.now,
    agent: call.staff.true_name,
  }
}

/** Returns a customer's fields for printing, with the salesman of the order. Without an order, it is the customer's own salesman. */
export function customerHead(call: Call, { wholesaler_id, manage_id }: { wholesaler_id: number; manage_id?: number }) {
  const customer = customerOf(findCustomer(call.shop, wholesaler_id), call)
  const { wholesaler_sn, contact_name, mobile, pay_status, business_area_name, remark, closing_balance, field_list } = customer
  const salesman = call.shop.staff.find((row) => row.manage_id === (manage_id ?? customer.manage_id))
  return {
    ...field_list,
    wholesaler_sn,
    contact_name,
    mobile,
    pay_status,
    business_area_name,
    wholesaler_remark: remark,
    wholesaler_last_receipt: yuan(closing_balance),
    manage_name: salesman?.true_name ?? '',
    manage_mobile: salesman?.mobile ?? '',
  }
}

export const printedAddress = ({
  receiver_province,
  receiver_city,
  receiver_district,
  receiver_address,
}: Pick<Receiver, 'receiver_province' | 'receiver_city' | 'receiver_district' | 'receiver_address'>) =>
  [receiver_province, receiver_city, receiver_district, receiver_address].join('')

/** Returns the quantity that was ordered, before sorting replaced it with the weighed one. */
export function asOrdered({ sorting }: Shop, line: StoredLine) {
  const { total, unit_total } = sorting.sorted[line.order_item_id] ?? line
  return { original_total: total, original_unit_total: unit_total, original_type_unit: line.type_unit }
}

const UNSHOWN = Object.fromEntries(
  [
    'field_list',
    'images',
    'thumb',
    'unit_info',
    'mulspec1_value',
    'mulspec2_value',
    'mulspec3_value',
    'item_sn',
    'title',
    'stock_sale',
    'order_unit',
    'default_order_unit',
    'default_order_unit_name',
    'total_multiple',
    'unit1_total_multiple',
    'unit2_total_multiple',
    'out_total',
    'ship_total',
    'is_out',
    'is_shipped',
    'warehouse_id',
    'split_type',
    'split_value',
    'split_value_name',
  ].map((field) => [field, undefined]),
)

/** Returns a line for printing, with details of its goods and the values of the shop's custom fields. */
export function printLine(
  shop: Shop,
  line: DocumentLine & { item_sku_id: number },
  units: Quantity | undefined = line.unit_total,
): PrintLine {
  const goods = goodsOf(shop, line.item_sku_id)
  const sku = goods?.sku.find((row) => row.item_sku_id === line.item_sku_id)
  // Fields that no template prints are left out to keep the reply small.
  const own = { ...line, ...valuesOf(line.field_list as {}), ...UNSHOWN }
  if (!goods || !sku) return own
  const [base] = pricedUnits(shop, goods, sku)
  const weight = sku.weight ?? goods.weight
  const { item_type1, item_type2, item_type3, shelf_life } = goods
  return {
    item_type1,
    item_type2,
    item_type3,
    ...own,
    brand_name: shop.brands.find((row) => row.brand_id === goods.brand_id)?.name ?? '',
    category_name: shop.categories.find((row) => row.category_id === goods.category_id)?.name ?? '',
    mulspec_sku_value: sku.mulspec1_value ?? '',
    barcode: sku.barcode || goods.barcode,
    unit1_barcode: sku.unit1_barcode || goods.unit1_barcode,
    unit2_barcode: sku.unit2_barcode || goods.unit2_barcode,
    weight,
    total_weight: roundTo(multiply(units, weight), 2),
    retail_price: goods.retail_price && yuan(goods.retail_price),
    sunit_name: base.name,
    item_shelf_life: shelf_life ? `${shelf_life}天` : '',
  }
}

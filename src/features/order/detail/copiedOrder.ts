import { isZero, plain, toNumber, yuan } from '@/common/money'
import { UnitType } from '@/common/units'
import { quantityText } from '@/features/document/lines/line'
import type { CopiedDocument } from '@/features/share/copyTemplate'
import type { Order, OrderLine } from '../order'

/** Returns the values that the shop's template for copying an order as text can use. */
export function copiedOrder(order: Order, lines: OrderLine[]): CopiedDocument {
  return {
    header: {
      customerName: order.name,
      orderNo: order.order_sn,
      orderTime: order.created,
      orderUser: order.create_manage_name,
      salesman: order.manage_name,
    },
    goods: lines.map((line) => ({
      goodsName: line.item_title,
      goodsSpec: line.sku_name,
      goodsUnit: line.unit_name,
      goodsNum: line.unit_type === UnitType.auxiliary ? quantityText(line) : toNumber(isZero(line.total) ? line.unit_total : line.total),
      goodsPrice: `￥${plain(line.price)}`,
      goodsMoney: `￥${yuan(line.total_fee)}`,
    })),
    footer: {
      freight: isZero(order.ship_money) ? '' : yuan(order.ship_money),
      payMoney: `￥${yuan(order.total_payed)}`,
      paidMoney: `￥${yuan(order.paid_money)}`,
      waitMoney: `￥${yuan(order.unpaid_money)}`,
      receiver: order.receiver_name,
      receiverPhone: order.receiver_mobile,
      receiverAddress: [order.receiver_province, order.receiver_city, order.receiver_district, order.receiver_address].join(' ').trim(),
      deliveryType: order.ship_style_name,
      orderRemark: order.receiver_remark,
    },
  }
}

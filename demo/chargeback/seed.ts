import { multiply, quantity, roundMoney } from '@/common/money'
import { OrderStatus } from '@/features/order/status'
import { localTime, type World } from '../world'
import { complete, createReturn, putReturnIn, receive, returnable, review, send } from './returns'

/** A few returns in every state, of orders that have arrived. */
export function seedReturns(world: World): void {
  const [shop] = world.shops
  const orders = shop.orders.filter((order) => order.status === OrderStatus.completed && order.order_type === 1).slice(-60)
  const steps = [0, 0, 0, 1, 2, 3, 3, 4, 5]
  steps.forEach((step, index) => {
    const order = orders[(index * 7) % orders.length]
    const line = order.lines.find((row) => row.is_gift !== 1 && row.type_unit === 1 && Number(returnable(shop, row)) >= 1)
    if (!line) return
    const staff = shop.staff[index % 2]
    const at = (day: number) => ({
      world,
      shop,
      staff,
      now: localTime(new Date(Date.now() - (steps.length - index - day * 0.1) * 40_000_000)),
    })
    const context = at(0)
    const total = quantity(Math.min(3, Math.floor(Number(returnable(shop, line)))))
    const { order_item_id, item_id, item_sku_id, type_unit, price } = line
    const isStandalone = index % 3 === 2
    const row = createReturn(context, {
      accounting_date: context.now.slice(0, 10),
      wholesaler_id: order.wholesaler_id,
      order_id: isStandalone ? '' : order.order_id,
      type: isStandalone ? 1 : 2,
      item_info: [
        {
          order_item_id: isStandalone ? undefined : order_item_id,
          item_id,
          item_sku_id,
          type_unit,
          total,
          price,
          total_fee: roundMoney(multiply(price, total)),
        } as never,
      ],
      remark: index % 2 ? '客户已确认' : '',
      remark_image: [],
      return_order_remark_id: 1 + (index % 5),
      create_manage_id: staff.manage_id,
      create_manage_name: staff.true_name,
    })
    if (step > 0) review(at(1), row)
    if (step > 1) send(at(2), row, { shiped: '', express_name: '顺丰速运', express_sn: `SF10${index}8842019`, deliver_remark: '' })
    if (step > 2) receive(at(3), row)
    if (step > 3)
      putReturnIn(at(4), row, shop.warehouses[0].warehouse_id, [
        { return_order_item_id: row.lines[0].return_order_item_id, item_sku_id, type_unit, total },
      ])
    if (step > 4) complete(at(5), row)
  })
}

import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import { concurrentArrival, messagesSince, withArrival } from './delivery'
import type { ArrivingLine } from './purchase.api'

const line = (purchase_item_id: number, item_title: string, more = {}) =>
  ({
    purchase_item_id,
    item_title,
    sku_name: '无',
    type_unit: 1,
    unit_name: '袋',
    total: quantity(10),
    ruku_total: quantity(0),
    price: money(90),
    ...more,
  }) as ArrivingLine
const before = [line(1, '大白菜'), line(2, '上海青', { sku_name: '精选' })]
const [cabbage, greens] = before

test.each<[string, ArrivingLine[], string[]]>([
  ['nothing', [{ ...cabbage, wait_total: quantity(3), total_fee: money(5) }, greens], []],
  ['a lower price', [{ ...cabbage, price: money(80) }, greens], ['采购单已修改：大白菜 10袋 ￥80.00，请核对后再入库']],
  ['another unit', [{ ...cabbage, type_unit: 2, assist1_unit_name: '箱' }, greens], ['采购单已修改：大白菜 10箱 ￥90.00，请核对后再入库']],
  [
    'one line for another',
    [cabbage, line(3, '菠菜', { total: quantity(2) })],
    ['采购单已修改：菠菜 2袋 ￥90.00、上海青 精选 已删除，请核对后再入库'],
  ],
  [
    'a correction, and goods that came after it',
    [{ ...cabbage, total: quantity(12), ruku_total: quantity(7) }, greens],
    ['采购单已修改：大白菜 12袋 ￥90.00，请核对后再入库', '他人刚入库：大白菜 7袋，请核对后再入库'],
  ],
])('the user is told what colleagues have changed in a purchase: %s', (_, now, told) => expect(messagesSince(before, now)).toEqual(told))

test("goods that a colleague put in at the same time are told apart from the user's own", () => {
  const expected = withArrival([{ ...cabbage, ruku_total: quantity(2) }, greens], [{ purchase_item_id: 1, now: quantity(3) }])
  const after = (came: number) => [{ ...cabbage, ruku_total: quantity(came) }, greens]
  expect([5, 12].map((came) => concurrentArrival(expected, after(came)))).toEqual([undefined, '他人同时入库了：大白菜 7袋，请核对'])
})

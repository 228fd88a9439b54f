import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { money, toNumber } from '@/common/money'
import type { PricedLines } from '../order'
import { ShipMode } from '../status'
import type { Settlement } from './settlement'
import { useAmounts } from './useAmounts'

type State = 'ready' | 'working' | 'failed'

/** An order of 100 yuan with 8 for its freight and 6 for its tax. */
function order(freight: State, tax: State, ship_mode: Settlement['ship_mode'] = ShipMode.delivery) {
  const form = { ship_mode, ship_money: '8', discount_money: '', is_invoice: 1 } as Settlement
  const delivery = reactive({ state: freight, loadStyles: vi.fn(async () => void (delivery.state = 'ready')) })
  const priced = { tax_fee: money(6), reduction_info: {} } as PricedLines
  const invoice = reactive({ state: tax, price: vi.fn(async () => void (invoice.state = 'ready')), priced, item_have_tax: -1 as const })
  return { delivery, invoice, amounts: useAmounts(money(100), form, delivery, invoice) }
}

test.each<[freight: State, tax: State, State]>([
  ['ready', 'ready', 'ready'],
  ['working', 'ready', 'working'],
  ['working', 'failed', 'failed'],
])('with its freight %s and its tax %s an order’s amounts are %s', (freight, tax, state) => {
  expect(order(freight, tax).amounts.state).toBe(state)
})

test("the total of a pick-up order doesn't wait for the freight", () => {
  const { amounts } = order('failed', 'ready', ShipMode.pickUp)
  expect([amounts.state, toNumber(amounts.total)]).toEqual(['ready', 106])
})

test('a retry requests only the amounts that failed to load', async () => {
  const { delivery, invoice, amounts } = order('failed', 'ready')
  expect(await amounts.whenReady()).toBe(true)
  expect([delivery.loadStyles, invoice.price].map((ask) => ask.mock.calls.length)).toEqual([1, 0])
  expect(toNumber(amounts.total)).toBe(114)
})

test('waiting for the amounts returns false if they fail to load', async () => {
  const { delivery, amounts } = order('working', 'ready')
  const coming = amounts.whenReady()
  delivery.state = 'failed'
  expect(await coming).toBe(false)
})

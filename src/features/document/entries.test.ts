// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { orderEntries } from '@/features/order/order.store'
import { keepFor, personalKey } from '@/kit/persist'

test('orders that lie on the phone from an earlier version can be gone on with', () => {
  setActivePinia(createPinia())
  keepFor(1, 2)
  const [customer, settlement, line] = [{ wholesaler_id: 3, name: '老张' }, { form: { discount_money: '5' } }, { item_sku_id: 4, total: 2 }]
  localStorage.setItem(
    personalKey('order-draft-7'),
    JSON.stringify({ created: 7, isSent: true, customerInfo: customer, settlement, goodsList: [line], giftsList: [] }),
  )
  expect(orderEntries.drafts.value).toEqual([{ created: 7, isSent: true, head: { customer, settlement }, goods: [line], gifts: [] }])
})

import type { Account, PaymentMethod } from '@/features/finance/account.api'
import * as accountApi from '@/features/finance/account.api'
import { createRoutes, type ServerRoute } from '../handlers'
import type { World } from '../world'
import type { StoredPoints } from './points'

export interface FinanceTables {
  paymentMethods: PaymentMethod[]
  points: StoredPoints[]
  accounts: (Account & { payment_method_id: number; status: 1 | -1 })[]
}

export const accountRoutes: ServerRoute[] = createRoutes(accountApi, {
  accountPaymentMethod: (_, { shop }) => shop.paymentMethods,
  accountAllList: ({ payment_method_id, status }, { shop }) => ({
    list: shop.accounts.filter(
      (row) => (!payment_method_id || row.payment_method_id === payment_method_id) && (!status || row.status === status),
    ),
  }),
})

export function seedAccounts(world: World): void {
  for (const shop of world.shops) {
    shop.paymentMethods = [
      { payment_method_id: 3, name: '现金收款', is_default: 1 },
      { payment_method_id: 4, name: '银行转账', is_default: 0 },
      { payment_method_id: 10, name: '微信线下', is_default: 0 },
      { payment_method_id: 11, name: '支付宝线下', is_default: 0 },
    ]
    shop.accounts = [
      { account_id: 1, payment_method_id: 3, account_name: '门店现金', is_default: 1, status: 1 },
      { account_id: 2, payment_method_id: 4, account_name: '建设银行 尾号3308', is_default: 0, status: 1 },
      { account_id: 3, payment_method_id: 4, account_name: '农业银行 尾号0917', is_default: 0, status: 1 },
      { account_id: 4, payment_method_id: 4, account_name: '工商银行 尾号5521', is_default: 0, status: -1 },
      { account_id: 5, payment_method_id: 10, account_name: '微信收款码', is_default: 0, status: 1 },
      { account_id: 6, payment_method_id: 11, account_name: '支付宝收款码', is_default: 0, status: 1 },
    ]
  }
}

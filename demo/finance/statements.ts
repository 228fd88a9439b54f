import { compare, isZero, money, multiply, subtract, sum, yuan } from '@/common/money'
import type * as financeApi from '@/features/finance/finance.api'
import { findCustomer } from '../customer/records'
import { statement } from '../ledger/money'
import { Refusal, withRight, type Handlers } from '../handlers'
import { sharedLinks } from '../share/links'
import type { Shop } from '../world'
import { docOf } from './names'

type Row = ReturnType<typeof statement>['list'][number]

function typeOf({ cause, doc, bill_id, isReversal, amount }: Row, isStandalone?: boolean): string {
  if (bill_id && isReversal) return '单据作废'
  if (bill_id) return doc?.kind === 'return' ? '退货退款' : isStandalone ? '收款单' : '订单收款'
  if (cause === 'goods') return doc?.kind === 'return' ? '销售退货' : '销售订单'
  if (cause === 'opening') return '期初欠款'
  return compare(amount, 0) > 0 ? '转入预存款' : '预存款转回'
}

const remarkOf = ({ discount, deposit }: Row) =>
  [
    !isZero(discount) && `含现金折扣${yuan(discount)}元`,
    compare(deposit, 0) > 0 && `转入预存款${yuan(deposit)}元`,
    compare(deposit, 0) < 0 && `转出预存款${yuan(multiply(deposit, -1))}元`,
  ]
    .filter(Boolean)
    .join('，')

/** Returns a customer's statement: what was bought and paid in a period. */
export function statementOf(shop: Shop, wholesaler_id: number, start: string, end: string) {
  if (!start || !end) throw new Refusal('请选择财务日期')
  const { opening, list, closing } = statement(
    shop,
    { kind: 'customer', id: findCustomer(shop, wholesaler_id).wholesaler_id },
    start.slice(0, 10),
    end.slice(0, 10),
  )
  const rows = list.map((row) => {
    const bill = shop.bills.find((other) => other.bill_id === row.bill_id)
    const source = docOf(shop, row.doc)
    // Goods, returned goods and the opening balance change the receivable amount. Everything else counts as received money.
    const isGoods = row.cause === 'goods' || row.cause === 'opening'
    return {
      relation_sn: bill?.bill_sn ?? source.sn,
      created: bill?.created ?? (source.created || row.created),
      receipt_time: row.date,
      receipt_type_name: typeOf(row, bill?.isStandalone),
      remark: remarkOf(row),
      order_remark: bill ? bill.remark : source.remark,
      receivable_money: isGoods ? row.amount : money(0),
      receipt_money: isGoods ? money(0) : multiply(row.amount, -1),
      closing_balance: row.balance,
    }
  })
  const receivable = sum(rows, (row) => row.receivable_money)
  return {
    opening_balance: opening,
    closing_balance: closing,
    receivable_money_sum: receivable,
    receipt_money_sum: subtract(
      sum([opening, receivable], (part) => part),
      closing,
    ),
    list: rows,
  }
}

/** Renames the fields of a row for money that was paid out, because the app expects other names for it. */
const paidOut = ({
  receipt_time: payment_time,
  receipt_type_name: payment_type_name,
  receivable_money: payable_money,
  receipt_money: payment_money,
  ...row
}: ReturnType<typeof statementOf>['list'][number]) => ({ ...row, payment_time, payment_type_name, payable_money, payment_money })

export const statementRoutes: Handlers<Pick<typeof financeApi, 'wholesalerBill' | 'wholesalerBillShare'>> = withRight(
  'fund_customer_payment_details',
  {
    wholesalerBill({ wholesaler_id, start, end }, { shop }) {
      const { list, ...sums } = statementOf(shop, wholesaler_id, start, end)
      return { ...sums, list: list.map((row) => (compare(row.receipt_money, 0) < 0 ? paidOut(row) : row)) }
    },
    wholesalerBillShare({ wholesaler_id, system_type, start, end }, call) {
      const { shop } = call
      const { name, wholesaler_id: id } = findCustomer(shop, wholesaler_id)
      const { url, mini } = sharedLinks(call, { kind: 'statement', id, start, end })
      const isMini = system_type === '2'
      return {
        title: `${shop.info.shop_name}的对账单`,
        desc: `${name} ${start}至${end}的对账单`,
        shop_logo: shop.info.shop_logo,
        url,
        image: shop.info.shop_logo,
        mini_wechat_id: isMini ? 'gh_demo' : '',
        mini_wechat_url: isMini ? mini : '',
      }
    },
  },
)

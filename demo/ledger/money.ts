import { add, compare, isZero, money, multiply, subtract, sum, type Money } from '@/common/money'
import { Refusal } from '../serve'
import { nextId, type Shop } from '../world'
import { groupBy, isSame, numberOf, type Entry, type Ref } from './entry'

/**
 * One change of what stands between the shop and a partner. A debt is above 0 for what is sold or bought: the customer
 * owes it to the shop, the shop to its supplier. Returns are below 0. An account is above 0 for money paid ahead.
 */
export interface Posting {
  partner: Ref
  account: 'debt' | 'advance' | 'cash_back'
  cause: 'opening' | 'goods' | 'money' | 'discount' | 'top-up'
  amount: Money
  /** the order, return or purchase that it is for */
  doc?: Ref
  /** the bill that it came with */
  bill_id?: number
  /** day that it counts for */
  date: string
  created: string
}

/** Money that came in or went out at once, for any number of documents: 收款单, 付款单. */
export interface Bill {
  bill_id: number
  bill_sn: string
  partner: Ref
  /** above 0 in, below 0 out */
  money: Money
  discount: Money
  /** 1 the deposit, 2 the rebate account, others the shop's own */
  payment_method_id: number
  created: string
  /** 2 = voided */
  status: 1 | 2
}

const of = (postings: Posting[], wanted: Partial<Pick<Posting, 'account' | 'cause'>> & { partner?: Ref; doc?: Ref }) =>
  postings.filter((row) => (!wanted.account || row.account === wanted.account) && (!wanted.cause || row.cause === wanted.cause) && (!wanted.partner || isSame(row.partner, wanted.partner)) && (!wanted.doc || isSame(row.doc, wanted.doc)))

export const balance = ({ postings }: Shop, wanted: Parameters<typeof of>[1]): Money => sum(of(postings, wanted), (row) => row.amount)
export const unpaidOf = (shop: Shop, doc: Ref) => balance(shop, { account: 'debt', doc })
export const paidOf = (shop: Shop, doc: Ref) => subtract(money(0), balance(shop, { account: 'debt', cause: 'money', doc }))

/** The only way into the postings: the partner's own figures follow. */
export function post({ shop, now }: Pick<Entry, 'shop' | 'now'>, rows: (Omit<Posting, 'created' | 'date'> & { date?: string })[]): void {
  shop.postings.push(...rows.filter((row) => !isZero(row.amount)).map((row) => ({ created: now, ...row, date: row.date ?? now.slice(0, 10) })))
  for (const partner of new Set(rows.map((row) => row.partner))) follow(shop, partner)
}

function follow(shop: Shop, partner: Ref): void {
  const customer = partner.kind === 'customer' && shop.customers.find((row) => row.wholesaler_id === partner.id)
  if (!customer) return
  const debts = groupBy(of(shop.postings, { account: 'debt', partner }), ({ doc }) => doc?.id)
  const open = [...debts.values()].filter((rows) => compare(sum(rows, (row) => row.amount), 0) > 0)
  customer.use_credit_money = balance(shop, { account: 'debt', partner })
  customer.owed_since = open.map(([first]) => first.date).sort()[0] ?? ''
  customer.advance = balance(shop, { account: 'advance', partner })
}

/** What a document costs from now on. What has been paid beyond it becomes the partner's deposit. */
export function charge(entry: Entry, partner: Ref, doc: Ref, due: Money, date?: string): void {
  const { shop } = entry
  post(entry, [{ partner, account: 'debt', cause: 'goods', doc, date, amount: subtract(due, balance(shop, { account: 'debt', cause: 'goods', doc })) }])
  const surplus = subtract(money(0), unpaidOf(shop, doc))
  if (compare(due, 0) >= 0 && compare(surplus, 0) > 0) post(entry, [{ partner, account: 'debt', cause: 'money', doc, amount: surplus }, { partner, account: 'advance', cause: 'money', doc, amount: surplus }])
}

const size = (amount: Money) => (compare(amount, 0) < 0 ? multiply(amount, -1) : amount)

/** Spreads money and discount over documents, the first in the list first; what is left becomes a deposit. */
export function pay(entry: Entry, partner: Ref, docs: Ref[], { money: paid, discount = money(0), payment_method_id }: { money: Money; discount?: Money; payment_method_id: number }): Bill {
  const { world, shop, now } = entry
  const from = payment_method_id === 1 ? 'advance' : payment_method_id === 2 ? 'cash_back' : undefined
  if (from && compare(balance(shop, { account: from, partner }), paid) < 0) throw new Refusal('账户余额不足')
  const bill_id = nextId(world)
  const bill: Bill = { bill_id, bill_sn: numberOf('receipt', entry, bill_id), partner, money: paid, discount, payment_method_id, created: now, status: 1 }
  shop.bills.push(bill)
  if (from) post(entry, [{ partner, account: from, cause: 'money', bill_id, amount: multiply(paid, -1) }])
  const left = { discount, money: paid }
  for (const doc of docs) {
    for (const cause of ['discount', 'money'] as const) {
      const open = unpaidOf(shop, doc)
      const part = compare(size(left[cause]), size(open)) < 0 ? left[cause] : open
      left[cause] = subtract(left[cause], part)
      post(entry, [{ partner, account: 'debt', cause, doc, bill_id, amount: multiply(part, -1) }])
    }
  }
  post(entry, [{ partner, account: 'advance', cause: 'money', bill_id, amount: left.money }])
  return bill
}

/** Takes back all that came with a bill. */
export function voidBill(entry: Entry, bill: Bill): void {
  if (bill.status === 2) throw new Refusal('单据已作废')
  bill.status = 2
  post(entry, entry.shop.postings.filter((row) => row.bill_id === bill.bill_id).map((row) => ({ ...row, amount: multiply(row.amount, -1), created: entry.now })))
}

/** One row a document and day, with the balance after it. */
export function statement({ postings }: Shop, partner: Ref, start: string, end: string) {
  const rows = of(postings, { account: 'debt', partner }).sort((a, b) => (a.date < b.date ? -1 : 1))
  let closing = sum(rows.filter((row) => row.date < start), (row) => row.amount)
  const opening = closing
  return { opening, list: rows.filter((row) => row.date >= start && row.date <= end).map((row) => ({ ...row, balance: (closing = add(closing, row.amount)) })), closing }
}

import { add, compare, isZero, money, multiply, roundMoney, subtract, sum, type Money } from '@/common/money'
import { BillStatus } from '@/features/finance/finance.api'
import { createIndex } from '../tableIndex'
import { customerById } from '../names'
import type { StoredOrder } from '../order/tables'
import { Refusal } from '../handlers'
import { nextId, type Shop } from '../world'
import { createNumber, groupBy, isSameRef, log, recordOf, refKey, type ActionContext, type Ref } from './documents'

/**
 * One change of the balance between the shop and a customer or supplier. In `debt`, sales (the customer owes the shop), purchases
 * (the shop owes the supplier) and refunds are above 0, returns and payments below 0. In the other accounts, money that is put in
 * is above 0, and money that is spent below 0.
 */
export interface Posting {
  partner: Ref
  account: 'debt' | 'advance' | 'cash_back'
  /** `offset` = settled by a return */
  cause: 'opening' | 'goods' | 'money' | 'offset' | 'discount' | 'top-up'
  amount: Money
  /** the order, return or purchase that it is for */
  doc?: Ref
  /** `offset`: the document on the other side */
  against?: Ref
  /** the bill that created it, and how this part of the bill was paid */
  bill_id?: number
  payment_method_id?: number
  account_id?: number
  /** It reverses a posting of a voided bill. */
  isReversal?: boolean
  /** details of a change that staff made to an account by hand */
  entered?: { sn: string; deposit_id: number; add_time: string; remark: string; image: string[] }
  /** accounting date */
  date: string
  created: string
}

/** A receipt or a payment, for any number of documents. */
export interface StoredBill {
  bill_id: number
  bill_sn: string
  partner: Ref
  /** in = to the shop */
  way: 'in' | 'out'
  parts: PaymentPart[]
  /** amount waived in addition to the paid parts */
  discount: Money
  /** the documents that it has paid for */
  docs: Ref[]
  /** when it was paid, and when it was entered */
  date: string
  created: string
  manage_id: number
  true_name: string
  remark: string
  image: string[]
  /** Entered as a receipt or payment of its own, not on the page of the document that it pays. */
  isStandalone: boolean
  /** 2 = voided */
  status: BillStatus
  cancel_remark: string
}

export interface PaymentPart {
  /** 1 = the partner's deposit, 2 = the partner's rebate account, others = cash, bank transfer and so on */
  payment_method_id: number
  account_id?: number
  money: Money
}

const ACCOUNTS = { 1: ['advance', '预存款余额不足'], 2: ['cash_back', '返利余额不足'] } as const
const accountOf = (method: number) => ACCOUNTS[method as 1 | 2]

// ——— sums, updated with each posting ———

/** Returns the key of what a debt belongs to: a document, or the partner's opening balance. */
const debtKey = ({ doc, partner }: Pick<Posting, 'doc' | 'partner'>) => (doc ? refKey(doc) : `opening ${refKey(partner)}`)

/** Returns the keys of the sums that a posting is added to. Accounts also have a sum for each document that money came from. */
export const sumKeysOf = (row: Posting) => [
  `${row.account} ${refKey(row.partner)}`,
  ...(row.account === 'debt'
    ? [debtKey(row), `${row.cause} ${debtKey(row)}`]
    : row.doc
      ? [`${row.account} ${row.cause} ${refKey(row.doc)}`]
      : []),
]

const sumAt = ({ sums }: Shop, key: string) => sums[key] ?? money(0)
export const balance = (shop: Shop, { account, partner }: Pick<Posting, 'account' | 'partner'>): Money =>
  sumAt(shop, `${account} ${refKey(partner)}`)
export const unpaidOf = (shop: Shop, doc: Ref) => sumAt(shop, refKey(doc))
export const chargedFor = (shop: Shop, doc: Ref) => sumAt(shop, `goods ${refKey(doc)}`)
/** Returns when a document was first charged, and the accounting date of that. */
export const firstCharge = (shop: Shop, doc: Ref): Pick<Posting, 'created' | 'date'> | undefined =>
  postingsBy(shop.postings, refKey(doc)).find((row) => row.cause === 'goods')
const settledBy = (shop: Shop, cause: Posting['cause'], doc: Ref) => subtract(money(0), sumAt(shop, `${cause} ${refKey(doc)}`))
export const paidOf = (shop: Shop, doc: Ref) => settledBy(shop, 'money', doc)
export const discountOf = (shop: Shop, doc: Ref) => settledBy(shop, 'discount', doc)
/** Returns how much of a document was settled by returned goods. */
export const offsetOf = (shop: Shop, doc: Ref) => settledBy(shop, 'offset', doc)

type NewPosting = Omit<Posting, 'created' | 'date'> & { date?: string }

/** Adds postings, and updates the sums, customers and orders that depend on them. Nothing else may add to `shop.postings`. */
export function post({ shop, now }: Pick<ActionContext, 'shop' | 'now'>, rows: NewPosting[]): void {
  const posted = rows.filter((row) => !isZero(row.amount)).map((row) => ({ ...row, created: now, date: row.date ?? now.slice(0, 10) }))
  shop.postings.push(...posted)
  for (const row of posted) for (const key of sumKeysOf(row)) shop.sums[key] = add(shop.sums[key], row.amount)
  for (const partner of new Map(posted.map((row) => [refKey(row.partner), row.partner])).values()) updateCustomerBalances(shop, partner)
  for (const { doc } of posted)
    for (const order of doc?.kind === 'order' ? orderBy(shop.orders, doc.id) : []) updateOrderPayment(shop, order)
}

const postingsBy = createIndex<Posting>((row) => [refKey(row.partner), ...(row.doc ? [refKey(row.doc)] : [])])
const orderBy = createIndex<StoredOrder>((order) => [order.order_id])

function updateCustomerBalances(shop: Shop, partner: Ref): void {
  const customer = partner.kind === 'customer' && customerById(shop, partner.id)
  if (!customer) return
  const owed = postingsBy(shop.postings, refKey(partner)).filter(
    (row) => row.account === 'debt' && ['opening', 'goods'].includes(row.cause) && compare(sumAt(shop, debtKey(row)), 0) > 0,
  )
  Object.assign(customer, {
    use_credit_money: balance(shop, { account: 'debt', partner }),
    owed_since: owed.reduce((first, { date }) => (!first || date < first ? date : first), ''),
    advance: balance(shop, { account: 'advance', partner }),
    cash_back: balance(shop, { account: 'cash_back', partner }),
  })
}

/** Updates the payment fields of an order from the postings. */
export function updateOrderPayment(shop: Shop, order: StoredOrder): void {
  const doc = { kind: 'order', id: order.order_id } as const
  order.paid_money = paidOf(shop, doc)
  order.unpaid_money = unpaidOf(shop, doc)
  // If returned goods alone have settled an order, it has nothing to pay (4) instead of being paid (3).
  const isBegun = compare(add(order.paid_money, discountOf(shop, doc)), 0) > 0
  order.finance_status = isZero(order.total_payed)
    ? 4
    : order.status < 0
      ? 1
      : isZero(order.unpaid_money)
        ? isBegun
          ? 3
          : 4
        : isBegun
          ? 2
          : 1
  if ('presell_paid' in order.order_presell)
    Object.assign(order.order_presell, {
      presell_paid: order.paid_money,
      deposit_status: isBegun ? 2 : 1,
      final_pay_status: order.finance_status >= 3 ? 3 : 1,
    })
}

// ——— debts ———

const absolute = (amount: Money) => (compare(amount, 0) < 0 ? multiply(amount, -1) : amount)
const smaller = (a: Money, b: Money) => (compare(a, b) < 0 ? a : b)

/**
 * Returns the accounting date of a change to a document. On the day that the document was entered, it is the document's own
 * date; later it is today, or the document's date if that is still to come. So later changes leave the figures of past months alone.
 */
export function bookingDay(
  { now }: Pick<ActionContext, 'now'>,
  { created, accounting_date }: { created: string; accounting_date: string },
) {
  const [today, own] = [now, accounting_date].map((time) => time.slice(0, 10))
  return created.slice(0, 10) === today || own > today ? own : today
}

/** Returns postings that move money between a document and the partner's deposit. An amount above 0 goes into the deposit. */
const depositPostings = (partner: Ref, doc: Ref, cause: 'money' | 'offset', amount: Money) =>
  (['debt', 'advance'] as const).map((account) => ({ partner, account, cause, doc, amount }))

/**
 * Moves money back from the deposit to the document that it came from, as far as the document is unpaid again and the deposit
 * still has it.
 */
function reclaim(context: ActionContext, partner: Ref, doc: Ref): void {
  const { shop } = context
  for (const cause of ['offset', 'money'] as const) {
    const given = sumAt(shop, `advance ${cause} ${refKey(doc)}`)
    const amount = [given, unpaidOf(shop, doc), balance(shop, { account: 'advance', partner })].reduce(smaller)
    if (compare(amount, 0) > 0) post(context, depositPostings(partner, doc, cause, multiply(amount, -1)))
  }
}

/**
 * Sets what a document costs. If more has been paid than that, the rest becomes the partner's deposit, and is moved back if the
 * document gets more expensive again. A discount beyond the new price is lost.
 */
export function setCharge(context: ActionContext, partner: Ref, doc: Ref, due: Money, date?: string): void {
  const { shop } = context
  post(context, [{ partner, account: 'debt', cause: 'goods', doc, date, amount: subtract(due, chargedFor(shop, doc)) }])
  if (compare(due, 0) < 0) return
  reclaim(context, partner, doc)
  for (const cause of ['money', 'offset', 'discount'] as const) {
    const surplus = smaller(subtract(money(0), unpaidOf(shop, doc)), settledBy(shop, cause, doc))
    if (compare(surplus, 0) <= 0) continue
    post(
      context,
      cause === 'discount' ? [{ partner, account: 'debt', cause, doc, amount: surplus }] : depositPostings(partner, doc, cause, surplus),
    )
  }
}

/** Changes the accounting date of all that was charged for a document so far. */
export function changeAccountingDate({ shop }: ActionContext, partner: Ref, doc: Ref, date: string): void {
  for (const row of postingsBy(shop.postings, refKey(doc))) if (row.cause === 'goods') row.date = date
  updateCustomerBalances(shop, partner)
}

/** Returns what is open of a document, or without one, of the partner's opening balance. */
const openOf = (shop: Shop, partner: Ref, doc?: Ref) => sumAt(shop, debtKey({ doc, partner }))

/** Settles a debt with a return (`credit`), as far as both are open, and returns the amount. `undefined` stands for the opening balance. */
export function offset(context: ActionContext, partner: Ref, credit: Ref | undefined, debt: Ref | undefined): Money {
  const amount = smaller(subtract(money(0), openOf(context.shop, partner, credit)), openOf(context.shop, partner, debt))
  if (compare(amount, 0) <= 0) return money(0)
  const row = { partner, account: 'debt', cause: 'offset' } as const
  post(context, [
    { ...row, doc: debt, against: credit ?? partner, amount: multiply(amount, -1) },
    { ...row, doc: credit, against: debt ?? partner, amount },
  ])
  return amount
}

/** Lets documents with a negative open amount (like returns) settle those with a positive one, in the order of the list. */
function offsetAll(context: ActionContext, partner: Ref, docs: (Ref | undefined)[]): void {
  const [credits, debts] = [-1, 1].map((side) => docs.filter((doc) => compare(openOf(context.shop, partner, doc), 0) === side))
  for (const credit of credits) for (const debt of debts) offset(context, partner, credit, debt)
}

// ——— receipts, payments and refunds ———

export type PaymentDetails = { parts: PaymentPart[]; discount?: Money } & Partial<
  Pick<StoredBill, 'date' | 'remark' | 'image' | 'isStandalone'>
>

/** Returns the opening balance (`undefined`) and all documents that aren't settled, including returns, oldest first. */
function openDocuments(shop: Shop, partner: Ref): (Ref | undefined)[] {
  const docs = new Map(postingsBy(shop.postings, refKey(partner)).flatMap(({ doc }) => (doc ? [[refKey(doc), doc]] : [])))
  const createdOf = (doc: Ref) => String(recordOf(shop, doc)?.created ?? '')
  const open = [...docs.values()].filter((doc) => !isZero(unpaidOf(shop, doc)))
  return [undefined, ...open.sort((a, b) => createdOf(a).localeCompare(createdOf(b)))]
}

/**
 * Books a receipt, a payment or a refund. It settles the chosen documents in the order of the list. If none are chosen, it
 * settles all that is open after returns have been deducted, and the rest becomes a deposit. Customers pay the shop, the shop
 * pays its suppliers, and refunds go the other way.
 */
export function pay(
  context: ActionContext,
  partner: Ref,
  chosen: Ref[],
  { parts: given, discount = money(0), date = context.now, remark = '', image = [], isStandalone = false }: PaymentDetails,
): StoredBill {
  const { world, shop, now, staff } = context
  const parts = given.filter((part) => !isZero(part.money))
  const total = add(
    discount,
    sum(parts, (part) => part.money),
  )
  if ([discount, ...parts.map((part) => part.money)].some((amount) => compare(amount, 0) < 0 || compare(amount, roundMoney(amount))))
    throw new Refusal('金额不正确')
  if (isZero(total)) throw new Refusal('请填写付款金额')

  const isChosen = chosen.length > 0
  const docs = isChosen ? chosen : openDocuments(shop, partner)
  const open = sum(docs, (doc) => openOf(shop, partner, doc))
  const isRefund = isChosen && compare(open, 0) < 0
  if (isChosen && compare(total, absolute(open)) > 0)
    throw new Refusal(
      isRefund ? '退款金额不能大于待退金额' : partner.kind === 'supplier' ? '付款金额不能大于待付金额' : '收款金额不能大于待收金额',
    )
  if (!isChosen && !isZero(discount) && compare(discount, open) > 0) throw new Refusal('现金折扣不能大于欠款')
  for (const part of parts) {
    const [account, refusal] = accountOf(part.payment_method_id) ?? []
    if (account && !isChosen) throw new Refusal('请选择付款方式')
    const taken = sum(parts, (other) => (other.payment_method_id === part.payment_method_id ? other.money : undefined))
    if (account && !isRefund && compare(balance(shop, { account, partner }), taken) < 0) throw new Refusal(refusal)
  }

  const bill_id = nextId(world)
  const way = (partner.kind === 'supplier') !== isRefund ? 'out' : 'in'
  const sign = isRefund ? 1 : -1
  offsetAll(context, partner, docs)
  const left = docs
    .map((doc) => ({ doc, open: multiply(openOf(shop, partner, doc), -sign), paid: money(0) }))
    .filter((row) => compare(row.open, 0) > 0)
  const rows: NewPosting[] = []
  const settle = (amount: Money, how: Pick<Posting, 'cause' | 'payment_method_id' | 'account_id'>) => {
    for (const row of left) {
      if (isZero(amount)) break
      const part = smaller(amount, row.open)
      row.open = subtract(row.open, part)
      row.paid = add(row.paid, part)
      amount = subtract(amount, part)
      rows.push({ partner, account: 'debt', doc: row.doc, bill_id, amount: multiply(part, sign), ...how })
    }
    if (!isChosen) rows.push({ partner, account: 'advance', bill_id, amount, ...how, cause: 'top-up' })
  }
  // If no documents are chosen, the discount is used first: money that is left over becomes a deposit, but a discount would be lost.
  if (!isChosen) settle(discount, { cause: 'discount' })
  for (const { payment_method_id, account_id, money: amount } of parts) {
    const [account] = accountOf(payment_method_id) ?? []
    if (account) rows.push({ partner, account, cause: 'money', bill_id, amount: multiply(amount, sign) })
    settle(amount, { cause: 'money', payment_method_id, account_id })
  }
  if (isChosen) settle(discount, { cause: 'discount' })
  post(
    context,
    rows.map((row) => ({ ...row, date: date.slice(0, 10) })),
  )
  // If the partner owes nothing in total, open returns settle the open documents. Otherwise these would still be shown as unpaid.
  if (isChosen && compare(balance(shop, { account: 'debt', partner }), 0) <= 0) offsetAll(context, partner, openDocuments(shop, partner))
  const settled = left.flatMap(({ doc, paid }) => (doc && !isZero(paid) ? { doc, paid } : []))
  for (const { doc, paid } of settled) log(context, doc, `${way === 'in' ? '收款' : isRefund ? '退款' : '付款'}${Number(paid)}元`)
  const bill: StoredBill = {
    bill_id,
    bill_sn: createNumber(way === 'in' ? 'receipt' : 'payment', context, bill_id),
    partner,
    way,
    parts,
    discount,
    docs: settled.map(({ doc }) => doc),
    date,
    created: now,
    manage_id: staff.manage_id,
    true_name: staff.true_name,
    remark,
    image,
    isStandalone,
    status: BillStatus.valid,
    cancel_remark: '',
  }
  shop.bills.push(bill)
  return bill
}

/** Voids a bill and reverses its postings. This includes money that has become a deposit since, because its document got cheaper. */
export function voidBill(context: ActionContext, bill: StoredBill, cancel_remark = ''): void {
  const { shop } = context
  const { partner, docs } = bill
  if (bill.status === BillStatus.void) throw new Refusal('单据已作废')
  const day = bookingDay(context, { ...bill, accounting_date: bill.date })
  const reversals: NewPosting[] = postingsBy(shop.postings, refKey(partner))
    .filter((row) => row.bill_id === bill.bill_id)
    .map((row) => ({ ...row, amount: multiply(row.amount, -1), isReversal: true, date: day }))
  const isRefund = (partner.kind === 'supplier') === (bill.way === 'in')
  for (const doc of isRefund ? [] : docs) {
    for (const cause of ['money', 'discount'] as const) {
      const returned = sum(reversals, (row) => (row.cause === cause && row.doc && isSameRef(row.doc, doc) ? row.amount : undefined))
      const moved = subtract(returned, settledBy(shop, cause, doc))
      if (compare(moved, 0) <= 0) continue
      const row = { partner, cause, doc, amount: multiply(moved, -1), isReversal: true }
      reversals.push({ ...row, account: 'debt' }, ...(cause === 'money' ? [{ ...row, account: 'advance' } as const] : []))
    }
  }
  for (const [account, refusal] of Object.values(ACCOUNTS)) {
    const change = sum(
      reversals.filter((row) => row.account === account),
      (row) => row.amount,
    )
    if (compare(change, 0) < 0 && compare(add(balance(shop, { account, partner }), change), 0) < 0) throw new Refusal(refusal)
  }
  Object.assign(bill, { status: 2, cancel_remark })
  post(context, reversals)
  for (const doc of docs) {
    reclaim(context, partner, doc)
    log(context, doc, `作废${bill.bill_sn}`)
  }
}

/** Returns what a bill has settled, one row for each document. The row without a document is the opening balance. */
export const settlementsOf = ({ postings }: Shop, bill: StoredBill) =>
  [
    ...groupBy(
      postingsBy(postings, refKey(bill.partner)).filter((row) => row.bill_id === bill.bill_id && row.account === 'debt' && !row.isReversal),
      ({ doc }) => doc && refKey(doc),
    ).values(),
  ].map((rows) => ({
    doc: rows[0].doc,
    amount: absolute(sum(rows, (row) => row.amount)),
    discount: absolute(sum(rows, (row) => (row.cause === 'discount' ? row.amount : undefined))),
  }))

// ——— accounts ———

/** Puts money into a partner's account by hand, or with an amount below 0 takes some out. */
export function adjustAccount(
  context: ActionContext,
  partner: Ref,
  account: 'advance' | 'cash_back',
  amount: Money,
  { entered, ...how }: Pick<Posting, 'payment_method_id' | 'account_id'> & { entered: Omit<NonNullable<Posting['entered']>, 'sn'> },
): void {
  if (isZero(amount) || compare(amount, roundMoney(amount))) throw new Refusal('金额不正确')
  if (compare(add(balance(context.shop, { account, partner }), amount), 0) < 0) throw new Refusal('扣款金额不能大于账户余额')
  const sn = createNumber('fund', context, nextId(context.world))
  post(context, [{ partner, account, cause: 'top-up', amount, date: entered.add_time.slice(0, 10), entered: { ...entered, sn }, ...how }])
}

/** Returns all changes of a partner's accounts, each with the balances after it, newest first. */
export function accountChangesOf({ postings }: Shop, partner: Ref) {
  let balances = { advance: money(0), cash_back: money(0) }
  return postingsBy(postings, refKey(partner))
    .flatMap((row) => {
      if (row.account === 'debt') return []
      balances = { ...balances, [row.account]: add(balances[row.account], row.amount) }
      return [{ ...row, balances }]
    })
    .reverse()
}

/**
 * Returns the payments for a document, newest first: one row for each way of payment, and one for a discount. Those of voided
 * bills are included.
 */
export const paymentsOf = (shop: Shop, doc: Ref) =>
  postingsBy(shop.postings, refKey(doc))
    .filter((row) => row.account === 'debt' && row.bill_id && !row.isReversal)
    .map((row) => ({ ...row, amount: absolute(row.amount), bill: shop.bills.find((bill) => bill.bill_id === row.bill_id)! }))
    .reverse()

/**
 * Returns what has changed a partner's debt in a period, one row for each bill or document, with the debt after it (`balance`)
 * and what a bill added to the deposit (`deposit`).
 */
export function statement({ postings }: Shop, partner: Ref, start: string, end: string) {
  const isDebt = (row: Posting) => row.account === 'debt'
  // Postings between a return and the order that it settles are left out, because they cancel each other out.
  const own = postingsBy(postings, refKey(partner)).filter(
    (row) => (isDebt(row) ? !row.against : row.bill_id && row.cause === 'top-up') && row.date <= end,
  )
  const opening = sum(own, (row) => (isDebt(row) && row.date < start ? row.amount : undefined))
  const within = own.filter((row) => row.date >= start).sort((a, b) => a.date.localeCompare(b.date))
  let closing = opening
  const list = [...groupBy(within, ({ bill_id, cause, doc }) => bill_id ?? `${cause === 'goods'} ${doc && refKey(doc)}`).values()]
    .map((same) => ({
      ...same[0],
      amount: sum(same, (row) => (isDebt(row) ? row.amount : undefined)),
      discount: absolute(sum(same, (row) => (row.cause === 'discount' ? row.amount : undefined))),
      deposit: sum(same, (row) => (isDebt(row) ? undefined : row.amount)),
    }))
    .filter((row) => !isZero(row.amount) || !isZero(row.deposit))
    .map((row) => ({ ...row, balance: (closing = add(closing, row.amount)) }))
  return { opening, list, closing }
}

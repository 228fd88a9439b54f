import { add, compare, isZero, money, multiply, roundMoney, subtract, sum, type Money } from '@/common/money'
import { BillStatus } from '@/features/finance/finance.api'
import { lookup } from '../lookup'
import { customerById } from '../names'
import type { StoredOrder } from '../order/tables'
import { Refusal } from '../serve'
import { nextId, type Shop } from '../world'
import { groupBy, isSameRef, log, numberOf, recordOf, refKey, type Entry, type Ref } from './entry'

/**
 * One change of what stands between the shop and a partner. A debt is above 0 for what is sold or bought: the customer
 * owes it to the shop, the shop to its supplier. Returns are below 0. An account is above 0 for money paid ahead.
 */
export interface Posting {
  partner: Ref
  account: 'debt' | 'advance' | 'cash_back'
  /** `offset` = a return has paid for it */
  cause: 'opening' | 'goods' | 'money' | 'offset' | 'discount' | 'top-up'
  amount: Money
  /** the order, return or purchase that it is for */
  doc?: Ref
  /** `offset`: the document on the other side */
  against?: Ref
  /** the bill that it came with, and how that part of it was paid */
  bill_id?: number
  payment_method_id?: number
  account_id?: number
  /** It takes back what came with a bill. */
  isReversal?: boolean
  /** what staff have entered by hand in an account */
  entered?: { sn: string; deposit_id: number; add_time: string; remark: string; image: string[] }
  /** day that it counts for */
  date: string
  created: string
}

/** Money that came in or went out at once, for any number of documents. */
export interface StoredBill {
  bill_id: number
  bill_sn: string
  partner: Ref
  /** in = to the shop */
  way: 'in' | 'out'
  parts: Part[]
  /** what was let off besides */
  discount: Money
  /** what it has paid */
  docs: Ref[]
  /** when it was paid, and when it was noted */
  date: string
  created: string
  manage_id: number
  true_name: string
  remark: string
  image: string[]
  /** Made on its own, not on the page of its one document. */
  isFree: boolean
  /** 2 = voided */
  status: BillStatus
  cancel_remark: string
}

export interface Part {
  /** 1 the partner's prepaid account, 2 his rebate account, others the shop's own */
  payment_method_id: number
  account_id?: number
  money: Money
}

const ACCOUNTS = { 1: ['advance', '预存款余额不足'], 2: ['cash_back', '返利余额不足'] } as const
const accountOf = (method: number) => ACCOUNTS[method as 1 | 2]

// ——— sums, kept as postings come ———

/** What a debt is for: a document, or what was owed before there were any. */
const subject = ({ doc, partner }: Pick<Posting, 'doc' | 'partner'>) => (doc ? refKey(doc) : `opening ${refKey(partner)}`)

/** The sums that a posting counts in. What an account has from a document is one of them. */
export const sumKeysOf = (row: Posting) => [
  `${row.account} ${refKey(row.partner)}`,
  ...(row.account === 'debt'
    ? [subject(row), `${row.cause} ${subject(row)}`]
    : row.doc
      ? [`${row.account} ${row.cause} ${refKey(row.doc)}`]
      : []),
]

const sumAt = ({ sums }: Shop, key: string) => sums[key] ?? money(0)
export const balance = (shop: Shop, { account, partner }: Pick<Posting, 'account' | 'partner'>): Money =>
  sumAt(shop, `${account} ${refKey(partner)}`)
export const unpaidOf = (shop: Shop, doc: Ref) => sumAt(shop, refKey(doc))
export const chargedFor = (shop: Shop, doc: Ref) => sumAt(shop, `goods ${refKey(doc)}`)
/** When it was first charged, and the day that this counts for. */
export const firstCharge = (shop: Shop, doc: Ref): Pick<Posting, 'created' | 'date'> | undefined =>
  postingsBy(shop.postings, refKey(doc)).find((row) => row.cause === 'goods')
const settledBy = (shop: Shop, cause: Posting['cause'], doc: Ref) => subtract(money(0), sumAt(shop, `${cause} ${refKey(doc)}`))
export const paidOf = (shop: Shop, doc: Ref) => settledBy(shop, 'money', doc)
export const discountOf = (shop: Shop, doc: Ref) => settledBy(shop, 'discount', doc)
/** What returned goods have paid of it. */
export const offsetOf = (shop: Shop, doc: Ref) => settledBy(shop, 'offset', doc)

type NewPosting = Omit<Posting, 'created' | 'date'> & { date?: string }

/** The only way into the postings: sums and records follow. */
export function post({ shop, now }: Pick<Entry, 'shop' | 'now'>, rows: NewPosting[]): void {
  const posted = rows.filter((row) => !isZero(row.amount)).map((row) => ({ ...row, created: now, date: row.date ?? now.slice(0, 10) }))
  shop.postings.push(...posted)
  for (const row of posted) for (const key of sumKeysOf(row)) shop.sums[key] = add(shop.sums[key], row.amount)
  for (const partner of new Map(posted.map((row) => [refKey(row.partner), row.partner])).values()) showDebt(shop, partner)
  for (const { doc } of posted) for (const order of doc?.kind === 'order' ? orderBy(shop.orders, doc.id) : []) showPaid(shop, order)
}

const postingsBy = lookup<Posting>((row) => [refKey(row.partner), ...(row.doc ? [refKey(row.doc)] : [])])
const orderBy = lookup<StoredOrder>((order) => [order.order_id])

function showDebt(shop: Shop, partner: Ref): void {
  const customer = partner.kind === 'customer' && customerById(shop, partner.id)
  if (!customer) return
  const owed = postingsBy(shop.postings, refKey(partner)).filter(
    (row) => row.account === 'debt' && ['opening', 'goods'].includes(row.cause) && compare(sumAt(shop, subject(row)), 0) > 0,
  )
  Object.assign(customer, {
    use_credit_money: balance(shop, { account: 'debt', partner }),
    owed_since: owed.reduce((first, { date }) => (!first || date < first ? date : first), ''),
    advance: balance(shop, { account: 'advance', partner }),
    cash_back: balance(shop, { account: 'cash_back', partner }),
  })
}

/** An order shows what the books know of it. */
export function showPaid(shop: Shop, order: StoredOrder): void {
  const doc = { kind: 'order', id: order.order_id } as const
  order.paid_money = paidOf(shop, doc)
  order.unpaid_money = unpaidOf(shop, doc)
  // Goods that came back unpaid leave nothing to collect.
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

const size = (amount: Money) => (compare(amount, 0) < 0 ? multiply(amount, -1) : amount)
const least = (a: Money, b: Money) => (compare(a, b) < 0 ? a : b)

/**
 * The day that a change counts for: when its document is entered the document's own, later the day of the change, or the own
 * one if that is still to come. So a month that is over stays as it was.
 */
export function bookingDay({ now }: Pick<Entry, 'now'>, { created, accounting_date }: { created: string; accounting_date: string }) {
  const [today, own] = [now, accounting_date].map((time) => time.slice(0, 10))
  return created.slice(0, 10) === today || own > today ? own : today
}

/** Moves money between a document and the partner's deposit: above 0 into the deposit. */
const transfer = (partner: Ref, doc: Ref, cause: 'money' | 'offset', amount: Money) =>
  (['debt', 'advance'] as const).map((account) => ({ partner, account, cause, doc, amount }))

/** The deposit gives back what it got from a document, as far as that is open again. */
function reclaim(entry: Entry, partner: Ref, doc: Ref): void {
  const { shop } = entry
  for (const cause of ['offset', 'money'] as const) {
    const given = sumAt(shop, `advance ${cause} ${refKey(doc)}`)
    const amount = [given, unpaidOf(shop, doc), balance(shop, { account: 'advance', partner })].reduce(least)
    if (compare(amount, 0) > 0) post(entry, transfer(partner, doc, cause, multiply(amount, -1)))
  }
}

/**
 * What a document costs from now on. What was paid beyond it becomes the partner's deposit, and comes back from there should
 * the document get dearer again; a discount lapses.
 */
export function charge(entry: Entry, partner: Ref, doc: Ref, due: Money, date?: string): void {
  const { shop } = entry
  post(entry, [{ partner, account: 'debt', cause: 'goods', doc, date, amount: subtract(due, chargedFor(shop, doc)) }])
  if (compare(due, 0) < 0) return
  reclaim(entry, partner, doc)
  for (const cause of ['money', 'offset', 'discount'] as const) {
    const surplus = least(subtract(money(0), unpaidOf(shop, doc)), settledBy(shop, cause, doc))
    if (compare(surplus, 0) <= 0) continue
    post(entry, cause === 'discount' ? [{ partner, account: 'debt', cause, doc, amount: surplus }] : transfer(partner, doc, cause, surplus))
  }
}

/** All that was charged for a document so far counts for another day. */
export function redate({ shop }: Entry, partner: Ref, doc: Ref, date: string): void {
  for (const row of postingsBy(shop.postings, refKey(doc))) if (row.cause === 'goods') row.date = date
  showDebt(shop, partner)
}

/** What is open of a document, or without one of what was owed before. */
const openOf = (shop: Shop, partner: Ref, doc?: Ref) => sumAt(shop, subject({ doc, partner }))

/** Lets a return pay for what is open of an order, or of what was owed before there were any, and tells how much. */
export function offset(entry: Entry, partner: Ref, credit: Ref | undefined, debt: Ref | undefined): Money {
  const amount = least(subtract(money(0), openOf(entry.shop, partner, credit)), openOf(entry.shop, partner, debt))
  if (compare(amount, 0) <= 0) return money(0)
  const row = { partner, account: 'debt', cause: 'offset' } as const
  post(entry, [
    { ...row, doc: debt, against: credit ?? partner, amount: multiply(amount, -1) },
    { ...row, doc: credit, against: debt ?? partner, amount },
  ])
  return amount
}

/** Lets some documents settle one another, those of the shop's side and of the partner's, as they stand in the list. */
function settleAmong(entry: Entry, partner: Ref, docs: (Ref | undefined)[]): void {
  const [credits, debts] = [-1, 1].map((side) => docs.filter((doc) => compare(openOf(entry.shop, partner, doc), 0) === side))
  for (const credit of credits) for (const debt of debts) offset(entry, partner, credit, debt)
}

// ——— receipts, payments and refunds ———

export type PaidParts = { parts: Part[]; discount?: Money } & Partial<Pick<StoredBill, 'date' | 'remark' | 'image' | 'isFree'>>

/** What was owed before there were documents, then those that are open, returns too, the oldest first. */
function allOpen(shop: Shop, partner: Ref): (Ref | undefined)[] {
  const docs = new Map(postingsBy(shop.postings, refKey(partner)).flatMap(({ doc }) => (doc ? [[refKey(doc), doc]] : [])))
  const createdOf = (doc: Ref) => String(recordOf(shop, doc)?.created ?? '')
  const open = [...docs.values()].filter((doc) => !isZero(unpaidOf(shop, doc)))
  return [undefined, ...open.sort((a, b) => createdOf(a).localeCompare(createdOf(b)))]
}

/**
 * Pays what is open of the chosen documents, the first in the list first. Without any it pays all that is owed once returns are
 * set against it, and the rest becomes a deposit. What the shop owes for a return goes out, what it owes a supplier too.
 */
export function pay(
  entry: Entry,
  partner: Ref,
  chosen: Ref[],
  { parts: given, discount = money(0), date = entry.now, remark = '', image = [], isFree = false }: PaidParts,
): StoredBill {
  const { world, shop, now, staff } = entry
  const parts = given.filter((part) => !isZero(part.money))
  const total = add(
    discount,
    sum(parts, (part) => part.money),
  )
  if ([discount, ...parts.map((part) => part.money)].some((amount) => compare(amount, 0) < 0 || compare(amount, roundMoney(amount))))
    throw new Refusal('金额不正确')
  if (isZero(total)) throw new Refusal('请填写付款金额')

  const isChosen = chosen.length > 0
  const docs = isChosen ? chosen : allOpen(shop, partner)
  const open = sum(docs, (doc) => openOf(shop, partner, doc))
  const isRefund = isChosen && compare(open, 0) < 0
  if (isChosen && compare(total, size(open)) > 0)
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
  settleAmong(entry, partner, docs)
  const left = docs
    .map((doc) => ({ doc, open: multiply(openOf(shop, partner, doc), -sign), paid: money(0) }))
    .filter((row) => compare(row.open, 0) > 0)
  const rows: NewPosting[] = []
  const settle = (amount: Money, how: Pick<Posting, 'cause' | 'payment_method_id' | 'account_id'>) => {
    for (const row of left) {
      if (isZero(amount)) break
      const part = least(amount, row.open)
      row.open = subtract(row.open, part)
      row.paid = add(row.paid, part)
      amount = subtract(amount, part)
      rows.push({ partner, account: 'debt', doc: row.doc, bill_id, amount: multiply(part, sign), ...how })
    }
    if (!isChosen) rows.push({ partner, account: 'advance', bill_id, amount, ...how, cause: 'top-up' })
  }
  // Money that finds no debt is left over, a discount would be lost.
  if (!isChosen) settle(discount, { cause: 'discount' })
  for (const { payment_method_id, account_id, money: amount } of parts) {
    const [account] = accountOf(payment_method_id) ?? []
    if (account) rows.push({ partner, account, cause: 'money', bill_id, amount: multiply(amount, sign) })
    settle(amount, { cause: 'money', payment_method_id, account_id })
  }
  if (isChosen) settle(discount, { cause: 'discount' })
  post(
    entry,
    rows.map((row) => ({ ...row, date: date.slice(0, 10) })),
  )
  // Who owes nothing any more isn't asked for what returned goods have paid long since.
  if (isChosen && compare(balance(shop, { account: 'debt', partner }), 0) <= 0) settleAmong(entry, partner, allOpen(shop, partner))
  const settled = left.flatMap(({ doc, paid }) => (doc && !isZero(paid) ? { doc, paid } : []))
  for (const { doc, paid } of settled) log(entry, doc, `${way === 'in' ? '收款' : isRefund ? '退款' : '付款'}${Number(paid)}元`)
  const bill: StoredBill = {
    bill_id,
    bill_sn: numberOf(way === 'in' ? 'receipt' : 'payment', entry, bill_id),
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
    isFree,
    status: BillStatus.valid,
    cancel_remark: '',
  }
  shop.bills.push(bill)
  return bill
}

/** Takes back all that came with a bill, also what has since become a deposit because its document costs less. */
export function voidBill(entry: Entry, bill: StoredBill, cancel_remark = ''): void {
  const { shop } = entry
  const { partner, docs } = bill
  if (bill.status === BillStatus.void) throw new Refusal('单据已作废')
  const day = bookingDay(entry, { ...bill, accounting_date: bill.date })
  const back: NewPosting[] = postingsBy(shop.postings, refKey(partner))
    .filter((row) => row.bill_id === bill.bill_id)
    .map((row) => ({ ...row, amount: multiply(row.amount, -1), isReversal: true, date: day }))
  const isRefund = (partner.kind === 'supplier') === (bill.way === 'in')
  for (const doc of isRefund ? [] : docs) {
    for (const cause of ['money', 'discount'] as const) {
      const returned = sum(back, (row) => (row.cause === cause && row.doc && isSameRef(row.doc, doc) ? row.amount : undefined))
      const moved = subtract(returned, settledBy(shop, cause, doc))
      if (compare(moved, 0) <= 0) continue
      const row = { partner, cause, doc, amount: multiply(moved, -1), isReversal: true }
      back.push({ ...row, account: 'debt' }, ...(cause === 'money' ? [{ ...row, account: 'advance' } as const] : []))
    }
  }
  for (const [account, refusal] of Object.values(ACCOUNTS)) {
    const change = sum(
      back.filter((row) => row.account === account),
      (row) => row.amount,
    )
    if (compare(change, 0) < 0 && compare(add(balance(shop, { account, partner }), change), 0) < 0) throw new Refusal(refusal)
  }
  Object.assign(bill, { status: 2, cancel_remark })
  post(entry, back)
  for (const doc of docs) {
    reclaim(entry, partner, doc)
    log(entry, doc, `作废${bill.bill_sn}`)
  }
}

/** What a bill has settled, one row a document; without one it is what was owed before. */
export const settledWith = ({ postings }: Shop, bill: StoredBill) =>
  [
    ...groupBy(
      postingsBy(postings, refKey(bill.partner)).filter((row) => row.bill_id === bill.bill_id && row.account === 'debt' && !row.isReversal),
      ({ doc }) => doc && refKey(doc),
    ).values(),
  ].map((rows) => ({
    doc: rows[0].doc,
    amount: size(sum(rows, (row) => row.amount)),
    discount: size(sum(rows, (row) => (row.cause === 'discount' ? row.amount : undefined))),
  }))

// ——— accounts ———

/** Puts money into a partner's account by hand, or with an amount below 0 takes some out. */
export function enter(
  entry: Entry,
  partner: Ref,
  account: 'advance' | 'cash_back',
  amount: Money,
  { entered, ...how }: Pick<Posting, 'payment_method_id' | 'account_id'> & { entered: Omit<NonNullable<Posting['entered']>, 'sn'> },
): void {
  if (isZero(amount) || compare(amount, roundMoney(amount))) throw new Refusal('金额不正确')
  if (compare(add(balance(entry.shop, { account, partner }), amount), 0) < 0) throw new Refusal('扣款金额不能大于账户余额')
  const sn = numberOf('fund', entry, nextId(entry.world))
  post(entry, [{ partner, account, cause: 'top-up', amount, date: entered.add_time.slice(0, 10), entered: { ...entered, sn }, ...how }])
}

/** What has come and gone in a partner's accounts, with what they held after it, the newest first. */
export function movementsOf({ postings }: Shop, partner: Ref) {
  let held = { advance: money(0), cash_back: money(0) }
  return postingsBy(postings, refKey(partner))
    .flatMap((row) => {
      if (row.account === 'debt') return []
      held = { ...held, [row.account]: add(held[row.account], row.amount) }
      return [{ ...row, held }]
    })
    .reverse()
}

/** What was paid for a document, one row for each way of payment, the newest first. */
export const paymentsOf = (shop: Shop, doc: Ref) =>
  postingsBy(shop.postings, refKey(doc))
    .filter((row) => row.account === 'debt' && row.bill_id && !row.isReversal)
    .map((row) => ({ ...row, amount: size(row.amount), bill: shop.bills.find((bill) => bill.bill_id === row.bill_id)! }))
    .reverse()

/** What has changed a partner's debt in a period, one row a document, with the balance after it and what a bill left for his deposit. */
export function statement({ postings }: Shop, partner: Ref, start: string, end: string) {
  const isDebt = (row: Posting) => row.account === 'debt'
  // Returns and the orders that they pay for cancel each other out.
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
      discount: size(sum(same, (row) => (row.cause === 'discount' ? row.amount : undefined))),
      deposit: sum(same, (row) => (isDebt(row) ? undefined : row.amount)),
    }))
    .filter((row) => !isZero(row.amount) || !isZero(row.deposit))
    .map((row) => ({ ...row, balance: (closing = add(closing, row.amount)) }))
  return { opening, list, closing }
}

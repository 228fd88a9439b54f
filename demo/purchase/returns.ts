import { compare, divide, isZero, money, multiply, roundMoney, roundTo, subtract, sum, type Money, type Quantity } from '@/common/money'
import * as returnApi from '@/features/purchase/purchaseReturn.api'
import { PurchaseReturnStatus, type PurchaseReturn } from '@/features/purchase/purchaseReturn.api'
import { BillStatus } from '@/features/finance/finance.api'
import { methodName } from '../finance/names'
import { goodsOf } from '../goods/records'
import { log, needStatus, snOf, type ActionContext } from '../ledger/documents'
import { offset, pay, paymentsOf, setCharge, unpaidOf } from '../ledger/money'
import { enteredLines, moveNow, stockDoc, type Batch, type EnteredLine } from '../ledger/stock'
import { accountName, staffName, supplierName, warehouseName } from '../names'
import { readAmount } from '../order/checks'
import { offlinePart } from '../order/receipts'
import { by, exactly, filterRows, search, since, until } from '../filters'
import { barePage, createRoutes, done, Refusal, withRight, type Handlers, type ServerRoute } from '../handlers'
import { PURCHASES } from '../session/rights'
import { byDate, lineRow } from '../stock/documents'
import { nextId, type Shop } from '../world'
import { unitSize } from './arrivals'
import { findPurchase, purchaseRef, purchaseReturns, returnRef, supplierRef } from './debts'
import type { StoredPurchase, StoredPurchaseReturn } from './tables'

const { find } = purchaseReturns

type Bought = StoredPurchase['lines'][number]

/**
 * Returns how many base units of a purchase line can still be returned: what has arrived, without the goods of other returns
 * that aren't cancelled. `except`: the return that is being changed.
 */
function returnable({ purchaseReturns }: Shop, { purchase_item_id, arrived }: Bought, except?: StoredPurchaseReturn): Quantity {
  const taken = purchaseReturns
    .filter((row) => row.status !== PurchaseReturnStatus.cancelled && row !== except)
    .flatMap((row) => row.lines.filter((line) => line.purchase_item_id === purchase_item_id))
  return subtract(
    arrived,
    sum(taken, (line) => line.total),
  )
}

/** Returns the average price that the supplier asked for a unit of a line. */
const averagePrice = (shop: Shop, line: Bought): Money => roundMoney(divide(line.invoiced, divide(line.arrived, unitSize(shop, line))))

/**
 * Returns the batch that goods came in with, to propose it for their return. `undefined`: the batch has less than what can be
 * returned, or the purchase came to several warehouses and nobody has chosen yet which one the goods leave.
 */
function wholeBatch(shop: Shop, { arrivals, lines }: StoredPurchase, id?: number): Batch | undefined {
  const [first, ...others] = arrivals.map(({ stock_id }) => stockDoc(shop, stock_id)!.warehouse_id)
  if (!id || others.some((warehouse_id) => warehouse_id !== first)) return
  const total = sum(lines, (line) => (line.lastArrival?.inventory_batch_id === id ? returnable(shop, line) : undefined))
  return shop.batches.find((row) => row.inventory_batch_id === id && compare(row.stock, roundTo(total, 2)) >= 0)
}

const amountReturned = ({ lines }: StoredPurchaseReturn): Money => sum(lines, (line) => line.entered!.total_fee)

/** Returns what the supplier still owes for a return, once it has left the warehouse. */
const openOf = (shop: Shop, row: StoredPurchaseReturn): Money => subtract(money(0), unpaidOf(shop, returnRef(row)))

function rowOf(shop: Shop, { lines, ...row }: StoredPurchaseReturn): PurchaseReturn {
  const supplier_name = supplierName(shop, row.supplier_id)
  return {
    ...row,
    supplier_name,
    warehouse_name: warehouseName(shop, row.warehouse_id),
    total_fee: amountReturned({ ...row, lines }),
    pay_status: row.status >= PurchaseReturnStatus.out && isZero(openOf(shop, { ...row, lines })) ? 1 : -1,
  }
}

type Sent = {
  item_sku_id: number
  type_unit?: number
  return_total: Quantity
  total_fee?: Money
  purchase_item_id?: number
  purchase_return_item_id?: number
  is_gift?: number
} & Omit<EnteredLine, 'total' | 'price'>

function checkedLines(
  { world, shop }: ActionContext,
  sent: Sent[],
  priceOf: (index: number) => Money,
  of: Pick<StoredPurchaseReturn, 'purchase_id' | 'type'>,
  former?: StoredPurchaseReturn,
): StoredPurchaseReturn['lines'] {
  const lines = enteredLines(
    shop,
    sent.map(({ return_total, ...line }, index) => ({ ...line, total: return_total, price: priceOf(index) })),
  ).map((line, index) => ({
    ...line,
    purchase_return_item_id: sent[index].purchase_return_item_id ?? nextId(world),
    purchase_item_id: sent[index].purchase_item_id,
    is_gift: sent[index].is_gift ?? -1,
  }))
  if (of.type === 1) return lines
  const bought = findPurchase(shop, { purchase_id: Number(of.purchase_id) }).lines
  for (const { purchase_item_id, item_sku_id, total } of lines) {
    const line = bought.find((row) => row.purchase_item_id === purchase_item_id && row.item_sku_id === item_sku_id)
    if (!line) throw new Refusal('只能退该采购单的商品')
    const left = returnable(shop, line, former)
    const { title, unit_name } = goodsOf(shop, item_sku_id)!
    if (compare(total, left) > 0) throw new Refusal(`${title}最多还可退${Number(left)}${unit_name}`)
  }
  return lines
}

/**
 * Takes the goods of a return out of stock, from the batches that were chosen. Their price first settles the purchase, and the
 * supplier owes the rest.
 */
function putOut(context: ActionContext, row: StoredPurchaseReturn): void {
  needStatus(row, PurchaseReturnStatus.waiting)
  const { warehouse_id, lines } = row
  const partner = supplierRef(row)
  moveNow(
    context,
    'out',
    lines.map((line) => ({ ...line, warehouse_id })),
    { reason: 'purchaseReturn', source: returnRef(row), partner: row.supplier_id > 0 ? partner : undefined },
  )
  row.status = PurchaseReturnStatus.out
  setCharge(context, partner, returnRef(row), multiply(amountReturned(row), -1))
  if (row.type === 2) offset(context, partner, returnRef(row), purchaseRef({ purchase_id: Number(row.purchase_id) }))
  log(context, returnRef(row), '采购退货出库')
}

function refunds(shop: Shop, row: StoredPurchaseReturn) {
  const ref = returnRef(row)
  const own = paymentsOf(shop, ref)
    .filter(({ bill }) => bill.status === BillStatus.valid)
    .map(({ amount, bill, cause, payment_method_id, account_id }) => ({
      income_price: amount,
      add_time: bill.date,
      created: bill.created,
      payment_method_name: cause === 'discount' ? '现金折扣' : methodName(shop, payment_method_id),
      account_account_name: accountName(shop, account_id),
      pay_sn: bill.bill_sn,
      true_name: bill.true_name,
      cover: bill.image,
      content: bill.remark,
    }))
  const paid = shop.postings
    .filter(({ cause, doc }) => cause === 'offset' && doc?.kind === ref.kind && doc.id === ref.id)
    .map(({ amount, created, against }) => ({
      income_price: amount,
      add_time: '',
      created,
      payment_method_name: '抵扣采购单欠款',
      account_account_name: '',
      pay_sn: (against && snOf(shop, against)) ?? '',
      true_name: '',
      cover: [],
      content: '',
    }))
  const open = openOf(shop, row)
  return {
    purchase_return_price: amountReturned(row),
    return_price_true: row.status >= PurchaseReturnStatus.out ? subtract(amountReturned(row), open) : money(0),
    un_return_price: open,
    list: [...own, ...paid],
  }
}

export function detailsOf(shop: Shop, query: { purchase_return_sn?: string; purchase_return_id?: number }) {
  const found = find(shop, query)
  const bought = found.type === 2 ? findPurchase(shop, { purchase_id: Number(found.purchase_id) }).lines : []
  return {
    purchase: rowOf(shop, found),
    item: found.lines.map((line) => {
      const { total: return_total, price, total_fee, ...shown } = lineRow(shop, found.warehouse_id, line)
      const own = bought.find((row) => row.purchase_item_id === line.purchase_item_id)
      const { purchase_return_item_id, purchase_item_id, is_gift } = line
      return {
        ...shown,
        purchase_return_item_id,
        purchase_item_id,
        is_gift,
        return_total,
        return_price: price!,
        return_total_fee: total_fee!,
        ...(own && { purchase_sn: found.purchase_sn, purchase_total: own.entered!.total, purchase_price: averagePrice(shop, own) }),
      }
    }),
    log: purchaseReturns.logs(shop, found),
    pay: refunds(shop, found),
  }
}

export const returnHandlers: Handlers<typeof returnApi> = {
  purchaseReturnList(query, { shop }) {
    const day = Number(query.time_type) === 2 ? 'accounting_date' : 'created'
    const found = filterRows(
      shop.purchaseReturns
        .toSorted(byDate)
        .reverse()
        .map((row) => rowOf(shop, row)),
      query,
      {
        name: search('purchase_return_sn'),
        time_type: () => true,
        start_time: since(day),
        end_time: until(day),
        status: (row, status) => !Number(status) || Math.min(row.status, 2) === Number(status),
        pay_status: exactly('pay_status'),
        supplier_id: by('supplier_id'),
        warehouse_id: by('warehouse_id'),
      },
    )
    return barePage(found, query)
  },
  purchaseReturnInfo: (query, { shop }) => detailsOf(shop, query),
  returnablePurchaseList(query, { shop }) {
    const cameTo = (row: StoredPurchase, id: number) => row.arrivals.some(({ stock_id }) => stockDoc(shop, stock_id)!.warehouse_id === id)
    const open = shop.purchases
      .filter((row) => row.lines.some((line) => compare(returnable(shop, line), 0) > 0))
      .toSorted(byDate)
      .reverse()
    const found = filterRows(open, query, {
      warehouse_id: (row, id) => cameTo(row, Number(id)),
      supplier_id: (row, id) => row.supplier_id === Number(id),
      name: (row, text) => `${row.purchase_sn} ${supplierName(shop, row.supplier_id)}`.includes(text.trim()),
      start_time: since('created'),
      end_time: until('created'),
    })
    return barePage(found, query, ({ purchase_id, purchase_sn, created, buyer_id, lines }) => ({
      purchase_id,
      purchase_sn,
      created,
      true_name: staffName(shop, buyer_id),
      total_fee: sum(lines, (line) => line.entered!.total_fee),
    }))
  },
  getPurchaseItems(query, { shop }) {
    const found = findPurchase(shop, query)
    return found.lines.map((line) => {
      const { purchase_item_id, is_gift, lastArrival } = line
      const { sku_sn = '', ...shown } = lineRow(shop, lastArrival?.warehouse_id ?? Number(found.warehouse_id), {
        ...line,
        ...wholeBatch(shop, found, lastArrival?.inventory_batch_id),
      })
      return {
        ...shown,
        item_sku_sn: sku_sn,
        price: averagePrice(shop, line),
        purchase_item_id,
        is_gift,
        purchase_sn: found.purchase_sn,
        inventory_stock: roundTo(divide(shown.stock, unitSize(shop, line)), 2),
        stock_total: divide(returnable(shop, line), unitSize(shop, line)),
      }
    })
  },
  addPurchaseReturn({ basic, image, item_info }, call) {
    const { shop } = call
    const { type, accounting_date, receiver_name, receiver_mobile, receiver_address, remark } = basic
    const [supplier_id, warehouse_id] = [Number(basic.supplier_id), Number(basic.warehouse_id)]
    if (supplier_id !== -1 && !supplierName(shop, supplier_id)) throw new Refusal('供应商不能为空')
    if (!warehouseName(shop, warehouse_id)) throw new Refusal('退货仓库不能为空')
    const purchase = type === 2 ? findPurchase(shop, { purchase_id: Number(basic.purchase_id) }) : undefined
    if (purchase && purchase.supplier_id !== supplier_id) throw new Refusal('关联采购单不属于该供应商')
    const { purchase_id = '', purchase_sn = '' } = purchase ?? {}
    const lines = checkedLines(call, item_info, (index) => item_info[index].stock_price, basic)
    purchaseReturns.add(
      call,
      {
        type,
        accounting_date,
        purchase_id,
        purchase_sn,
        supplier_id,
        warehouse_id,
        receiver_name,
        receiver_mobile,
        receiver_address,
        remark,
        lines,
      },
      image,
    )
    return done('新增成功')
  },
  editPurchaseReturn({ purchase_return_sn, item_info }, call) {
    const found = find(call.shop, { purchase_return_sn })
    purchaseReturns.change(
      call,
      found,
      { lines: checkedLines(call, item_info, (index) => item_info[index].return_price, found, found) },
      '修改退货商品',
    )
    return done('修改成功')
  },
  editPurchaseReturnAccountingDate({ purchase_return_id, accounting_date }, call) {
    purchaseReturns.change(call, { purchase_return_id }, { accounting_date }, '修改退货日期')
    return done('修改成功')
  },
  purchaseReturnCheck(query, call) {
    putOut(call, find(call.shop, query))
    return done('出库成功')
  },
  cancelPurchaseReturn: purchaseReturns.cancel,
  deletePurchaseReturn: purchaseReturns.remove,
  payPurchaseReturn({ purchase_return_sn, payment_method_id, account_id, ...form }, call) {
    const found = find(call.shop, { purchase_return_sn })
    if (found.status < PurchaseReturnStatus.out) throw new Refusal('出库后才能退款')
    const advance = readAmount(form.advance_money, '预存款金额')
    if (found.supplier_id === -1 && !isZero(advance)) throw new Refusal('未指定供应商，没有预存款账户')
    const parts = [
      { payment_method_id: 1, money: advance },
      offlinePart(call.shop, payment_method_id, account_id, readAmount(form.offline_money, '支付金额')),
    ]
    pay(call, supplierRef(found), [returnRef(found)], {
      parts,
      discount: readAmount(form.discount_money, '折扣金额'),
      date: form.add_time || undefined,
      image: form.cover,
      remark: form.content,
    })
    return done('退款成功')
  },
  purchaseReturnVoucherList: purchaseReturns.vouchers,
  addPurchaseReturnVoucher: purchaseReturns.addVoucher,
}
const { addPurchaseReturn, returnablePurchaseList, getPurchaseItems, purchaseReturnInfo, purchaseReturnVoucherList, ...others } =
  returnHandlers
export const purchaseReturnRoutes: ServerRoute[] = createRoutes(returnApi, {
  ...withRight(PURCHASES, { purchaseReturnInfo, purchaseReturnVoucherList }),
  ...withRight('purchase_return_list', others),
  ...withRight(['add_purchase_return', 'purchase_return_list'], { returnablePurchaseList, getPurchaseItems }),
  ...withRight('add_purchase_return', { addPurchaseReturn }),
})

/** For `audit()`: no more goods may be returned than came in, and a return is charged once it has left the warehouse. */
export const hasValidReturns = (shop: Shop, { lines }: StoredPurchase) => lines.every((line) => compare(returnable(shop, line), 0) >= 0)
export const dueOfReturn = (row: StoredPurchaseReturn): Money =>
  row.status >= PurchaseReturnStatus.out ? multiply(amountReturned(row), -1) : money(0)

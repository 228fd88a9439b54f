import { pick } from '@/common/pick'
import { AUXILIARY_UNIT } from '@/common/units'
import { add, compare, divide, isZero, money, quantity, roundMoney, subtract, sum, type Money } from '@/common/money'
import * as purchaseApi from '@/features/purchase/purchase.api'
import {
  PurchaseStatus,
  type ArrivingLine,
  type Purchase,
  type PurchaseAccount,
  type PurchaseRow,
  type PurchaseLine,
  type SentPurchaseLine,
} from '@/features/purchase/purchase.api'
import { PurchaseReturnStatus } from '@/features/purchase/purchaseReturn.api'
import { BillStatus } from '@/features/finance/finance.api'
import { methodName } from '../finance/names'
import { goodsOf, matchesText } from '../goods/records'
import { log, needStatus, vouchersOf, type ActionContext } from '../ledger/documents'
import { chargedFor, discountOf, paidOf, pay, paymentsOf, unpaidOf } from '../ledger/money'
import { enteredLines, stockDoc } from '../ledger/stock'
import { accountName, staffName, supplierName, warehouseName } from '../names'
import { readAmount } from '../order/checks'
import { offlinePart } from '../order/receipts'
import { by, filterRows, since, until } from '../filters'
import { createRoutes, done, page, Refusal, withRight, type Handlers, type ServerRoute } from '../handlers'
import { PURCHASES } from '../session/rights'
import { byDate, lineRow } from '../stock/documents'
import { lastPurchasePrices } from '../stock/purchases'
import { nextId, type Shop } from '../world'
import { putPurchaseIn, undeliveredLines, undeliveredTotal, unitSize } from './arrivals'
import { costsOf, findPurchase as find, purchaseRef, purchases, supplierRef, undeliveredPrice, updatePurchaseCharge } from './debts'
import type { StoredPurchase } from './tables'

type Line = StoredPurchase['lines'][number]
const amount = ({ lines }: Pick<StoredPurchase, 'lines'>): Money => sum(lines, (line) => line.entered?.total_fee)

/** Lines in boxes of weighed goods also have the box's name in a field of its own. */
const withBoxName = <L extends Pick<PurchaseLine, 'type_unit' | 'unit_name'>>(line: L): L =>
  line.type_unit === AUXILIARY_UNIT ? { ...line, assist_unit_name: line.unit_name } : line

/** Returns all fields of a purchase. Each reply picks those that it needs. */
export function purchaseRecord(shop: Shop, { lines, arrivals, ...row }: StoredPurchase): Purchase & PurchaseAccount & PurchaseRow {
  const ref = purchaseRef(row)
  const [payable_price, unpaid_price, paid_price] = [
    chargedFor(shop, ref),
    unpaidOf(shop, ref),
    add(paidOf(shop, ref), discountOf(shop, ref)),
  ]
  const costs = arrivals.flatMap((arrival) => arrival.costs)
  const returned = shop.purchaseReturns.findLast(
    (other) => other.purchase_id === row.purchase_id && other.status !== PurchaseReturnStatus.cancelled,
  )
  return {
    ...row,
    supplier_name: supplierName(shop, row.supplier_id),
    buyer_name: staffName(shop, row.buyer_id),
    true_name: staffName(shop, row.buyer_id),
    warehouse_name: warehouseName(shop, row.warehouse_id),
    total_fee: amount({ lines }),
    payable_price,
    paid_price,
    unpaid_price,
    inner_allocation_fee: costsOf(costs, 1),
    supplier_allocation_fee: costsOf(costs, 2),
    pay_status:
      row.status === PurchaseStatus.cancelled
        ? -1
        : row.status > PurchaseStatus.review && isZero(unpaid_price)
          ? 3
          : isZero(subtract(payable_price, unpaid_price))
            ? 1
            : 2,
    purchase_return_id: returned?.purchase_return_id ?? 0,
    purchase_return_sn: returned?.purchase_return_sn ?? '',
  }
}

export function shownLine(
  shop: Shop,
  { warehouse_id }: StoredPurchase,
  { purchase_item_id, is_gift, arrived: _arrived, ...line }: Line,
): PurchaseLine {
  const goods = goodsOf(shop, line.item_sku_id)!
  const row = lineRow(shop, Number(warehouse_id), line)
  return {
    ...row,
    stock: row.stock_sale,
    purchase_item_id,
    is_gift,
    ...lastPurchasePrices(
      shop,
      goods,
      goods.sku.find((sku) => sku.item_sku_id === line.item_sku_id)!,
    ),
  }
}

/** Checks the lines of a purchase. Their sum must equal the total that the phone has computed. */
function linesOf({ world, shop }: ActionContext, sent: SentPurchaseLine[], total_money: Money): Line[] {
  const lines = enteredLines(shop, sent).map((line, index) => ({
    ...line,
    purchase_item_id: sent[index].purchase_item_id ?? nextId(world),
    is_gift: sent[index].is_gift ?? -1,
    arrived: quantity(0),
    invoiced: money(0),
  }))
  if (!isZero(subtract(amount({ lines }), roundMoney(total_money)))) throw new Refusal('采购总额不正确')
  return lines
}

const waiting = (shop: Shop, found: StoredPurchase): ArrivingLine[] =>
  found.lines.map((line) => ({
    ...withBoxName(shownLine(shop, found, line)),
    price: line.entered!.price!,
    total_fee: found.status === PurchaseStatus.allIn ? money(0) : undeliveredPrice(line),
    ruku_total: divide(line.arrived, unitSize(shop, line)),
    wait_total: undeliveredTotal(shop, found, line),
  }))

function arrived(shop: Shop, { stock_id, costs }: StoredPurchase['arrivals'][number]): purchaseApi.Arrival {
  const { stock_sn, created, warehouse_id, buyer_id, lines } = stockDoc(shop, stock_id)!
  return {
    purchase_stock_id: stock_id,
    stock_sn,
    created,
    warehouse_name: warehouseName(shop, warehouse_id),
    buyer_name: staffName(shop, buyer_id),
    stock_item: lines.map((line) => {
      const { total: stock_total, ...shown } = withBoxName(lineRow(shop, warehouse_id, line))
      return { ...shown, stock_total }
    }),
    total_allocation_fee: costsOf(costs),
    supplier_allocation_fee: costsOf(costs, 2),
  }
}

const ORDERED = ['purchase_sn', 'status', 'supplier_id', 'supplier_name', 'warehouse_name'] as const
const AMOUNTS = ['payable_price', 'unpaid_price'] as const
const ROW = [...ORDERED, ...AMOUNTS, 'purchase_id', 'pay_status', 'created', 'total_fee', 'buyer_name', 'purchase_return_id'] as const
const COSTS = ['inner_allocation_fee', 'supplier_allocation_fee'] as const
const ACCOUNT = [...ORDERED, ...AMOUNTS, ...COSTS, 'warehouse_id', 'paid_price', 'purchase_return_sn'] as const
const OWN = [
  'purchase_id',
  'pay_status',
  'buyer_id',
  'true_name',
  'warehouse_id',
  'created',
  'accounting_date',
  'total_fee',
  'remark',
] as const
const SHOWN = [...ORDERED, ...OWN] as const

export const purchaseHandlers: Handlers<typeof purchaseApi> = {
  purchaseList(query, { shop }) {
    const day = Number(query.time_type) === 2 ? 'accounting_date' : 'created'
    const found = filterRows(shop.purchases.toSorted(byDate), query, {
      order_sn: (row, text) =>
        row.purchase_sn.includes(text.trim()) || row.lines.some((line) => matchesText(goodsOf(shop, line.item_sku_id)!, text)),
      time_type: () => true,
      start_time: since(day),
      end_time: until(day),
      status: by('status'),
      supplier_id: by('supplier_id'),
      warehouse_id: by('warehouse_id'),
      manage_id: (row, id) => !Number(id) || row.buyer_id === Number(id),
      can_payment: (row) => compare(unpaidOf(shop, purchaseRef(row)), 0) > 0,
    })
    return page(query.can_payment ? found : found.reverse(), query, (row) => pick(ROW, purchaseRecord(shop, row)))
  },
  purchaseInfo(query, { shop }) {
    const found = find(shop, query)
    return {
      purchase: pick(SHOWN, purchaseRecord(shop, found)),
      purchase_item: found.lines.map((line) => withBoxName(shownLine(shop, found, line))),
      purchase_voucher: vouchersOf(shop, purchaseRef(found)),
      purchase_log: purchases.logs(shop, found),
    }
  },
  purchaseStockInfo(query, { shop }) {
    const found = find(shop, query)
    return {
      purchase: pick(ACCOUNT, purchaseRecord(shop, found)),
      purchase_item: waiting(shop, found),
      stock_info: found.arrivals.map((row) => arrived(shop, row)).reverse(),
    }
  },
  purchaseCreate({ basic, image, item_info }, call) {
    const { shop } = call
    if (!staffName(shop, basic.buyer_id)) throw new Refusal('采购人不能为空')
    if (!supplierName(shop, basic.supplier_id)) throw new Refusal('供应商不能为空')
    if (!basic.accounting_date) throw new Refusal('交货日期不能为空')
    // A draft or a copy of an earlier purchase may contain goods that were deleted since.
    const bought = item_info.map(({ item_sku_id }) => goodsOf(shop, item_sku_id))
    const deleted = shop.goods.filter((goods) => goods.is_deleted && bought.includes(goods))
    if (deleted.length) throw new Refusal(`${deleted.map(({ title }) => title).join('、')}已删除，不能采购`)
    const { accounting_date, remark, warehouse_id } = basic
    const lines = linesOf(call, item_info, basic.total_money)
    purchases.add(
      call,
      {
        supplier_id: Number(basic.supplier_id),
        buyer_id: Number(basic.buyer_id),
        warehouse_id,
        accounting_date,
        remark,
        lines,
        arrivals: [],
      },
      image,
    )
    return done('新增成功')
  },
  purchaseEdit({ purchase_sn, basic, item_info }, call) {
    purchases.change(
      call,
      { purchase_sn },
      { lines: linesOf(call, item_info, basic.total_money), accounting_date: basic.delivery_time },
      '修改采购商品',
    )
    return done('修改成功')
  },
  purchaseWarehouse({ purchase_sn, warehouse_id }, call) {
    if (!warehouseName(call.shop, warehouse_id)) throw new Refusal('仓库不存在或已删除')
    purchases.change(call, { purchase_sn }, { warehouse_id: Number(warehouse_id) }, '修改仓库')
    return done('修改成功')
  },
  editPurchaseAccountingDate({ purchase_id, accounting_date }, call) {
    purchases.change(call, { purchase_id }, { accounting_date }, '修改交货日期')
    return done('修改成功')
  },
  purchaseEditRemark({ purchase_sn, remark }, { shop }) {
    find(shop, { purchase_sn }).remark = remark.slice(0, 200)
    return done('修改成功')
  },
  purchaseExamine({ purchase_sn, remark, status }, call) {
    const found = find(call.shop, { purchase_sn })
    needStatus(found, status === '2' ? PurchaseStatus.review : PurchaseStatus.approved)
    Object.assign(found, { status: Number(status), remark: remark ?? found.remark })
    updatePurchaseCharge(call, found)
    log(call, purchaseRef(found), status === '2' ? '审核采购单' : '撤销审核')
    return done('操作成功')
  },
  purchaseCancel: purchases.cancel,
  purchaseDelete: purchases.remove,
  addPurchaseVoucher: purchases.addVoucher,

  purchaseStockItem({ purchase_sn, ...arrival }, call) {
    putPurchaseIn(call, find(call.shop, { purchase_sn }), arrival)
    return done('入库成功')
  },
  purchaseBatchStock({ purchase_id: ids }, call) {
    const { shop } = call
    for (const purchase_id of ids) {
      const found = find(shop, { purchase_id })
      putPurchaseIn(call, found, {
        warehouse_id: found.warehouse_id,
        status: 4,
        item_info: undeliveredLines(shop, found),
        fee_allocation: [],
      })
    }
    return done('入库成功')
  },
  purchaseStockFeeList: ({ purchase_stock_id }, { shop }) =>
    shop.purchases.flatMap((row) => row.arrivals).find((row) => row.stock_id === Number(purchase_stock_id))?.costs ?? [],

  purchasePayLogInfo: (query, { shop }) => ({
    list: paymentsOf(shop, purchaseRef(find(shop, query)))
      .filter(({ bill }) => bill.status === BillStatus.valid)
      .map(({ amount: price, bill, cause, payment_method_id, account_id }) => ({
        price,
        payment_date: bill.date,
        payment_method_name: cause === 'discount' ? '现金折扣' : methodName(shop, payment_method_id),
        account_account_name: accountName(shop, account_id),
        payment_sn: bill.bill_sn,
        manage_name: bill.true_name,
        content: bill.remark,
      })),
  }),
  purchaseReceivablesAdd({ purchase_sn, payment_method_id, account_id, ...form }, call) {
    const found = find(call.shop, { purchase_sn })
    if (found.status < PurchaseStatus.approved) throw new Refusal('采购单审核后才能付款')
    if (!isZero(readAmount(form.cash_back_money, '返利金额'))) throw new Refusal('供应商没有返利账户')
    const parts = [
      { payment_method_id: 1, money: readAmount(form.advance_money, '预存款金额') },
      offlinePart(call.shop, payment_method_id, account_id, readAmount(form.offline_money, '支付金额')),
    ]
    pay(call, supplierRef(found), [purchaseRef(found)], {
      parts,
      discount: readAmount(form.discount_money, '折扣金额'),
      date: form.payment_date || undefined,
      image: form.image,
      remark: form.examine_remark,
    })
    return done('付款成功')
  },
}
const { purchaseCreate, purchaseList, purchaseInfo, purchaseStockInfo, purchaseStockFeeList, purchasePayLogInfo, ...others } =
  purchaseHandlers
export const purchaseRoutes: ServerRoute[] = createRoutes(purchaseApi, {
  ...withRight(['procurement_list', 'fund_payment_orders', 'fund_payment_purchase'], { purchaseList }),
  ...withRight(PURCHASES, { purchaseInfo, purchaseStockInfo, purchaseStockFeeList, purchasePayLogInfo }),
  ...withRight('procurement_list', others),
  ...withRight('add_procurement', { purchaseCreate }),
})

import { divide, isZero, money, multiply, roundMoney, subtract, sum, type Money } from '@/common/money'
import { builtInMethods } from '@/features/finance/methods'
import * as returnApi from '@/features/chargeback/chargeback.api'
import { ReturnStatus, type ReturnLine, type ReturnOrder, type ReturnRow, type ReturnShipment } from '@/features/chargeback/chargeback.api'
import { BillStatus } from '@/features/finance/finance.api'
import { skuRow } from '../goods/rows'
import { writeRemark, remarksOf } from '../remarks'
import { attachVoucher, logsOf, vouchersOf, type Ref } from '../ledger/documents'
import { offsetOf, paidOf, pay, paymentsOf, type PaymentPart } from '../ledger/money'
import { customerById, staffName, warehouseName } from '../names'
import { creatorOf, readAmount } from '../order/checks'
import { customerRef, orderRef } from '../order/refs'
import { by, exactly, filterRows, search, since, until } from '../filters'
import { createRoutes, done, page, Refusal, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import { SALES } from '../session/rights'
import { sharedLinks } from '../share/links'
import type { Shop } from '../world'
import * as returns from './returns'
import { amountOf, findReturn, returnRef } from './returns'
import type { StoredReturn, StoredReturnLine } from './tables'

const REASONS = ['商品质量问题', '商品临期或过期', '发错货', '客户多订', '运输破损'].map((text, index) => ({
  return_order_remark_id: index + 1,
  remark: text,
}))

/** Returns a handler that changes a return and answers with `msg`. */
const on =
  <P extends { return_order_id: number }>(act: (call: Call, row: StoredReturn, form: P) => void, msg: string) =>
  (form: P, call: Call) => {
    act(call, findReturn(call.shop, form.return_order_id), form)
    return done(msg)
  }

const {
  returnOrderInfo,
  returnOrderItem,
  returnOrderShare,
  selectOrder,
  relevanceOrder,
  returnCreate,
  returnRukuItem,
  returnRukuLog,
  returnMoneyLog,
  refundMoney,
  returnOrderProof,
  returnInternalLogList,
  returnOrderLogList,
  returnOrderRemarkList,
  ...others
}: Handlers<typeof returnApi> = {
  returnOrderList(query, call) {
    const { shop } = call
    const rows = shop.returns.map((row) => ({ ...record(shop, row), lines: lineRows(shop, row) }))
    const day = Number(query.time_type) === 2 ? 'accounting_date' : 'created'
    const found = filterRows(rows, query, {
      time_type: () => true,
      time: () => true,
      start: since(day),
      end: until(day),
      status: by('status'),
      pay_status: by('pay_status'),
      ruku_status: (row, status) => Number(status) === -1 || exactly('ruku_status')(row, status),
      manage_id: (row, id) => !Number(id) || customerById(shop, row.wholesaler_id)?.manage_id === Number(id),
      create_manage_id: by('create_manage_id'),
      item_key_word: (row, text) => row.lines.some((line) => line.item_title.includes(text.trim())),
      key_word: search('name', 'mobile', 'return_order_sn'),
    }).reverse()
    return page(found, query, ({ lines: _lines, ...row }): ReturnRow => row)
  },
  returnOrderInfo: ({ return_order_id }, { shop }) => record(shop, findReturn(shop, return_order_id)),
  returnOrderItem({ return_order_id }, { shop }) {
    const list = lineRows(shop, findReturn(shop, return_order_id))
    return { list, count: list.length }
  },
  returnOrderRemarkList: () => REASONS,
  returnOrderShare({ return_order_id, system_type }, call) {
    const { shop } = call
    const row = findReturn(shop, return_order_id)
    const { url, mini } = sharedLinks(call, { kind: 'return', id: row.return_order_id })
    return {
      title: `${shop.info.shop_name}的退货单`,
      desc: `退货单${row.return_order_sn}`,
      url,
      image: `/v3/pictures/code/${encodeURIComponent(url)}.svg`,
      img_log: shop.info.shop_logo,
      mini_wechat_id: system_type === 2 ? 'gh_demo' : '',
      mini_wechat_url: system_type === 2 ? mini : '',
    }
  },

  selectOrder({ wholesaler_id }, { shop }) {
    const list = shop.orders.filter((order) => order.wholesaler_id === Number(wholesaler_id) && returns.canReturn(shop, order)).reverse()
    if (!list.length) throw new Refusal('该客户没有可退货的订单')
    return {
      list: list.map(({ order_id, order_sn, total_payed, lines, created, create_manage_id, create_manage_name, finance_status }) => ({
        order_id,
        order_sn,
        all_total_fee: total_payed,
        order_item: lines,
        created,
        create_manage_id,
        create_manage_name,
        finance_status,
      })),
    }
  },
  relevanceOrder({ order_id }, { shop }) {
    const order = returns.returnableOrder(shop, order_id)
    const list = returns.proposeReturn(shop, order).map(({ line, left, fee: total_fee }): ReturnLine => {
      const residue_total = returns.inLineUnit({ entered: line, total: line.unit_total }, left)
      const price = roundMoney(divide(total_fee, residue_total))
      return {
        ...goodsDetails(shop, line.item_sku_id),
        ...line,
        total: residue_total,
        unit_total: left,
        residue_total,
        price,
        total_fee,
        return_total: undefined,
        remark: '',
        field_list: [],
      }
    })
    return { list }
  },
  returnCreate(form, call) {
    const creator = creatorOf(call.shop, form.create_manage_id)
    returns.createReturn(call, { ...form, ...creator })
    return done('新增成功')
  },
  returnEdit: on((call, row, { item_info }) => returns.editLines(call, row, item_info), '修改成功'),
  editReturnOrderRemark: on(
    (call, row, { return_order_remark_id }) => returns.change(call, row, 10, { return_order_remark_id }, '修改退货理由'),
    '修改成功',
  ),
  editReturnOrderAccountingDate: on((call, row, { accounting_date }) => {
    if (!/^\d{4}-\d\d?-\d\d?$/.test(accounting_date)) throw new Refusal('请选择记账日期')
    returns.change(call, row, 10, { accounting_date: accounting_date.replace(/\b\d\b/g, '0$&') }, `修改记账日期为${accounting_date}`)
  }, '修改成功'),
  editReturnOrderManage: on((call, row, { create_manage_id }) => {
    const creator = creatorOf(call.shop, create_manage_id)
    returns.change(call, row, 40, creator, `修改下单人为${creator.create_manage_name}`)
  }, '修改成功'),

  returnCheck: on(returns.review, '审核成功'),
  returnRefuse: on(returns.refuse, '作废成功'),
  returnBack: on(returns.sendBack, '退回成功'),
  returnShip: on<ReturnShipment & { return_order_id: number }>(returns.send, '发货成功'),
  returnConfirm: on(returns.receive, '收货成功'),
  returnComplete: on(returns.complete, '操作成功'),

  returnRukuItem({ return_order_id }, { shop }) {
    const row = findReturn(shop, return_order_id)
    return row.lines
      .filter((line) => !isZero(returns.unstockedTotal(line)))
      .map((line) => ({
        ...lineRow(shop, line),
        residue_total: returns.inLineUnit(line, returns.unstockedTotal(line)),
        stock_total: returns.inLineUnit(line, line.stocked),
      }))
  },
  returnRuku: on((call, row, { warehouse_id, item_info }) => returns.putReturnIn(call, row, Number(warehouse_id), item_info), '入库成功'),
  returnRukuLog({ return_order_id }, { shop }) {
    const { kind, id } = returnRef(findReturn(shop, return_order_id))
    const docs = shop.stockDocs.filter(({ source, way }) => way === 'in' && source?.kind === kind && source.id === id).reverse()
    const list = docs.map(({ stock_sn, warehouse_id, add_time, lines }) => ({
      stock_sn,
      name: warehouseName(shop, warehouse_id),
      created: add_time,
      list: lines.map((line) => lineRow(shop, { ...line, return_order_item_id: 0 })),
    }))
    return list.length ? { list } : {}
  },

  returnMoneyLog({ return_order_id }, { shop }) {
    const row = findReturn(shop, return_order_id)
    const list = paymentsOf(shop, returnRef(row)).map(({ amount, bill, payment_method_id, account_id }) => {
      const account = shop.accounts.find((other) => other.account_id === account_id)
      return {
        price: amount,
        created: bill.date,
        type: payment_method_id === 4 ? 4 : payment_method_id === 1 ? 1 : 3,
        payment_method_name: methodName(payment_method_id),
        account_bank: '',
        account_name: account?.account_name ?? '',
        account_account_name: account?.account_name ?? '',
        remark: bill.remark,
        status: bill.status === BillStatus.valid ? (2 as const) : (3 as const),
        manage_name: bill.true_name,
      }
    })
    const { pay_status, total_fee } = record(shop, row)
    return {
      return_order_id: row.return_order_id,
      pay_status,
      un_refund_money: leftOf(shop, row),
      total_fee,
      refund_money: refunded(shop, row),
      return_money: multiply(offsetOf(shop, returnRef(row)), -1),
      list,
    }
  },
  refundMoney({ return_order_id }, { shop }) {
    const row = findReturn(shop, return_order_id)
    const left = leftOf(shop, row)
    const online_money = onlinePaid(shop, row, left)
    return { online_money, advance_money: subtract(left, online_money), offline_money: money(0) }
  },
  returnRefund: on((call, row, form) => {
    const { shop } = call
    if (form.refund_date && !/^\d{4}(-\d\d){2} \d\d(:\d\d){2}$/.test(form.refund_date)) throw new Refusal('退款时间格式错误')
    const online = readAmount(form.online_money, '在线支付金额')
    const offline = readAmount(form.offline_money, '退款金额')
    if (row.status < ReturnStatus.received) throw new Refusal('退货流程待收货后，才可以进行退款')
    if (isZero(leftOf(shop, row))) throw new Refusal('该退货单没有待退金额')
    if (Number(online) > Number(onlinePaid(shop, row, leftOf(shop, row)))) throw new Refusal('在线支付金额不能大于可退金额')
    const account = shop.accounts.find(
      (other) => other.account_id === Number(form.account_id) && other.payment_method_id === Number(form.payment_method_id),
    )
    if (!isZero(offline) && !account) throw new Refusal('请选择退款账户')
    const parts: PaymentPart[] = [
      { payment_method_id: 5, money: online },
      { payment_method_id: 1, money: readAmount(form.advance_money, '预存款金额') },
      { payment_method_id: Number(form.payment_method_id), account_id: account?.account_id, money: offline },
    ]
    pay(call, customerRef(row), [returnRef(row)], { parts, date: form.refund_date || undefined, remark: form.remark, image: form.img })
  }, '退款成功'),

  returnOrderProof({ return_order_id }, { shop }) {
    const row = findReturn(shop, return_order_id)
    const { name } = customerOf(shop, row)
    return vouchersOf(shop, returnRef(row)).map(({ created, image, content }) => ({ created, img: image, content, wholesaler_name: name }))
  },
  addReturnOrderProof: on((call, row, { img, content }) => {
    if (!img.length || img.length > 6) throw new Refusal('请上传交易凭证')
    attachVoucher(call, returnRef(row), content, img)
  }, '添加成功'),
  returnInternalLogList: ({ return_order_id }, { shop }) =>
    remarksOf(shop, returnRef(findReturn(shop, return_order_id)), 'note').map(({ created, true_name, content }) => ({
      created,
      true_name,
      remark: content,
    })),
  returnInternalLog: on((call, row, { content }) => writeRemark(call, returnRef(row), 'note', String(content)), '添加成功'),
  returnOrderLogList: ({ return_order_id }, { shop }) => ({
    list: logsOf(shop, returnRef(findReturn(shop, return_order_id)))
      .reverse()
      .map(({ created, true_name, remark: content }) => ({ created, true_name, content })),
  }),
}

export const returnRoutes: ServerRoute[] = createRoutes(returnApi, {
  returnOrderRemarkList,
  ...withRight(SALES, {
    returnOrderInfo,
    returnOrderItem,
    returnOrderShare,
    selectOrder,
    relevanceOrder,
    returnRukuItem,
    returnRukuLog,
    returnMoneyLog,
    refundMoney,
    returnOrderProof,
    returnInternalLogList,
    returnOrderLogList,
  }),
  ...withRight(['add_return_order', 'order_list'], { returnCreate }),
  ...withRight('return_order', others),
})

// ——— how a return is shown ———

const customerOf = (shop: Shop, { wholesaler_id }: Pick<StoredReturn, 'wholesaler_id'>) => customerById(shop, wholesaler_id)!
const methodName = (id?: number) => builtInMethods.find((row) => row.payment_method_id === id)?.name ?? ''
export const refunded = (shop: Shop, row: StoredReturn): Money => multiply(paidOf(shop, returnRef(row)), -1)
export const leftOf = (shop: Shop, row: StoredReturn): Money =>
  row.status >= ReturnStatus.received ? returns.leftToRefund(shop, row) : money(0)

/**
 * Returns how much of what is `left` to refund can go back online: what was paid online for the orders of the goods, less what
 * any of their returns has already refunded online.
 */
function onlinePaid(shop: Shop, row: StoredReturn, left: Money): Money {
  const isOnline = ({ payment_method_id = 0 }) => payment_method_id >= 5 && payment_method_id <= 8
  const onlineFor = (doc: Ref) =>
    sum(
      paymentsOf(shop, doc).filter((part) => part.bill.status === BillStatus.valid && isOnline(part)),
      (part) => part.amount,
    )
  const orders = returns.ordersOf(shop, row)
  const came = sum(orders, (order) => onlineFor(orderRef(order)))
  const went = sum([...new Set(orders.flatMap((order) => returns.returnsOf(shop, order)))], (each) => onlineFor(returnRef(each)))
  return money(Math.max(0, Math.min(Number(subtract(came, went)), Number(left))))
}

export function record(shop: Shop, row: StoredReturn): ReturnOrder {
  const { lines, ...head } = row
  const { name, contact_name, mobile, manage_id } = customerOf(shop, row)
  const order = shop.orders.find((other) => other.order_id === row.order_id)
  const left = leftOf(shop, row)
  const paid = refunded(shop, row)
  return {
    ...head,
    name: name || contact_name,
    mobile,
    order_sn: order?.order_sn ?? '',
    order_money: order?.total_payed ?? money(0),
    total_fee: amountOf(row),
    return_item_count: lines.length,
    manage_name: staffName(shop, manage_id),
    deliver_remark: REASONS.find((reason) => reason.return_order_remark_id === row.return_order_remark_id)?.remark ?? '',
    pay_status: row.status < 0 ? 4 : row.status < ReturnStatus.received ? 1 : !isZero(left) ? (isZero(paid) ? 1 : 3) : isZero(paid) ? 4 : 2,
    ruku_status: returns.stockState(row),
  }
}

function goodsDetails(shop: Shop, item_sku_id: number) {
  const goods = shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === item_sku_id))!
  return skuRow(
    shop,
    goods,
    goods.sku.find((sku) => sku.item_sku_id === item_sku_id)!,
  )
}

function lineRow(
  shop: Shop,
  { item_sku_id, entered, total, return_order_item_id, order_item_id, remark: note }: Omit<StoredReturnLine, 'stocked'>,
): ReturnLine {
  const details = goodsDetails(shop, item_sku_id)
  return {
    ...details,
    unit_type: undefined,
    assist1_name: details.assist1_unit_name,
    assist2_name: details.assist2_unit_name,
    ...entered!,
    unit_total: total,
    return_order_item_id,
    order_item_id,
    remark: note,
  }
}
export const lineRows = (shop: Shop, { lines }: StoredReturn) => lines.map((line) => lineRow(shop, line))

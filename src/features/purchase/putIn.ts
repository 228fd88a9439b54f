import { computed, ref, shallowRef } from 'vue'
import { documentLines } from '@/common/lines'
import { compare, divide, isZero, money, quantity, roundMoney, type Money } from '@/common/money'
import { pick } from '@/common/pick'
import { confirmExceeded } from '@/features/document/lines/stockHints'
import { toMove, useMoving, type Moving } from '@/features/document/moving/moving'
import { confirm } from '@/kit/dialog'
import { refreshPages, type usePage } from '@/kit/pages'
import { readRecord, windowStorage } from '@/kit/storage'
import { toast, waitFor } from '@/kit/toast'
import { withCosts, type Cost } from './costs'
import { FACTS, cameBeside, cameSince, lacksOf, newsSince, withArrival, type KnownLine } from './delivery'
import { PurchaseStatus, purchaseStockInfo, purchaseStockItem, type ArrivingLine } from './purchase.api'
import { storedPurchase } from './stored'

type Line = ArrivingLine & Moving & { moved: ArrivingLine['ruku_total']; /** as the purchase has it */ ordered_price: Money }
type Info = Awaited<ReturnType<typeof purchaseStockInfo>>['data']

const placeOf = ({ warehouse_id, warehouse_name: name }: Info['purchase']) => ({ warehouse_id, name, isProposed: true })

type Place = { warehouse_id: number | '' }
const isOther = (one: Place, other: Place) => String(one.warehouse_id ?? '') !== String(other.warehouse_id ?? '')

/** What of a line is sent as it is. */
const SENT = ['purchase_item_id', 'stock_batch_sn', 'inventory_batch_id', 'shelf_life', 'production_time', 'maturity_time'] as const

/** Kept with whatever is typed: a price holds for just what was ordered then. */
const PRICED = ['price', 'total', 'ordered_price'] as const

/** Every line of the purchase is sent; of this one nothing comes. */
const standing = (line: ArrivingLine) => ({
  ...pick(SENT, line),
  wait_total: quantity(0),
  price: line.price,
  total_fee: money(0),
  original_price: line.price,
  original_total_fee: money(0),
})

/** What the page is opened with that puts goods in. */
export interface PutInQuery {
  purchase_sn: string
  /** How many put-ins there were when one left that has no answer yet. */
  sent?: number
}

/**
 * The goods of a purchase come in, all or a part of them, at the price of this delivery and with what it has cost besides.
 * Meanwhile others may take in the same goods or correct the purchase: the user hears of it before he books.
 */
export function usePutIn(page: ReturnType<typeof usePage<'pages/stock/procurement-list/procurement-detail/putin'>>) {
  const purchase_sn = page.query.purchase_sn!
  const info = shallowRef<Info>()
  /** The page's first answer is that of its lines, too. */
  let first: Info | undefined
  const failed = ref(false)
  /** 0 shows what is yet to come, 1 what has come */
  const tab = ref(0)

  /**
   * The lines as they were when this delivery was begun: where more has come since, a colleague has put it in. And the
   * purchase as the user knows it. Both outlast a restart of the app, as what is typed does.
   */
  const key = `putin-${page.key}`
  let { begun, known } = readRecord<{ begun?: KnownLine[]; known?: Place & { lines: KnownLine[] } }>(key, windowStorage) ?? {}
  const remember = () => windowStorage.set(key, JSON.stringify({ begun, known }))
  page.onUnload(() => windowStorage.remove(key))
  /** The lines once what has just been sent is in. */
  let expected: ArrivingLine[] = []

  const lines = documentLines<Line>({ total: 'now', unit_total: 'now_base' }, undefined, { counted: ({ total }) => total })
  const moving = useMoving<Line, Cost[]>(load, {
    right: storedPurchase.stored.right,
    idOf: ({ purchase_item_id, type_unit }) => [purchase_item_id, type_unit],
    follow: (line) => ({ total_fee: lines.subtotal(line), ...pick(PRICED, line) }),
    // What was counted stays when the purchase is corrected, what was typed for the old price goes.
    over(line, { price = line.price, total_fee = line.total_fee, total = line.total, ordered_price = line.ordered_price, ...counted }) {
      const isPriced = compare(ordered_price, line.ordered_price) === 0
      const isCounted = 'now' in counted || compare(total, line.total) === 0
      const laid = { ...line, ...counted, price: isPriced ? price : line.price }
      return { ...laid, total_fee: isPriced && isCounted ? total_fee : lines.subtotal(laid) }
    },
    hasMoved: () => hasArrived(info.value!) && !cameSince(info.value!.purchase_item, expected).length,
  })

  async function load(): Promise<Line[]> {
    const found = first ?? (await purchaseStockInfo({ purchase_sn }, { fresh: true })).data
    first = undefined
    const { purchase, purchase_item } = found
    const facts = purchase_item.map((line) => pick(FACTS, line))
    // Goods that are on their way from here are no news.
    if (page.query.sent === undefined) {
      const isElsewhere = moving.warehouse.isProposed && known && isOther(known, purchase)
      const place = isElsewhere ? (purchase.warehouse_name ?? '') : undefined
      for (const message of known ? newsSince(known.lines, purchase_item, place) : []) void confirm({ message, noCancel: true })
      known = { warehouse_id: purchase.warehouse_id, lines: facts }
    }
    info.value = found
    begun ??= facts
    remember()
    if (purchase.status === PurchaseStatus.allIn) tab.value = 1
    // None is proposed of what a colleague has begun to put in.
    const shared = cameSince(begun, purchase_item).map(({ line }) => line)
    return purchase_item
      .filter((line) => purchase.status < PurchaseStatus.allIn && (!isZero(line.wait_total) || shared.includes(line)))
      .map((line) => ({
        ...toMove(line, shared.includes(line) ? quantity(0) : line.wait_total),
        ...(shared.includes(line) && { total_fee: money(0) }),
        moved: line.ruku_total,
        ordered_price: line.price,
        stock: undefined,
      }))
  }

  /** Goods go where the purchase wants them by now, unless the user has chosen another warehouse. */
  async function reload(): Promise<void> {
    await moving.reload()
    const { purchase } = info.value!
    if (moving.state === 'ready' && moving.warehouse.isProposed && isOther(purchase, moving.warehouse)) await moving.show(placeOf(purchase))
  }

  /** Begins in the warehouse that the purchase names. */
  async function begin(): Promise<void> {
    failed.value = false
    try {
      first = (await purchaseStockInfo({ purchase_sn })).data
      // The app was ended while goods were on their way in.
      if (page.query.sent !== undefined && hasArrived(first)) startAnew()
      page.keepQuery({ sent: undefined })
      const { warehouse } = moving
      await moving.show(warehouse.warehouse_id && !warehouse.isProposed ? warehouse : placeOf(first.purchase))
    } catch (error) {
      failed.value = true
      throw error
    }
  }
  void begin()
  page.onRefresh('purchase', reload)

  const hasArrived = ({ stock_info, purchase }: Info) =>
    stock_info.length > Number(page.query.sent) || purchase.status === PurchaseStatus.allIn

  /** Goods have come in: what the lines propose next has yet to come, so it isn't what the user sees first. */
  function startAnew(): void {
    tab.value = 1
    begun = known = undefined
    remember()
    moving.drop()
  }

  const costs = computed(() => moving.more ?? [])
  /** What each line comes to with all costs. */
  const fees = computed(() => {
    const lines = moving.lines.map((line) => ({ count: line.now, fee: line.total_fee }))
    return new Map(withCosts(lines, costs.value).map((fee, index) => [moving.lines[index].purchase_item_id, fee]))
  })
  const feeOf = (line: Line) => fees.value.get(line.purchase_item_id)!
  const priceOf = (line: Line) => (costs.value.length && !isZero(line.now) ? roundMoney(divide(feeOf(line), line.now)) : line.price)

  /** Puts the goods in: as a part of the purchase (3), or as all that will come of it (4). */
  async function putIn(status: 3 | 4): Promise<unknown> {
    const { warehouse_id } = moving.warehouse
    if (!warehouse_id) return toast('请选择入库仓库!')
    const send = async (rows: Line[]) => {
      const item_info = rows.map((line) => ({
        ...pick(SENT, line),
        wait_total: line.now,
        price: priceOf(line),
        total_fee: feeOf(line),
        original_price: line.price,
        original_total_fee: line.total_fee,
      }))
      const isMoving = ({ purchase_item_id }: ArrivingLine) => rows.some((row) => row.purchase_item_id === purchase_item_id)
      const others = info.value!.purchase_item.filter((line) => !isMoving(line)).map(standing)
      const lacks = status === 4 ? lacksOf(rows) : []
      if (lacks.length && !(await confirm(['以下商品未到齐，确定后不再入库', ...lacks].join('\n')))) return
      const goods = rows.map(({ item_id, item_sku_id }) => ({ item_id, item_sku_id }))
      if (!(await confirmExceeded({ type: 2, item_info: goods, warehouse_id: Number(warehouse_id) }))) return
      const seen = info.value!.purchase_item
      await waitFor(reload())
      if (moving.state !== 'ready' || moving.warehouse.warehouse_id !== warehouse_id || newsSince(seen, info.value!.purchase_item).length)
        return
      expected = withArrival(info.value!.purchase_item, rows)
      page.keepQuery({ sent: info.value!.stock_info.length })
      return waitFor(
        purchaseStockItem({ purchase_sn, warehouse_id, status, item_info: [...item_info, ...others], fee_allocation: costs.value }),
      )
    }
    const isIn = await moving.move(send).finally(() => page.keepQuery({ sent: undefined }))
    if (!isIn) return
    startAnew()
    await refreshPages()
    const message = cameBeside(expected, info.value!.purchase_item)
    if (message) void confirm({ message, noCancel: true })
  }

  return {
    info,
    failed,
    tab,
    moving,
    begin,
    costs,
    feeOf,
    priceOf,
    setPrice: (line: Line, price: Money) => moving.change(line, { ...pick(PRICED, line), ...lines.changePrice(line, price) }),
    /** Where nothing comes in, there is nothing to pay either. */
    setSubtotal: (line: Line, fee: Money) =>
      isZero(line.now) || moving.change(line, { ...pick(PRICED, line), ...lines.changeSubtotal(line, fee) }),
    isNothing: computed(() => moving.lines.every((line) => isZero(line.now))),
    putIn,
  }
}

import { computed, ref, shallowRef } from 'vue'
import { lineArithmetic } from '@/common/lineArithmetic'
import { compare, divide, isZero, money, quantity, roundMoney, type Money } from '@/common/money'
import { pick } from '@/common/pick'
import { confirmExceeded } from '@/features/document/lines/stockHints'
import { toMove, useStockMovement, type MovingQuantity } from '@/features/document/moving/moving'
import { confirm } from '@/kit/dialog'
import { refreshPages, type usePage } from '@/kit/pages'
import { readRecord, windowStorage } from '@/kit/storage'
import { toast, waitFor } from '@/kit/toast'
import { withCosts, type Cost } from './costs'
import { arrivedSince, concurrentArrival, messagesSince, missingGoods, REMEMBERED_FIELDS, withArrival, type KnownLine } from './delivery'
import { PurchaseStatus, purchaseStockInfo, purchaseStockItem, type ArrivingLine } from './purchase.api'
import { storedPurchase } from './stored'

type Line = ArrivingLine & MovingQuantity & { moved: ArrivingLine['ruku_total']; /** the price in the purchase */ ordered_price: Money }
type Info = Awaited<ReturnType<typeof purchaseStockInfo>>['data']

const warehouseOf = ({ warehouse_id, warehouse_name: name }: Info['purchase']) => ({ warehouse_id, name, isProposed: true })

type Place = { warehouse_id: number | '' }
const differs = (one: Place, other: Place) => String(one.warehouse_id ?? '') !== String(other.warehouse_id ?? '')

/** Fields of a line that are sent unchanged. */
const SENT_FIELDS = ['purchase_item_id', 'stock_batch_sn', 'inventory_batch_id', 'shelf_life', 'production_time', 'maturity_time'] as const

/** Stored with everything that the user types, to notice later if the purchase was corrected: `applyInput` then drops a typed price. */
const PRICE_FIELDS = ['price', 'total', 'ordered_price'] as const

/** Returns a line of which nothing comes in. It has to be sent, too, because the server expects every line of the purchase. */
const lineWithoutGoods = (line: ArrivingLine) => ({
  ...pick(SENT_FIELDS, line),
  wait_total: quantity(0),
  price: line.price,
  total_fee: money(0),
  original_price: line.price,
  original_total_fee: money(0),
})

/** The query of the page that puts goods into a warehouse. */
export interface PutInQuery {
  purchase_sn: string
  /** Number of deliveries before a request that has no reply yet. After a restart of the app, it tells if the request succeeded. */
  sent?: number
}

/**
 * Puts the goods of a purchase into a warehouse: all or a part of them, at the prices of this delivery and with its additional costs.
 * If a colleague meanwhile puts in the same goods or corrects the purchase, the user is told before they confirm.
 */
export function usePutIn(page: ReturnType<typeof usePage<'pages/stock/procurement-list/procurement-detail/putin'>>) {
  const purchase_sn = page.query.purchase_sn!
  const info = shallowRef<Info>()
  /** The first reply. It is used for the lines, too, so that they need no request of their own. */
  let first: Info | undefined
  const failed = ref(false)
  /** 0 = goods still to come, 1 = goods that have come in */
  const tab = ref(0)

  /**
   * `begun`: the lines when the user began this delivery. If more has come in since then, a colleague has put it in.
   * `known`: the purchase as the user last saw it. Both survive a restart of the app, like the user's input.
   */
  const key = `putin-${page.key}`
  let { begun, known } = readRecord<{ begun?: KnownLine[]; known?: Place & { lines: KnownLine[] } }>(key, windowStorage) ?? {}
  const remember = () => windowStorage.set(key, JSON.stringify({ begun, known }))
  page.onUnload(() => windowStorage.remove(key))
  /** The lines as they should be after the last request has been processed. */
  let expected: ArrivingLine[] = []

  const lines = lineArithmetic<Line>({ total: 'now', unit_total: 'now_base' }, undefined, { counted: ({ total }) => total })
  const moving = useStockMovement<Line, Cost[]>(load, {
    right: storedPurchase.stored.right,
    idOf: ({ purchase_item_id, type_unit }) => [purchase_item_id, type_unit],
    dependentFields: (line) => ({ total_fee: lines.subtotal(line), ...pick(PRICE_FIELDS, line) }),
    // If the purchase is corrected, typed quantities are kept, but prices typed for the old price are dropped.
    applyInput(
      line,
      { price = line.price, total_fee = line.total_fee, total = line.total, ordered_price = line.ordered_price, ...counted },
    ) {
      const isPriced = compare(ordered_price, line.ordered_price) === 0
      const isCounted = 'now' in counted || compare(total, line.total) === 0
      const updated = { ...line, ...counted, price: isPriced ? price : line.price }
      return { ...updated, total_fee: isPriced && isCounted ? total_fee : lines.subtotal(updated) }
    },
    hasMoved: () => hasArrived(info.value!) && !arrivedSince(info.value!.purchase_item, expected).length,
  })

  async function load(): Promise<Line[]> {
    const found = first ?? (await purchaseStockInfo({ purchase_sn }, { fresh: true })).data
    first = undefined
    const { purchase, purchase_item } = found
    const rememberedLines = purchase_item.map((line) => pick(REMEMBERED_FIELDS, line))
    // While a request is in flight, its goods may already have come in. They must not be reported as a colleague's.
    if (page.query.sent === undefined) {
      const hasNewWarehouse = moving.warehouse.isProposed && known && differs(known, purchase)
      const place = hasNewWarehouse ? (purchase.warehouse_name ?? '') : undefined
      for (const message of known ? messagesSince(known.lines, purchase_item, place) : []) void confirm({ message, noCancel: true })
      known = { warehouse_id: purchase.warehouse_id, lines: rememberedLines }
    }
    info.value = found
    begun ??= rememberedLines
    remember()
    if (purchase.status === PurchaseStatus.allIn) tab.value = 1
    // If a colleague has just put in a part of a line, its proposed quantity is 0.
    const partlyArrived = arrivedSince(begun, purchase_item).map(({ line }) => line)
    return purchase_item
      .filter((line) => purchase.status < PurchaseStatus.allIn && (!isZero(line.wait_total) || partlyArrived.includes(line)))
      .map((line) => ({
        ...toMove(line, partlyArrived.includes(line) ? quantity(0) : line.wait_total),
        ...(partlyArrived.includes(line) && { total_fee: money(0) }),
        moved: line.ruku_total,
        ordered_price: line.price,
        stock: undefined,
      }))
  }

  /** Loads the lines again. Also switches to the purchase's warehouse if that has changed, unless the user has chosen one. */
  async function reload(): Promise<void> {
    await moving.reload()
    const { purchase } = info.value!
    if (moving.state === 'ready' && moving.warehouse.isProposed && differs(purchase, moving.warehouse))
      await moving.show(warehouseOf(purchase))
  }

  /** Starts with the purchase's warehouse, unless the user chose another one before a restart of the app. */
  async function begin(): Promise<void> {
    failed.value = false
    try {
      first = (await purchaseStockInfo({ purchase_sn })).data
      // `sent` is still set if the app was closed while a request was in flight.
      if (page.query.sent !== undefined && hasArrived(first)) resetInput()
      page.keepQuery({ sent: undefined })
      const { warehouse } = moving
      await moving.show(warehouse.warehouse_id && !warehouse.isProposed ? warehouse : warehouseOf(first.purchase))
    } catch (error) {
      failed.value = true
      throw error
    }
  }
  void begin()
  page.onRefresh('purchase', reload)

  const hasArrived = ({ stock_info, purchase }: Info) =>
    stock_info.length > Number(page.query.sent) || purchase.status === PurchaseStatus.allIn

  /** After goods have come in: discards the input and opens the tab that shows them, as the remaining goods come later. */
  function resetInput(): void {
    tab.value = 1
    begun = known = undefined
    remember()
    moving.drop()
  }

  const costs = computed(() => moving.more ?? [])
  /** The subtotal of each line, including its share of the additional costs. */
  const fees = computed(() => {
    const lines = moving.lines.map((line) => ({ count: line.now, fee: line.total_fee }))
    return new Map(withCosts(lines, costs.value).map((fee, index) => [moving.lines[index].purchase_item_id, fee]))
  })
  const feeOf = (line: Line) => fees.value.get(line.purchase_item_id)!
  const priceOf = (line: Line) => (costs.value.length && !isZero(line.now) ? roundMoney(divide(feeOf(line), line.now)) : line.price)

  /** Puts the goods into the warehouse. `status`: 3 = more goods will come, 4 = nothing more will come. */
  async function putIn(status: 3 | 4): Promise<unknown> {
    const { warehouse_id } = moving.warehouse
    if (!warehouse_id) return toast('请选择入库仓库!')
    const send = async (rows: Line[]) => {
      const item_info = rows.map((line) => ({
        ...pick(SENT_FIELDS, line),
        wait_total: line.now,
        price: priceOf(line),
        total_fee: feeOf(line),
        original_price: line.price,
        original_total_fee: line.total_fee,
      }))
      const isMoving = ({ purchase_item_id }: ArrivingLine) => rows.some((row) => row.purchase_item_id === purchase_item_id)
      const others = info.value!.purchase_item.filter((line) => !isMoving(line)).map(lineWithoutGoods)
      const missing = status === 4 ? missingGoods(rows) : []
      if (missing.length && !(await confirm(['以下商品未到齐，确定后不再入库', ...missing].join('\n')))) return
      const goods = rows.map(({ item_id, item_sku_id }) => ({ item_id, item_sku_id }))
      if (!(await confirmExceeded({ type: 2, item_info: goods, warehouse_id: Number(warehouse_id) }))) return
      const shownLines = info.value!.purchase_item
      await waitFor(reload())
      if (
        moving.state !== 'ready' ||
        moving.warehouse.warehouse_id !== warehouse_id ||
        messagesSince(shownLines, info.value!.purchase_item).length
      )
        return
      expected = withArrival(info.value!.purchase_item, rows)
      page.keepQuery({ sent: info.value!.stock_info.length })
      return waitFor(
        purchaseStockItem({ purchase_sn, warehouse_id, status, item_info: [...item_info, ...others], fee_allocation: costs.value }),
      )
    }
    const isIn = await moving.move(send).finally(() => page.keepQuery({ sent: undefined }))
    if (!isIn) return
    resetInput()
    await refreshPages()
    const message = concurrentArrival(expected, info.value!.purchase_item)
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
    setPrice: (line: Line, price: Money) => moving.change(line, { ...pick(PRICE_FIELDS, line), ...lines.changePrice(line, price) }),
    /** A line of which nothing comes in keeps its subtotal of 0. */
    setSubtotal: (line: Line, fee: Money) =>
      isZero(line.now) || moving.change(line, { ...pick(PRICE_FIELDS, line), ...lines.changeSubtotal(line, fee) }),
    isNothing: computed(() => moving.lines.every((line) => isZero(line.now))),
    putIn,
  }
}

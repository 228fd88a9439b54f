import { reactive, ref } from 'vue'
import { add, compare, subtract, type Quantity } from '@/common/money'
import type { OpenDocument } from '@/features/document/openDocuments'
import { confirm } from '@/kit/dialog'
import { navigateTo, redirectTo, refreshPages, switchTab, type usePage } from '@/kit/pages'
import { isUnanswered, unlessDone } from '@/kit/request'
import { toast } from '@/kit/toast'
import { rowsOf } from '@/ui/pagedList'
import { lineKey, type OrderLine, type OrderRow } from '../order'
import { checkMerge, mergeOrderData, orderCreate, orderInfo, orderItemShow, orderList, type MergeTarget, type NewOrder } from '../order.api'
import { orderDocuments, type OrderHead } from '../order.store'
import { differingDestination } from './settlement'

/** Returns the total quantity of the same goods in the same unit. Gifts are counted separately. */
function countLines(lines: OrderLine[]): Map<string, Quantity> {
  const counts = new Map<string, Quantity>()
  for (const line of lines) {
    const key = `${lineKey(line)}/${line.is_gift === 1}`
    counts.set(key, add(counts.get(key), line.total))
  }
  return counts
}

async function findOrderId(order_sn: string): Promise<number | undefined> {
  const found = await orderList({ key_word: order_sn, page: 1, limit: 10 }, { hideMsg: true }).catch(() => undefined)
  return found && rowsOf<OrderRow>(found).find((row) => row.order_sn === order_sn)?.order_id
}

/**
 * Places the order `doc` only once, even if the connection fails. It doesn't use the current order, because the user may begin
 * another one on a page above before the reply arrives.
 */
export function usePlacing(
  page: Pick<ReturnType<typeof usePage<'pages/order/order-summary/index'>>, 'isTop' | 'query'>,
  doc: OpenDocument<OrderHead>,
) {
  const busy = ref(false)
  const prompt = reactive<{ show: boolean; target?: MergeTarget; place?: string }>({ show: false })
  let answer: (merge?: boolean) => void = () => {}
  let stored: number | undefined

  /** `mayMerge`: if the customer has an open order, the user is asked whether to merge the new one into it. */
  async function place(order: NewOrder, mayMerge: boolean): Promise<void> {
    if (doc.isSent && !(await confirm({ message: '上次下单没有收到结果，订单可能已经生成。确定再次下单吗？', confirmText: '再次下单' })))
      return
    const open = mayMerge ? await findOpen(order) : undefined
    const answered = open && (await ask(open.target, open.place))
    if (open && answered === undefined) return
    const target = answered ? open!.target : undefined
    const send = target ? await prepareMerge(target, order) : () => orderCreate(order)

    try {
      const { data, msg } = await orderDocuments.send(doc, send)
      // After a lost reply to a merge, `data` is null: the order's id is known from `target`.
      stored = data?.order_id ?? target?.order_id
      orderDocuments.close(doc)
      void refreshPages('order', 'stock')
      toast(msg)
      if (page.isTop) await openStored()
    } catch (error) {
      if (isUnanswered(error)) return await showDoubtful(target)
      throw error
    }
  }

  /**
   * Returns the open order that the goods can be merged into, and where it is delivered if that differs. `undefined`: there is
   * none, a request has failed, or only one of the two orders has an invoice, which would tax the goods of both.
   */
  async function findOpen(order: NewOrder): Promise<{ target: MergeTarget; place?: string } | undefined> {
    const reply = await checkMerge(order, { hideMsg: true }).catch(() => undefined)
    const target = reply?.merge ? reply.order : undefined
    const order_id = target && (target.order_id ?? (await findOrderId(target.order_sn)))
    const open = order_id && (await orderInfo({ order_id }, { hideMsg: true }).catch(() => undefined))?.data
    if (!open || Number(open.is_invoice) !== Number(order.is_invoice)) return
    return { target: { ...target, order_id }, place: differingDestination(order, open) }
  }

  /** Returns the merge request. If its reply is lost, it counts as done when the open order has gained exactly the new goods. */
  async function prepareMerge({ order_id, ...target }: MergeTarget, order: NewOrder) {
    const count = async () => countLines((await orderItemShow({ order_id })).data)
    const before = await count()
    const added = countLines(JSON.parse(order.item_info) as OrderLine[])
    const isMerged = async () => {
      const now = await count()
      return [...added].every(([key, total]) => compare(subtract(now.get(key), before.get(key)), total) === 0)
    }
    return () => mergeOrderData({ ...order, ...target, order_id }).catch(unlessDone(isMerged, '合并成功'))
  }

  function ask(target: MergeTarget, place?: string): Promise<boolean | undefined> {
    Object.assign(prompt, { show: true, target, place })
    return new Promise((resolve) => {
      answer = (merge) => {
        prompt.show = false
        resolve(merge)
      }
    })
  }

  async function showDoubtful(target?: MergeTarget): Promise<void> {
    const question = {
      title: '没有收到下单结果',
      message: target
        ? `商品可能已经合并至订单${target.order_sn}。请先查看该订单，避免重复下单。`
        : '订单可能已经生成。请先查看该客户最近的订单，避免重复下单。',
      confirmText: '查看订单',
      cancelText: '留在本页',
    }
    if (!(await confirm(question))) return
    if (target) await navigateTo('pages/order/order-detail/index', { id: target.order_id, returnsToPrevious: 1 })
    else await switchTab('pages/order/order/index', { key_word: doc.head.customer?.name })
  }

  const openStored = () => redirectTo('pages/order/order-detail/index', { id: stored!, returnsToPrevious: page.query.returnsToPrevious })

  return {
    busy,
    prompt,
    answerMerge: (merge?: boolean) => answer(merge),

    /** Places the order that `prepare` returns (`undefined`: something is missing). Ignores taps while it is busy. */
    async submit(prepare: () => Promise<{ order: NewOrder; mayMerge: boolean } | undefined>): Promise<void> {
      if (busy.value) return
      busy.value = true
      try {
        if (stored) return await openStored()
        const ready = await prepare()
        if (ready) await place(ready.order, ready.mayMerge)
      } finally {
        busy.value = false
      }
    },
  }
}

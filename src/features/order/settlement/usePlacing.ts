import { reactive, ref } from 'vue'
import type { Copy } from '@/features/document/copies'
import { confirm } from '@/kit/dialog'
import { redirectTo, refreshPages, switchTab, type usePage } from '@/kit/pages'
import { isUnanswered } from '@/kit/request'
import { toast } from '@/kit/toast'
import { checkMerge, mergeOrderData, orderCreate, orderInfo, type MergeTarget, type NewOrder } from '../order.api'
import { orderEntries, type OrderHead } from '../order.store'
import { otherPlace } from './settlement'

/** Places an order once, whatever becomes of the connection. Meanwhile another one may be begun above its page. */
export function usePlacing(page: Pick<ReturnType<typeof usePage>, 'isTop'>, copy: Copy<OrderHead>) {
  const busy = ref(false)
  const prompt = reactive<{ show: boolean; target?: MergeTarget; place?: string }>({ show: false })
  let answer: (merge?: boolean) => void = () => {}
  let stored: number | undefined

  /** `mayMerge`: the shop joins it to an open order of the customer, if there is one and the user agrees. */
  async function place(order: NewOrder, mayMerge: boolean): Promise<void> {
    if (copy.isSent && !(await confirm({ message: '上次下单没有收到结果，订单可能已经生成。确定再次下单吗？', confirmText: '再次下单' })))
      return
    const target = mayMerge ? await findOpen(order) : undefined
    const merge = target && (await ask(target, await placeOf(target, order)))
    if (target && merge === undefined) return

    try {
      const { data, msg } = await orderEntries.send(copy, () => (merge ? mergeOrderData({ ...order, ...target }) : orderCreate(order)))
      stored = data.order_id
      orderEntries.close(copy)
      void refreshPages('order', 'stock')
      toast(msg)
      if (page.isTop) await openStored()
    } catch (error) {
      if (isUnanswered(error)) return await showNewest()
      throw error
    }
  }

  /** No answer counts as nothing to merge with. */
  async function findOpen(order: NewOrder): Promise<MergeTarget | undefined> {
    const reply = await checkMerge(order, { hideMsg: true }).catch(() => undefined)
    return reply?.merge ? reply.order : undefined
  }

  /** Goods that join an order go where it goes. */
  async function placeOf({ order_id }: MergeTarget, order: NewOrder): Promise<string | undefined> {
    const reply = await orderInfo({ order_id }, { hideMsg: true }).catch(() => undefined)
    return reply && otherPlace(order, reply.data)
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

  async function showNewest(): Promise<void> {
    const question = {
      title: '没有收到下单结果',
      message: '订单可能已经生成。请先查看该客户最近的订单，避免重复下单。',
      confirmText: '查看订单',
      cancelText: '留在本页',
    }
    if (await confirm(question)) await switchTab('pages/order/order/index', { key_word: copy.head.customer?.name })
  }

  const openStored = () => redirectTo('pages/order/order-detail/index', { id: stored })

  return {
    busy,
    prompt,
    answerMerge: (merge?: boolean) => answer(merge),

    /** One order at a time: `prepare` gives it, or nothing when something is missing. */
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

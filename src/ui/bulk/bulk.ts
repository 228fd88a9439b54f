import { reactive, shallowRef, type Component } from 'vue'
import { stayAwake } from '@/kit/device/awake'
import { refreshPages, useBackClose } from '@/kit/pages'
import { isUnanswered, RequestFailure, type Reply, type RequestOptions, type ShortStock } from '@/kit/request'

/** What can be done with many documents at once. */
export interface BulkJob<R extends object> {
  name: string
  /** Has a button of its own; the others stand under "更多". */
  main?: boolean
  /** A popup that asks what goes along: it takes `show`, and its event `confirm` carries the form. Without one, a question is asked. */
  form?: () => Promise<{ default: Component }>
  /** The same with a question of its own; without an answer nothing is done. */
  ask?: () => Promise<object | undefined>
  /** Does one document; `quiet` goes along with the request, as the run tells what failed. */
  send?: (row: R, form: any, quiet: RequestOptions) => Promise<Reply>
  /** Where the reply to a refusal names the reason, if not in its `msg`. */
  reason?: (reply: any) => string | undefined
  /** Leads to another page with all of them instead. */
  open?: (rows: R[]) => unknown
}

export interface Run {
  job: string
  count: number
  success: number
  failed: { sn: string; reason: string | ShortStock[] }[]
  /** Nothing more is sent. */
  isStopped: boolean
  /** A request is under way. */
  isBusy: boolean
}

/**
 * Bulk mode of a list: rows to tick, and a run that sends one request after the other. `name` is what the rows are
 * called ("订单"), `sn` the field with their number, `none` what is said while nothing is ticked.
 */
export function useBulk<R extends object>(
  list: { rows: R[] },
  own: { name: string; sn: keyof R & string; none?: string; jobs: BulkJob<R>[] },
) {
  const isOn = shallowRef(false)
  const ticked = reactive(new Set<R>()) as Set<R>
  const run = shallowRef<Run>()
  useBackClose(isOn, () => (isOn.value = false))

  /** In the order of the list; rows that have left it count no more. */
  const chosen = () => list.rows.filter((row) => ticked.has(row))

  async function go({ name, send, reason, form: asks }: BulkJob<R>, rows: R[], form: object = {}): Promise<void> {
    const mine: Run = reactive({ job: name, count: rows.length, success: 0, failed: [], isStopped: false, isBusy: true })
    run.value = mine
    for (const row of rows) {
      if (mine.isStopped) break
      try {
        await send!(row, form, { hideMsg: true })
        mine.success++
      } catch (error) {
        if (!(error instanceof RequestFailure)) throw error
        const said = error.reply && (reason?.(error.reply) ?? (error.reply.msg as string | ShortStock[]))
        mine.failed.push({ sn: String(row[own.sn]), reason: said || (isUnanswered(error) ? '未收到结果，请核对' : '请求异常') })
        // What was filled in can be mended for those that were refused.
        if (asks && error.kind === 'refused') continue
        // Whether it was done is unknown, and the next one would fare no better.
        if (error.kind !== 'refused') mine.isStopped = true
      }
      ticked.delete(row)
    }
    mine.isBusy = false
  }

  /** Closes a finished run; one under way stops after the document in hand. */
  async function close(): Promise<void> {
    if (run.value!.isBusy) return void (run.value!.isStopped = true)
    run.value = undefined
    // Stock, debts and bills may have changed with the documents.
    await refreshPages()
  }

  return {
    ...own,
    get isOn() {
      return isOn.value
    },
    set isOn(on) {
      isOn.value = on
    },
    get run() {
      return run.value
    },
    chosen,
    start: (...given: Parameters<typeof go>) => stayAwake(go(...given)),
    close,
    has: (row: R) => ticked.has(row),
    toggle: (row: R) => void (ticked.delete(row) || ticked.add(row)),
    clear: () => ticked.clear(),
  }
}

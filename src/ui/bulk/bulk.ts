import { reactive, shallowRef, type Component } from 'vue'
import { stayAwake } from '@/kit/device/awake'
import { refreshPages, useBackClose } from '@/kit/pages'
import { isUnanswered, RequestFailure, type Reply, type RequestOptions, type ShortStock } from '@/kit/request'

/** An action that can be applied to many documents at once. */
export interface BulkJob<R extends object> {
  name: string
  /** Has a button of its own; the other actions are in the menu "更多". */
  main?: boolean
  /** A popup with a form: it has the model `show`, and emits `confirm` with the form. Without it the user only confirms a question. */
  form?: () => Promise<{ default: Component }>
  /** Like `form`, but asks by a dialog of its own. `undefined`: the user cancelled. */
  ask?: () => Promise<object | undefined>
  /** Processes one document. Pass `quiet` to the request: it hides error messages, because the run lists the failures. */
  send?: (row: R, form: any, quiet: RequestOptions) => Promise<Reply>
  /** Returns why a request was refused, for replies that don't say so in `msg`. */
  reason?: (reply: any) => string | undefined
  /** Opens another page with all ticked rows, instead of a run. */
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
 * called ("订单"), `sn` the field with their number, `none` the message if nothing is ticked.
 */
export function useBulk<R extends object>(
  list: { rows: R[] },
  own: { name: string; sn: keyof R & string; none?: string; jobs: BulkJob<R>[] },
) {
  const isOn = shallowRef(false)
  const ticked = reactive(new Set<R>()) as Set<R>
  const run = shallowRef<Run>()
  useBackClose(isOn, () => (isOn.value = false))

  /** Returns the ticked rows in the order of the list, without those that are no longer in it. */
  const chosen = () => list.rows.filter((row) => ticked.has(row))

  async function go({ name, send, reason, form: asks }: BulkJob<R>, rows: R[], form: object = {}): Promise<void> {
    const thisRun: Run = reactive({ job: name, count: rows.length, success: 0, failed: [], isStopped: false, isBusy: true })
    run.value = thisRun
    try {
      for (const row of rows) {
        if (thisRun.isStopped) break
        try {
          await send!(row, form, { hideMsg: true })
          thisRun.success++
        } catch (error) {
          if (!(error instanceof RequestFailure)) throw error
          const said = error.reply && (reason?.(error.reply) ?? (error.reply.msg as string | ShortStock[]))
          thisRun.failed.push({ sn: String(row[own.sn]), reason: said || (isUnanswered(error) ? '未收到结果，请核对' : '请求异常') })
          // Refused rows stay ticked, so that the user can correct the form for them.
          if (asks && error.kind === 'refused') continue
          // Without a reply it is unknown whether the document was changed, and the next request would probably fail, too.
          if (error.kind !== 'refused') thisRun.isStopped = true
        }
        ticked.delete(row)
      }
    } finally {
      // After an unexpected error, too, so that the run can be closed.
      thisRun.isBusy = false
    }
  }

  /** Closes a finished run. A run that isn't finished stops after the current document, and stays open. */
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

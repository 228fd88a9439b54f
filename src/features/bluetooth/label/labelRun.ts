import { reactive, shallowRef } from 'vue'
import { toast } from '@/kit/toast'
import type { Label } from '../commands/cpcl'
import { usePrinter } from '../printer.store'

/** The labels of one row. All copies look the same. */
export interface LabelJob {
  name: string
  copies: number
  label: () => Label
  /** Called once all copies have been printed. */
  onPrinted: () => void
}

export interface LabelRun {
  count: number
  done: number
  /** A label is being printed. */
  isBusy: boolean
  isStopped: boolean
  /** The first label that failed to print. */
  firstFailed?: string
}

/**
 * Prints labels one after the other: `labels.start(jobs)`, with `<LabelRunPopup :labels />` in the page. If a label fails, the run
 * stops and can be continued from there.
 */
export function useLabelRun() {
  const printer = usePrinter()
  const run = shallowRef<LabelRun>()
  let jobs: LabelJob[] = []
  /** The current job, and how many of its labels have been printed. */
  let position = { job: 0, copies: 0 }

  async function resume(): Promise<void> {
    const current = run.value!
    if (current.isBusy || !(await printer.isReady())) return
    Object.assign(current, { isBusy: true, isStopped: false, firstFailed: undefined })
    while (position.job < jobs.length && !current.isStopped) {
      const { name, copies, label, onPrinted } = jobs[position.job]
      if (!(await printer.printLabel(label))) {
        current.firstFailed = copies > 1 ? `${name}（第${position.copies + 1}张）` : name
        break
      }
      current.done++
      position.copies++
      if (position.copies < copies) continue
      position = { job: position.job + 1, copies: 0 }
      onPrinted()
    }
    current.isBusy = false
    if (current.done < current.count) return
    run.value = undefined
    toast('已全部打印')
  }

  return {
    get run() {
      return run.value
    },
    async start(newJobs: LabelJob[]): Promise<void> {
      if (run.value || !(await printer.isReady())) return
      jobs = newJobs
      position = { job: 0, copies: 0 }
      run.value = reactive({ count: jobs.reduce((sum, { copies }) => sum + copies, 0), done: 0, isBusy: false, isStopped: false })
      await resume()
    },
    resume,
    /** Closes a run that has ended. A run in progress stops after the current label. */
    close(): void {
      if (run.value?.isBusy) run.value.isStopped = true
      else run.value = undefined
    },
  }
}

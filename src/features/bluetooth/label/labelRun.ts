import { reactive, shallowRef } from 'vue'
import type { Label } from '../commands/cpcl'
import { usePrinter } from '../printer.store'

/** One row's labels: all of them look the same. */
export interface LabelJob {
  name: string
  copies: number
  label: () => Label
}

export interface LabelRun {
  count: number
  done: number
  /** A label is on its way. */
  isBusy: boolean
  isStopped: boolean
  /** The first label that didn't come out. */
  missing?: string
}

/**
 * Prints labels one after the other, each made when its turn comes: `labels.start(jobs)`, with `<LabelRun :labels />` in
 * the page. A lost printer ends the run, which can go on from there.
 */
export function useLabelRun() {
  const printer = usePrinter()
  const run = shallowRef<LabelRun>()
  let jobs: LabelJob[] = []
  /** The job in hand, and how many of its labels have come out. */
  let at = { job: 0, copies: 0 }

  async function goOn(): Promise<void> {
    const mine = run.value!
    if (mine.isBusy || !(await printer.isReady())) return
    Object.assign(mine, { isBusy: true, isStopped: false, missing: undefined })
    while (at.job < jobs.length && !mine.isStopped) {
      const { name, copies, label } = jobs[at.job]
      if (!(await printer.printLabel(label()))) {
        mine.missing = copies > 1 ? `${name}（第${at.copies + 1}张）` : name
        break
      }
      mine.done++
      at = at.copies + 1 < copies ? { job: at.job, copies: at.copies + 1 } : { job: at.job + 1, copies: 0 }
    }
    mine.isBusy = false
  }

  return {
    get run() {
      return run.value
    },
    async start(wanted: LabelJob[]): Promise<void> {
      if (run.value || !(await printer.isReady())) return
      jobs = wanted
      at = { job: 0, copies: 0 }
      run.value = reactive({ count: jobs.reduce((sum, { copies }) => sum + copies, 0), done: 0, isBusy: false, isStopped: false })
      await goOn()
    },
    goOn,
    /** Closes a run that has ended; one under way stops after the label in hand. */
    close(): void {
      if (run.value?.isBusy) run.value.isStopped = true
      else run.value = undefined
    },
  }
}

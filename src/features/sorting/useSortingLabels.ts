import { ref } from 'vue'
import type { Quantity } from '@/common/money'
import { sortingLabel } from '@/features/bluetooth/label/sortingLabel'
import { usePrinter } from '@/features/bluetooth/printer.store'
import { useUserStore } from '@/features/session/user.store'
import { labelData, type LabelSettings } from './labelConfig'
import { setSortingPrint } from './sorting.api'
import { useSortingStore } from './sorting.store'
import { isSorted, type SortingLine } from './sorting'

/** Whether the app has offered to connect a printer. It does so only once, because some users sort without one all day. */
let hasOffered = false

/** Prints the labels of sorted lines in the background, one after the other. `onPrinted` is called for each line that has its label. */
export function useSortingLabels(onPrinted: (order_item_id: number) => void) {
  const printer = usePrinter()
  const sorting = useSortingStore()
  const user = useUserStore()
  /** Lines whose labels are still being printed. A line is listed once per print request. */
  const printing = ref<number[]>([])

  /** Prints the label of a line. If that fails, the line stays marked as unprinted. */
  async function print(line: SortingLine, sorted: { unit_total: Quantity; total: Quantity } = line, copies = 1): Promise<void> {
    const settings = sorting.labelPrintConfig as LabelSettings
    if (!settings.shop_print_config) return
    const label = sortingLabel(
      settings,
      labelData(line, sorted, settings, sorting.shopConfig.company_name, user.manageInfo.info?.true_name ?? ''),
    )
    const { order_item_id } = line
    printing.value.push(order_item_id)
    const results = await Promise.all(Array.from({ length: copies }, () => printer.printLabel(() => label)))
    if (results.every(Boolean)) {
      await setSortingPrint({ order_item_id }, { hideMsg: true }).catch(() => {})
      onPrinted(order_item_id)
    }
    printing.value.splice(printing.value.indexOf(order_item_id), 1)
  }

  return {
    print,
    /** Returns whether a sorted line has no label although the shop wants one. */
    isMissing: (line: SortingLine) =>
      sorting.labelPrintConfig.is_print_tag === 1 &&
      isSorted(line) &&
      line.sort_print_status !== 1 &&
      !printing.value.includes(line.order_item_id),
    isReady: printer.isReady,
    /** Prints the label of a line that was just sorted, if the shop wants this. Without a printer, offers once to connect one. */
    printIfWanted(...args: Parameters<typeof print>): void {
      if (sorting.labelPrintConfig.is_print_tag !== 1) return
      if (printer.device) return void print(...args)
      if (!hasOffered) void printer.isReady()
      hasOffered = true
    },
  }
}

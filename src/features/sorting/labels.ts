import type { Quantity } from '@/common/money'
import { sortingLabel } from '@/features/bluetooth/label/sortingLabel'
import { usePrinter } from '@/features/bluetooth/printer.store'
import { useUserStore } from '@/features/session/user.store'
import { labelData, type LabelSettings } from './labelConfig'
import { setSortingPrint } from './sorting.api'
import { useSortingStore } from './sorting.store'
import type { SortingLine } from './sorting'

/** Prints sorted lines' labels behind the work, in the order in which they are asked for. `printed` hears of each line that has its own. */
export function useSortingLabels(printed: (order_item_id: number) => void) {
  const printer = usePrinter()
  const sorting = useSortingStore()
  const user = useUserStore()
  let hasOffered = false

  /** One that doesn't come out leaves its line unprinted. */
  async function print(line: SortingLine, sorted: { unit_total: Quantity; total: Quantity } = line, copies = 1): Promise<void> {
    const settings = sorting.labelPrintConfig as LabelSettings
    if (!settings.shop_print_config) return
    const label = sortingLabel(
      settings,
      labelData(line, sorted, settings, sorting.shopConfig.company_name, user.manageInfo.info?.true_name ?? ''),
    )
    const { order_item_id } = line
    const out = await Promise.all(Array.from({ length: copies }, () => printer.printLabel(label)))
    if (!out.every(Boolean)) return
    await setSortingPrint({ order_item_id }, { hideMsg: true })
    printed(order_item_id)
  }

  return {
    print,
    isReady: printer.isReady,
    /** After a line was sorted, where the shop wants it. Without a printer the way to connect one is offered once. */
    follow(...given: Parameters<typeof print>): void {
      if (sorting.labelPrintConfig.is_print_tag !== 1) return
      if (printer.device) return void print(...given)
      if (!hasOffered) void printer.isReady()
      hasOffered = true
    },
  }
}

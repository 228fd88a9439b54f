import { openOverlay } from '@/kit/device/overlay'
import { toast, waitFor } from '@/kit/toast'
import type { Option } from '@/ui/options'
import { cloudPrinterTemplate } from './print.api'

type Value = Option['value']

async function choose(given: {
  title: string
  options: Option[]
  chosen: Value[]
  several?: boolean
  take?: (values: any[]) => Promise<unknown>
}) {
  const { default: dialog } = await waitFor(import('./Choice.vue'))
  return openOverlay<Value[]>(dialog, given).answer
}

/** Asks for one of the options; nothing when the user doesn't want any. The question stays on screen until `take` has succeeded. */
export async function chooseOne<T extends Value>(
  title: string,
  options: { label: string; value: T }[],
  chosen = options[0].value,
  take?: (value: T) => Promise<unknown>,
): Promise<T | undefined> {
  const values = await choose({ title, options, chosen: [chosen], take: take && (([value]: T[]) => take(value)) })
  return values?.[0] as T | undefined
}

/** Asks for cloud printers that print this kind of documents, as what a print request takes along. */
export async function askCloudPrinters(type: 'order' | 'shipBill' | 'returnOrder'): Promise<{ printer_id: number[] } | undefined> {
  const { list } = (await waitFor(cloudPrinterTemplate({ type }))).data
  if (!list.length) return toast('请去云打印设备配置打印设备和模版的绑定关系', 3000) as undefined
  const options = list.map((row) => ({ label: row.printer_name, value: row.cloud_printer_template_id }))
  const printer_id = await choose({ title: '选择打印设备', options, chosen: [], several: true })
  return printer_id && { printer_id: printer_id as number[] }
}

import { openOverlay } from '@/kit/device/overlay'
import { refreshPages, topPage } from '@/kit/pages'
import { isUnanswered, type Reply } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'
import type { Option } from '@/ui/options'
import { cloudPrinterTemplate } from './print.api'

type Value = Option['value']

async function choose(given: {
  title: string
  options: Option[]
  chosen: Value[]
  several?: boolean
  submit?: (values: any[]) => Promise<unknown>
}) {
  const { default: dialog } = await waitFor(import('./PrintChoice.vue'))
  return openOverlay<Value[]>(dialog, given).answer
}

/** Asks for one of the options. `undefined`: the user cancelled. The dialog stays open until `submit` has succeeded. */
export async function chooseOne<T extends Value>(
  title: string,
  options: { label: string; value: T }[],
  chosen = options[0].value,
  submit?: (value: T) => Promise<unknown>,
): Promise<T | undefined> {
  const values = await choose({ title, options, chosen: [chosen], submit: submit && (([value]: T[]) => submit(value)) })
  return values?.[0] as T | undefined
}

type CloudPrinted = 'order' | 'shipBill' | 'returnOrder'
interface Printers {
  printer_id: number[]
}

/**
 * Asks for cloud printers that print this kind of document. Returns them as parameters for a print request; `undefined`: none
 * was chosen.
 */
export async function askCloudPrinters(type: CloudPrinted): Promise<Printers | undefined> {
  const page = topPage.value
  const { list } = (await waitFor(cloudPrinterTemplate({ type }))).data
  if (topPage.value !== page) return
  if (!list.length) return toast('请去云打印设备配置打印设备和模版的绑定关系', 3000) as undefined
  const options = list.map((row) => ({ label: row.printer_name, value: row.cloud_printer_template_id }))
  const printer_id = await choose({ title: '选择打印设备', options, chosen: [], several: true })
  return printer_id && { printer_id: printer_id as number[] }
}

/** Prints a document on cloud printers: `printInCloud('order', (printers) => orderCloudPrint({ order_id, ...printers }))`. */
export async function printInCloud(type: CloudPrinted, print: (printers: Printers) => Promise<Reply>): Promise<void> {
  const printers = await askCloudPrinters(type)
  if (!printers) return
  toast((await waitFor(print(printers).catch(warnMaybePrinted))).msg)
  void refreshPages(type)
}

/**
 * Handles failed print requests. Without a reply the document may have been printed all the same, so the user is told to check the
 * printer before trying again.
 */
export function warnMaybePrinted(error: unknown): never {
  if (isUnanswered(error)) {
    toast('没有收到打印结果，可能已经打印，请先查看打印机', 5000)
    // The refresh waits until the message has been read: without a network, the pages' own errors would replace it.
    setTimeout(refreshPages, 5000)
  }
  throw error
}

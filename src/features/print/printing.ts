import { navigateTo, preload, topPage } from '@/kit/pages'
import { dataOr } from '@/kit/request'
import { waitFor } from '@/kit/toast'
import { chooseOne } from './choices'
import { getTemplateList, type TemplateType } from './print.api'
import type { PrintRecord } from './record'

const kind = <T>(templates: TemplateType, load: () => Promise<T>) => ({ templates, load })

/**
 * All documents with a print preview, each with the name of its templates and a function that loads its `PrintKind`. Receipts and
 * labels are printed by `features/bluetooth`.
 */
export const printKinds = {
  orderModule: kind('order', async () => (await import('./kinds/order')).order),
  returnOrderModule: kind('returnOrder', async () => (await import('./kinds/returnOrder')).returnOrder),
  dispatchBillModule: kind('dispatch_bill', async () => (await import('./kinds/dispatchBill')).dispatchBill),
  purchaseModule: kind('purchase', async () => (await import('./kinds/purchase')).purchase),
  putinModule: kind('putin', async () => (await import('./kinds/putin')).putin),
  allocationModule: kind('allocation', async () => (await import('./kinds/allocation')).allocation),
  saleputoutModule: kind('saleputout', async () => (await import('./kinds/putout')).saleputout),
  otherputoutModule: kind('otherputout', async () => (await import('./kinds/putout')).otherputout),
  replenishModule: kind('replenish', async () => (await import('./kinds/replenish')).replenish),
  returnPurchaseModule: kind('returnpurchase', async () => (await import('./kinds/returnPurchase')).returnPurchase),
  deliverModule: kind('deliver', async () => (await import('./kinds/deliver')).deliver),
  putoutsummaryModule: kind('putoutsummary', async () => (await import('./kinds/putoutSummary')).putoutSummary),
}
export type PrintModule = keyof typeof printKinds

const PREVIEW = 'pages/print/remote-print/index'
/** The template that was chosen last for each kind. */
const chosen = new Map<PrintModule, number>()
/** The request for the documents, which starts while the user is still choosing a template. */
let preloaded: { key: string; records: Promise<PrintRecord[]> } | undefined
const keyOf = (...parts: unknown[]) => parts.join('/')

/** Returns the documents that `printDocument` has already requested for this preview, `undefined` if there are none. Works only once. */
export function takePreloaded(moduleName: unknown, print_data_id: unknown, otherData: unknown): Promise<PrintRecord[]> | undefined {
  const found = preloaded?.key === keyOf(moduleName, print_data_id, otherData) ? preloaded.records : undefined
  preloaded = undefined
  return found
}

/**
 * Opens the print preview of documents: `printDocument('orderModule', order_id)`. With `share` they can be shared as a picture
 * instead of being printed. If the shop has its own templates, the user chooses one first. Several ids are joined by commas;
 * `otherData` are further parameters for requesting the documents.
 */
export async function printDocument(
  moduleName: PrintModule,
  print_data_id: string | number,
  { share = false, otherData: other = {} } = {},
): Promise<void> {
  const { templates, load } = printKinds[moduleName]
  const page = topPage.value
  // If the shop has no templates or they can't be loaded, the built-in one is used.
  const shopTemplates = await waitFor(dataOr(getTemplateList({ type: templates }, { hideMsg: true }), []))
  if (topPage.value !== page) return
  void preload(PREVIEW)
  const otherData = JSON.stringify(other)
  const records = load().then((kind) => kind.load(String(print_data_id).split(','), other))
  // The preview page handles this error.
  records.catch(() => {})
  preloaded = { key: keyOf(moduleName, print_data_id, otherData), records }
  const options = shopTemplates.map((row) => ({ label: row.name, value: row.print_template_id }))
  const last = options.find(({ value }) => value === chosen.get(moduleName)) ?? options[0]
  const print_template_id = last ? await chooseOne('选择打印模板', options, last.value) : 0
  if (print_template_id === undefined) return
  chosen.set(moduleName, print_template_id)
  await navigateTo(PREVIEW, { print_template_id, print_data_id, moduleName, isShareImg: share ? '1' : '0', otherData })
}

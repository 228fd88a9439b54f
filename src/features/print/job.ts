import { imageShare, mobileQrCode, webImageShare, wechatAppQrCode } from '@/features/order/print.api'
import { useUserStore } from '@/features/session/user.store'
import { commonElements, type Elements, type PrintKind } from './catalogue'
import { getTemplateInfo } from './print.api'
import type { PrintRecord } from './record'
import type { Template } from './template'

/** Query parameters of the preview page. */
export interface PreviewQuery {
  print_template_id: number | string
  print_data_id: number | string
  moduleName: string
  isShareImg: string
  otherData: string
}

export interface Job {
  template: Template
  elements: Elements
  records: PrintRecord[]
}

/** Fields that the shop has added to its documents and their lines, as they are printed. */
export interface CustomFields {
  elements: Elements
  valuesOf(line: PrintRecord['item_info'][number]): Record<string, unknown>
}

/** Loads everything that is needed to lay out documents. `records`: the documents, if they were requested earlier. */
export async function prepareJob(
  kind: PrintKind,
  { print_template_id = '0', print_data_id = '', otherData = '{}' }: Partial<PreviewQuery>,
  customFields: () => Promise<CustomFields>,
  records?: Promise<PrintRecord[]>,
): Promise<Job> {
  const id = Number(print_template_id)
  const ids = String(print_data_id).split(',')
  const template = id ? loadShopTemplate(kind, id) : Promise.resolve(kind.builtIn)
  const job = await Promise.all([
    template,
    records ?? kind.load(ids, JSON.parse(otherData)),
    id ? customFields() : undefined,
    template.then((found) => loadCodes(kind, found, ids)),
  ])
  const [, documents, fields, codes] = job
  const first = codes.get(ids[0])!
  const { qr_code, mini_qr_code } = first
  for (const record of documents) {
    // A share code opens a certain order. If several documents are printed, those that can't be matched to an order get only
    // the shop's codes.
    Object.assign(record, codes.get(String(record.order_id)) ?? (documents.length === 1 ? first : { qr_code, mini_qr_code }))
    if (fields) for (const line of record.item_info) Object.assign(line, fields.valuesOf(line))
  }
  return { template: job[0], elements: { ...commonElements, ...fields?.elements, ...kind.elements }, records: documents }
}

async function loadShopTemplate({ template: type }: PrintKind, print_template_id: number): Promise<Template> {
  const { data } = await getTemplateInfo({ print_template_id, type })
  const template = JSON.parse(data.template) as Template
  const unit = useUserStore().shop?.weight_unit
  const columns = template.panels.flatMap((panel) =>
    panel.printElements.flatMap(({ tid, options }) => (tid.includes('item_info') ? (options.columns ?? []).flat() : [])),
  )
  for (const column of columns) if (unit && ['重量', '重量小计'].includes(column.title)) column.title += `(${unit})`
  return template
}

// ——— codes to scan ———

/** Loads the QR codes that the template shows, for each document. The place of a code that fails to load stays empty. */
async function loadCodes({ codes: prefix }: PrintKind, { panels }: Template, ids: string[]): Promise<Map<string, Record<string, string>>> {
  const shown = new Set(panels.flatMap((panel) => panel.printElements.map(({ tid }) => tid)))
  const shop_id = useUserStore().shop!.shop_id
  const quiet = { hideMsg: true }
  const shared = (order_id: string) => ({ shop_id, order_id: Number(order_id), image_type: 'base64' as const })
  const sources = {
    qr_code: () => mobileQrCode({}, quiet),
    mini_qr_code: () => wechatAppQrCode({}, quiet),
    wechat_share_code: (id: string) => webImageShare(shared(id), quiet),
    mini_share_qrcode: (id: string) => imageShare(shared(id), quiet),
  }
  const wanted = Object.entries(sources).filter(([field]) => shown.has(`${prefix}.${field}`))
  const found = ids.map(async (id) => {
    const pictures = await Promise.all(
      wanted.map(([, ask]) =>
        ask(id).then(
          ({ data }) => data,
          () => '',
        ),
      ),
    )
    return [id, Object.fromEntries(wanted.map(([field], at) => [field, pictures[at]]))] as const
  })
  return new Map(await Promise.all(found))
}

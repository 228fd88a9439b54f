import { chosenOptions, type CustomField, type FieldValue } from '@/features/fields/field'
import { useCustomerStore } from '@/features/customer/customer.store'
import { useOrderStore } from '@/features/order/order.store'
import { imageShare, mobileQrCode, webImageShare, wechatAppQrCode } from '@/features/order/print.api'
import { useUserStore } from '@/features/session/user.store'
import { auxiliary, type Elements, type PrintKind } from './catalogue'
import { getTemplateInfo } from './print.api'
import type { PrintRecord } from './record'
import type { Template } from './template'

/** What the preview is opened with, as texts. */
export interface Asked {
  print_template_id: string
  print_data_id: string
  moduleName: string
  isShareImg: string
  otherData: string
}

export interface Job {
  template: Template
  elements: Elements
  records: PrintRecord[]
}

/** Gathers what documents need to be laid out. */
export async function prepare(kind: PrintKind, { print_template_id = '0', print_data_id = '', otherData = '{}' }: Partial<Asked>): Promise<Job> {
  const id = Number(print_template_id)
  const [template, records, fields] = await Promise.all([id ? ownTemplate(kind, id) : kind.builtIn, kind.load(String(print_data_id).split(','), JSON.parse(otherData)), id ? customFields() : undefined])
  const elements = { ...auxiliary, ...fields?.elements, ...kind.elements }
  if (fields) for (const record of records) for (const line of record.item_info) Object.assign(line, fields.valuesOf(line))
  if (kind.codes) await addCodes(kind.codes, template, records)
  return { template, elements, records }
}

async function ownTemplate({ template: type }: PrintKind, print_template_id: number): Promise<Template> {
  const { data } = await getTemplateInfo({ print_template_id, type })
  const template = JSON.parse(data.template) as Template
  const unit = useUserStore().shop?.weight_unit
  const columns = template.panels.flatMap((panel) => panel.printElements.flatMap(({ tid, options }) => (tid.includes('item_info') ? (options.columns ?? []).flat() : [])))
  for (const column of columns) if (unit && ['重量', '重量小计'].includes(column.title)) column.title += `(${unit})`
  return template
}

// ——— the shop's own fields ———

/** Choices print by their names. */
function namesOf(field: CustomField, value: unknown) {
  const names = chosenOptions(field, value as FieldValue).map(({ name }) => name)
  return field.field_type === 3 ? names[0] : field.field_type === 4 ? names.map((name) => `${name};`).join('') : value
}

async function customFields() {
  const [orders, customers] = [useOrderStore(), useCustomerStore()]
  // Documents print without them, too.
  await Promise.all([orders.getOrderField(), orders.getOrderItemField(), customers.getWholesalerField()].map((load) => load.catch(() => {})))
  const heads = [...orders.orderField, ...customers.wholesalerField].filter(({ field_type }) => field_type !== 6)
  return {
    elements: Object.fromEntries(heads.map((field) => [`order.${field.field_key}`, { label: field.field_name, text: (record: PrintRecord) => namesOf(field, record[field.field_key]) }])),
    valuesOf: (line: PrintRecord['item_info'][number]) => Object.fromEntries(orders.orderItemField.map((field) => [field.field_key, namesOf(field, line[field.field_key])])),
  }
}

// ——— codes to scan ———

/** Asks for the codes that the template shows. Where one can't be had, its place stays empty. */
async function addCodes(prefix: string, { panels }: Template, records: PrintRecord[]): Promise<void> {
  const shown = new Set(panels.flatMap((panel) => panel.printElements.map(({ tid }) => tid)))
  const shop_id = useUserStore().shop!.shop_id
  const quiet = { hideMsg: true }
  const shared = ({ order_id }: PrintRecord) => ({ shop_id, order_id: Number(order_id), image_type: 'base64' as const })
  const sources = {
    qr_code: () => mobileQrCode({}, quiet),
    mini_qr_code: () => wechatAppQrCode({}, quiet),
    wechat_share_code: (record: PrintRecord) => webImageShare(shared(record), quiet),
    mini_share_qrcode: (record: PrintRecord) => imageShare(shared(record), quiet),
  }
  const wanted = Object.entries(sources).filter(([field]) => shown.has(`${prefix}.${field}`))
  await Promise.all(
    records.flatMap((record) =>
      wanted.map(async ([field, ask]) => {
        record[field] = await ask(record).then(({ data }) => data, () => '')
      }),
    ),
  )
}

import { plain, type Quantity } from '@/common/money'
import { now } from '@/common/dates'
import { AUXILIARY_UNIT } from '@/common/units'
import type { SortingLabelConfig, SortingLabelField } from '@/features/bluetooth/label/sortingLabel'
import type { SortingShop } from './sorting.api'
import { orderedText, type SortingLine } from './sorting'

export interface LabelField extends SortingLabelField {
  /** a sample for the preview */
  text: string
  /** content of the barcode: 2 = order number, 3 = barcode of the goods, 4 = id of the line */
  value: number
  /** 1 = also in the auxiliary unit */
  is_assist_unit_name?: number
}

/** What the shop prints on its sorting labels. */
export interface LabelSettings extends SortingLabelConfig {
  /** 1 = a label is printed after each sorting */
  is_print_tag: number
  paperSettings: number
  direction: number
  shop_print_config: LabelField[]
}

const field = (name: string, label: string, text: string, own?: Partial<LabelField>): LabelField => ({
  field: name,
  label,
  text,
  showLabel: 1,
  value: -1,
  size: 1,
  ...own,
})

/** All fields that a label can show. */
export const defaultLabelPrintConfig: LabelSettings = {
  is_print_tag: 1,
  paperSettings: 1,
  direction: 0,
  shop_print_config: [
    field('wholesaler_name', '客户名称', '生鲜超市'),
    field('wholesaler_sn', '客户编码', '6666688888'),
    field('wholesaler_remark_sn', '客户助记码', 'secs'),
    field('item_title', '商品名称', '生鲜商品'),
    field('sort_number', '分拣数量', '10', { is_assist_unit_name: -1 }),
    field('original_total', '订货量', '8'),
    field('barcode_name', '条形码', '', { value: 2 }),
    field('order_sn', '订单号', 'DD-202511129527'),
    field('created', '下单时间', '2025-10-10 12:34:56'),
    field('print_time', '打印时间', '2025-10-10 12:34:56'),
    field('company_name', '公司名称', '桐禾软件'),
    field('sorter_name', '分拣员', '桐禾软件'),
    ...[1, 2, 3, 4, 5, 6].map((number) => field(`item_type${number}`, '', `自定义属性${number}`)),
    field('remark', '商品备注', '我是商品的备注'),
    field('carry_name', '自提点', '我是自提点地址'),
  ],
}

/** The settings after "恢复默认": the label shows only the sorted quantity. */
export const plainLabel: LabelSettings = {
  ...defaultLabelPrintConfig,
  shop_print_config: defaultLabelPrintConfig.shop_print_config.filter((row) => row.field === 'sort_number'),
}

/**
 * Returns all fields, beginning with the saved ones in their order. The shop's own attributes get the names that the shop has
 * given them.
 */
export function mergeFields(saved: LabelField[], shop?: SortingShop): LabelField[] {
  const known = defaultLabelPrintConfig.shop_print_config
  const on = saved.filter((row) => known.some((other) => other.field === row.field)).map((row) => ({ ...row, draggable: true }))
  const off = known.filter((row) => !on.some((other) => other.field === row.field)).map((row) => ({ ...row, draggable: false }))
  return [...on, ...off].map((row) =>
    shop && row.field.startsWith('item_type') ? { ...row, label: shop[row.field as 'item_type1'] ?? '' } : row,
  )
}

/** Returns the settings as they are saved: with only those fields that the label shows. */
export const shownFields = (settings: LabelSettings): LabelSettings => ({
  ...settings,
  shop_print_config: settings.shop_print_config.filter(({ label, draggable }) => label && draggable),
})

/**
 * Returns the values on the label of a sorted line. `sorted`: the quantity that the label is for, either the whole line or a
 * portion of it.
 */
export function labelData(
  line: SortingLine,
  sorted: { unit_total: Quantity; total: Quantity },
  { shop_print_config }: LabelSettings,
  company_name: string,
  staff: string,
): object {
  const settingOf = (name: string) => shop_print_config.find((row) => row.field === name)
  const codes: Record<number, string | number> = { 2: line.order_sn, 3: line.barcode, 4: line.order_item_id }
  const hasAssist = line.type_unit === AUXILIARY_UNIT && settingOf('sort_number')?.is_assist_unit_name === 1
  return {
    ...line,
    sort_number: `${plain(sorted.unit_total)}${line.unit_name}${hasAssist ? ` ${plain(sorted.total)}${line.assist_unit_name}` : ''}`,
    original_total: orderedText(line),
    barcode_name: codes[settingOf('barcode_name')?.value ?? 2] ?? line.order_sn,
    print_time: now(),
    sorter_name: line.sorter_name || staff,
    company_name,
  }
}

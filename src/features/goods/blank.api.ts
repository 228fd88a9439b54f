import type { CustomField } from '@/features/fields/field'
import type { DocumentLine } from '@/features/document/lines/line'
import type { Defaults } from '@/kit/request'

/** Defaults for fields that servers may leave out of the goods lines of any document. */
export const blankLine = { images: [], unit_info: [], sku_name: '' } satisfies Defaults<DocumentLine>
/** The same for documents with suppliers and warehouses. */
export const blankStockLine = { ...blankLine, isPricedByUnit: true } satisfies Defaults<DocumentLine>

export const blankField = { select_list: [{ field_select_list_id: 0 }] } satisfies Defaults<CustomField>

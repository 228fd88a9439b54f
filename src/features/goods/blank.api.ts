import type { CustomField } from '@/features/fields/field'
import type { DocumentLine } from '@/features/document/lines/line'
import type { Blank } from '@/kit/request'

/** What the goods lines of all documents may lack. */
export const blankLine = { images: [], unit_info: [], sku_name: '' } satisfies Blank<DocumentLine>

export const blankField = { select_list: [{ field_select_list_id: 0 }] } satisfies Blank<CustomField>

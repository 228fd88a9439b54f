/** An extra field that the shop has defined for its goods, customers, orders or order lines. */
export interface CustomField {
  /** key of the value in the record's `field_list` */
  field_key: string
  field_name: string
  /** 1 = text, 2 = number, 3 = single choice, 4 = multiple choice, 5 = time, 6 = pictures */
  field_type: 1 | 2 | 3 | 4 | 5 | 6
  is_required: 0 | 1
  /** 0 = shown in the form, but not to be changed */
  is_edit: 0 | 1
  select_list?: FieldOption[]
  /** 1 = date, 2 = date and time */
  time_type?: 1 | 2
  /** takes its value from the field of this key in another record */
  quote_field_key?: string
}

export interface FieldOption {
  field_select_list_id: number
  name: string
}

export type FieldValue = string | number | (string | number)[]
export type FieldValues = Record<string, FieldValue>

/** The server sends an empty list in the place of an empty record. */
export type SentFieldValues = FieldValues | []

export const valuesOf = (sent?: SentFieldValues): FieldValues => (!sent || Array.isArray(sent) ? {} : sent)

export const emptyValue = ({ field_type }: CustomField): FieldValue => (field_type === 4 || field_type === 6 ? [] : '')

export const isEmpty = (value?: FieldValue | null) => value === undefined || value === null || String(value) === ''

/** Returns the values that a form starts with. Fields that quote another record take its value, if it has one. */
export function initialValues(fields: CustomField[], values: FieldValues, quoted: FieldValues = {}): FieldValues {
  const start = fields.map((field) => {
    const quote = field.quote_field_key ? quoted[field.quote_field_key] : undefined
    return [field.field_key, isEmpty(quote) ? (values[field.field_key] ?? emptyValue(field)) : quote]
  })
  return { ...values, ...Object.fromEntries(start) }
}

/** The chosen options, in the order in which the shop lists them. */
export function chosenOptions({ select_list }: CustomField, value?: FieldValue): FieldOption[] {
  const ids = [value ?? []].flat().map(String)
  return (select_list ?? []).filter((option) => ids.includes(String(option.field_select_list_id)))
}

/** An extra field that the shop has defined for its goods, customers, orders or order lines. */
export interface CustomField {
  /** key of the value in the record's `field_list` */
  field_key: string
  field_name: string
  /** 1 text, 2 number, 3 single choice, 4 multiple choice, 5 time, 6 pictures */
  field_type: 1 | 2 | 3 | 4 | 5 | 6
  is_required: 0 | 1
  /** 0 = shown in the form, but not to be changed */
  is_edit: 0 | 1
  select_list?: { field_select_list_id: number; name: string }[]
  /** 1 date, 2 date and time */
  time_type?: 1 | 2
  /** takes its value from the field of this key in another record */
  quote_field_key?: string
}

export type FieldValues = Record<string, string | number | (string | number)[]>

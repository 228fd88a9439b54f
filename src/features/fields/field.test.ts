import { expect, test } from 'vitest'
import { initialValues, type CustomField, type FieldValue } from './field'

const field = (field_type: CustomField['field_type'], quote_field_key?: string): CustomField => ({
  field_key: 'own',
  field_name: '备注',
  field_type,
  is_required: 0,
  is_edit: 1,
  quote_field_key,
})

test.each<[string, CustomField, FieldValue | undefined, FieldValue]>([
  ['a quoted value replaces the held one', field(1, 'given'), '旧', '客户的'],
  ['nothing to quote keeps the held value', field(1, 'missing'), '旧', '旧'],
  ['an empty quote counts as none', field(4, 'none'), [2], [2]],
  ['a held value stays', field(2), '0', '0'],
  ['several choices start with an empty list', field(4), undefined, []],
])('the initial value of a custom field: %s', (_, definition, held, start) => {
  const other = { other: '1' }
  const values = held === undefined ? other : { ...other, own: held }
  expect(initialValues([definition], values, { given: '客户的', none: [] })).toEqual({ ...other, own: start })
})

import { useCustomerStore } from '@/features/customer/customer.store'
import { chosenOptions, type CustomField, type FieldValue } from '@/features/fields/field'
import { useOrderStore } from '@/features/order/order.store'
import type { CustomFields } from '@/features/print/job'
import type { PrintRecord } from '@/features/print/record'

/** Returns the text to print. For fields with options, these are the names of the chosen ones. */
function namesOf(field: CustomField, value: unknown) {
  const names = chosenOptions(field, value as FieldValue).map(({ name }) => name)
  return field.field_type === 3 ? names[0] : field.field_type === 4 ? names.map((name) => `${name};`).join('') : value
}

/** Returns the shop's custom fields of orders, order lines and customers. */
export async function customFields(): Promise<CustomFields> {
  const [orders, customers] = [useOrderStore(), useCustomerStore()]
  // Errors are ignored, because documents can be printed without custom fields.
  await Promise.all(
    [orders.getOrderField(), orders.getOrderItemField(), customers.getWholesalerField()].map((load) => load.catch(() => {})),
  )
  const heads = [...orders.orderField, ...customers.wholesalerField].filter(({ field_type }) => field_type !== 6)
  return {
    elements: Object.fromEntries(
      heads.map((field) => [
        `order.${field.field_key}`,
        { label: field.field_name, text: (record: PrintRecord) => namesOf(field, record[field.field_key]) },
      ]),
    ),
    valuesOf: (line: PrintRecord['item_info'][number]) =>
      Object.fromEntries(orders.orderItemField.map((field) => [field.field_key, namesOf(field, line[field.field_key])])),
  }
}

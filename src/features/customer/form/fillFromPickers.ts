import type { usePage } from '@/kit/pages'
import type { EditedCustomer } from '../customer'

/** Copies the answers of picker pages into a customer's form. Each picker is opened with the name of its `field`. */
export function fillFromPickers(page: Pick<ReturnType<typeof usePage>, 'onPick'>, fill: (fields: Partial<EditedCustomer>) => void): void {
  for (const field of ['manage', 'recommend', 'business_area', 'department']) {
    page.onPick(field, ({ label, value }) => fill({ [`${field}_name`]: label, [`${field}_id`]: value }))
  }
}

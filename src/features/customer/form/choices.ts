import type { usePage } from '@/kit/pages'
import type { EditedCustomer } from '../customer'

/** Takes over what the pages above a customer's form choose for it, each for the `field` that it is opened with. */
export function takeChoices(page: Pick<ReturnType<typeof usePage>, 'picks'>, fill: (fields: Partial<EditedCustomer>) => void): void {
  for (const field of ['manage', 'recommend', 'business_area', 'department']) {
    page.picks(field, ({ label, value }) => fill({ [`${field}_name`]: label, [`${field}_id`]: value }))
  }
}

import type { usePage } from '@/kit/pages'
import type { CustomerForm } from '../customer'

/** Takes over what the pages above a customer's form choose for it. */
export function takeChoices(page: Pick<ReturnType<typeof usePage>, 'on'>, fill: (fields: Partial<CustomerForm>) => void): void {
  page.on('selectManageSuccess', ({ label, value }) => fill({ manage_name: label, manage_id: value }))
  page.on('selectRecommendSuccess', ({ label, value }) => fill({ recommend_name: label, recommend_id: value }))
  page.on('chooseAreaSuccess', ({ type, data }) => {
    if (type === 'area') fill({ business_area_name: data.name, business_area_id: data.business_area_id })
    else fill({ department_name: data.name, department_id: data.department_id })
  })
}

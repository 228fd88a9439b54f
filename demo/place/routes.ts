import * as organiserApi from '@/features/place/organiser.api'
import { by, filterRows, search } from '../filters'
import { barePage, createRoutes, type ServerRoute } from '../handlers'

export const placeRoutes: ServerRoute[] = createRoutes(organiserApi, {
  getCarryList(query, { shop }) {
    const rows = filterRows(shop.carries, query, {
      keywords: search('carry_name', 'carry_contact', 'carry_mobile'),
      province_id: by('province_id'),
      city_id: by('city_id'),
      district_id: by('district_id'),
      // The names are sent along with the codes, and ignored.
      province: () => true,
      city: () => true,
      district: () => true,
      status: by('status'),
    })
    return barePage(rows, query)
  },
})

import { getAreaList } from '@/features/session/base.api'
import { named } from '@/ui/options'

/** The country's regions, asked when a chooser opens. */
export const regions = async () => named((await getAreaList()).data, 'area_code')

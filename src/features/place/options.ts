import { getAreaList } from '@/features/session/base.api'
import { toOptions } from '@/ui/options'

/** The country's regions as options. Passed to a picker, which calls it when it opens. */
export const regions = async () => toOptions((await getAreaList()).data, 'area_code')

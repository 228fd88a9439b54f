import { shallowRef } from 'vue'
import type { Filters, TopFilter } from '@/ui/filters/filters'
import type { Option } from '@/ui/options'
import { performancePeriodList } from './statistics.api'

/**
 * The shop's performance periods as an entry of the filter bar. The list begins with the first of them:
 * `void periods.begin(filters)`; without any it begins as it is.
 */
export function usePeriods(title: string, gap = '') {
  const dayOf = (time: string) => time.split(' ')[0]
  const known = shallowRef<Option[]>([])
  const asked = performancePeriodList().then(({ data }) => {
    known.value = data.map(({ performance_period_id: value, month, start_time, end_time }) => ({
      label: `${month}${gap}(${dayOf(start_time)} - ${dayOf(end_time)})`,
      value,
    }))
  })
  const filter: TopFilter = {
    title,
    field: 'performance_period_id',
    get options() {
      return known.value
    },
  }

  async function begin(filters: Filters): Promise<void> {
    await asked
    filters.begin({ performance_period_id: known.value[0]?.value ?? '' })
  }
  return { filter, begin }
}

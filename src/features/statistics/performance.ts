import { shallowRef } from 'vue'
import type { Filters, TopFilter } from '@/ui/filters/filters'
import type { Option } from '@/ui/options'
import { performancePeriodList } from './statistics.api'

/**
 * A filter for the shop's performance periods. `void periods.selectFirst(filters)` selects the first period and loads the list. If the
 * shop has no periods, the list is loaded without one.
 */
export function usePeriods(title: string, gap = '') {
  const dayOf = (time: string) => time.split(' ')[0]
  const periods = shallowRef<Option[]>([])
  const loading = performancePeriodList().then(({ data }) => {
    periods.value = data.map(({ performance_period_id: value, month, start_time, end_time }) => ({
      label: `${month}${gap}(${dayOf(start_time)} - ${dayOf(end_time)})`,
      value,
    }))
  })
  const filter: TopFilter = {
    title,
    field: 'performance_period_id',
    get options() {
      return periods.value
    },
  }

  async function selectFirst(filters: Filters): Promise<void> {
    await loading
    filters.setDefaults({ performance_period_id: periods.value[0]?.value ?? '' })
  }
  return { filter, selectFirst }
}

import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { monthOf, today } from '@/common/dates'
import { whenShownAgain, type usePage } from '@/kit/pages'
import type { Endpoint } from '@/kit/request'
import { useToday } from '@/ui/today'

type Page = ReturnType<typeof usePage>

/** The day, the month and the person that a `DayPage` shows. Without a `manage_id` it shows all persons. */
export function useDay(page: Page) {
  const view = reactive({
    day: today(),
    range: monthOf(today()),
    manage_id: '' as number | '',
    name: '',
  })
  watch(useToday(), (day, before) => view.day === before && Object.assign(view, { day, range: monthOf(day) }))
  page.onBack(() => {
    if (!view.manage_id) return
    view.manage_id = ''
    return false
  })
  return view
}

/**
 * Loads data each time `getQuery` returns another query, and nothing while it returns `undefined`. Until the reply to the current
 * query arrives, the previous data stays and is `outdated`.
 */
export function useQueryData<P extends object, D>(page: Page, endpoint: Endpoint<P, D>, getQuery: () => P | undefined) {
  const currentQuery = computed(() => JSON.stringify(getQuery()))
  const loaded = shallowRef<{ query: string; data: D }>()
  const failed = ref(false)

  async function load(): Promise<void> {
    const thisQuery = currentQuery.value
    const params = getQuery()
    if (!params) return
    failed.value = false
    try {
      const { data } = await (endpoint as (params: P) => Promise<{ data: D }>)(params)
      if (thisQuery === currentQuery.value) loaded.value = { query: thisQuery, data }
    } catch (error) {
      if (thisQuery === currentQuery.value) failed.value = true
      throw error
    }
  }
  watch(currentQuery, load, { immediate: true })
  whenShownAgain(load)
  page.onRefresh(['visit', 'visitTask'], load)

  const outdated = computed(() => !loaded.value || loaded.value.query !== currentQuery.value)
  return reactive({ data: computed(() => loaded.value?.data), outdated, failed: computed(() => failed.value && outdated.value), load })
}

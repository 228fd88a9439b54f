import { reactive, ref, shallowRef } from 'vue'
import { whenShownAgain, type usePage } from '@/kit/pages'
import type { RecordKind } from '@/kit/records'

type Page = Pick<ReturnType<typeof usePage>, 'onRefresh' | 'onUnload'>

/**
 * Loads the data that a page shows: `const order = usePageData(page, 'order', load)`. It is loaded at once, whenever the page is shown
 * again, and after every change of such records. Stale replies are ignored.
 */
export function usePageData<T>(page: Page, kinds: RecordKind | RecordKind[], request: () => Promise<T>) {
  const record = shallowRef<T>()
  const failed = ref(false)
  /** Something was changed: the displayed data may be wrong until it has been loaded again. */
  const isStale = ref(false)
  let latestLoad = 0

  async function load(): Promise<T> {
    const thisLoad = ++latestLoad
    failed.value = false
    try {
      const loaded = await request()
      if (thisLoad === latestLoad) {
        record.value = loaded
        isStale.value = false
      }
      return loaded
    } catch (error) {
      if (thisLoad === latestLoad) failed.value = record.value === undefined || isStale.value
      throw error
    }
  }

  function reload(): Promise<T> {
    isStale.value = true
    return load()
  }

  void load()
  whenShownAgain(load)
  page.onRefresh(kinds, reload)
  page.onUnload(() => latestLoad++)

  return reactive({ record, failed, isStale, load })
}

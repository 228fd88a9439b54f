import { reactive, ref, shallowRef } from 'vue'
import { whenShownAgain, type usePage } from '@/kit/pages'
import type { RecordKind } from '@/kit/records'

type Page = Pick<ReturnType<typeof usePage>, 'onRefresh' | 'onUnload'>

/**
 * Loads the data that a page shows: `const order = useShown(page, 'order', load)`. It is loaded at once, whenever the page is shown
 * again, and after every change of such records. Stale replies are ignored.
 */
export function useShown<T>(page: Page, kinds: RecordKind | RecordKind[], ask: () => Promise<T>) {
  const record = shallowRef<T>()
  const failed = ref(false)
  /** Something was changed: the displayed data may be wrong until it has been loaded again. */
  const inDoubt = ref(false)
  let turn = 0

  async function load(): Promise<T> {
    const mine = ++turn
    failed.value = false
    try {
      const loaded = await ask()
      if (mine === turn) {
        record.value = loaded
        inDoubt.value = false
      }
      return loaded
    } catch (error) {
      if (mine === turn) failed.value = record.value === undefined || inDoubt.value
      throw error
    }
  }

  function reload(): Promise<T> {
    inDoubt.value = true
    return load()
  }

  void load()
  whenShownAgain(load)
  page.onRefresh(kinds, reload)
  page.onUnload(() => turn++)

  return reactive({ record, failed, inDoubt, load })
}

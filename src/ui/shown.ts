import { reactive, ref, shallowRef } from 'vue'
import { whenShownAgain, type usePage } from '@/kit/pages'
import type { RecordKind } from '@/kit/records'

type Page = Pick<ReturnType<typeof usePage>, 'onRefresh' | 'onUnload'>

/**
 * What a page shows of the server's records: `const order = useShown(page, 'order', load)`. It loads at once, whenever
 * the page is seen again and after every change of such records. A reply that a later question has overtaken is dropped.
 */
export function useShown<T>(page: Page, kinds: RecordKind | RecordKind[], ask: () => Promise<T>) {
  const record = shallowRef<T>()
  const failed = ref(false)
  /** Something was changed: until the server has been asked again, what is on show may be wrong. */
  const inDoubt = ref(false)
  let turn = 0

  /** Gives what the server has by now. */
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

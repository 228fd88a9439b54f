import { computed, reactive, ref, shallowRef } from 'vue'
import { navigateBack, refreshPages, type usePage } from '@/kit/pages'
import { waitFor } from '@/kit/toast'
import type { StoredKind } from '../kind'
import { act } from './act'

type Page = Pick<ReturnType<typeof usePage>, 'onShow' | 'onRefresh' | 'onUnload'>

/**
 * One stored document on its detail page, for a `StoredFrame`: `const order = useStored(page, storedOrder, { load })`.
 * It loads anew whenever the page is seen again and after every change.
 */
export function useStored<R extends object, D extends R>(
  page: Page,
  kind: StoredKind<R>,
  own: {
    load: () => Promise<D>
    /** What only this page can do, by the name of the action. */
    does?: Record<string, () => unknown>
    /** Where the way leads when the document is gone. */
    leave?: () => unknown
  },
) {
  const record = shallowRef<D>()
  const failed = ref(false)
  /** Something was changed: until the server has been asked again, what is on show may be wrong. */
  const inDoubt = ref(false)
  let turn = 0

  async function load(): Promise<void> {
    const mine = ++turn
    failed.value = false
    try {
      const loaded = await own.load()
      if (mine !== turn) return
      record.value = loaded
      inDoubt.value = false
    } catch (error) {
      if (mine === turn) failed.value = !record.value || inDoubt.value
      throw error
    }
  }

  function reload(): Promise<void> {
    inDoubt.value = true
    return load()
  }

  page.onShow(load)
  page.onRefresh(kind.kind, reload)
  page.onUnload(() => turn++)

  const actions = computed(() => (record.value ? kind.stored.actions.filter(({ when, only }) => only !== 'list' && when(record.value!)) : []))

  return reactive({
    record,
    failed,
    inDoubt,
    actions,
    load,
    /** Sends a change that the page itself offers. */
    change: <T>(request: Promise<T>): Promise<T> => waitFor(request.finally(() => void refreshPages(kind.kind))),
    run(action: (typeof actions.value)[number]) {
      const does = own.does?.[action.name]
      return does ? does() : act(action, record.value!, own.leave ?? navigateBack)
    },
  })
}

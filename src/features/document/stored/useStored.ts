import { computed, reactive, toRef } from 'vue'
import { navigateBack, refreshPages } from '@/kit/pages'
import { waitFor } from '@/kit/toast'
import { useShown } from '@/ui/shown'
import type { Action, StoredKind } from '../kind'
import { act } from './act'

/** One stored document on its detail page, for a `StoredFrame`: `const order = useStored(page, storedOrder, { load })`. */
export function useStored<R extends object, D extends R>(
  page: Parameters<typeof useShown>[0] & { isTop: boolean },
  kind: StoredKind<R>,
  own: {
    load: () => Promise<D>
    /** What only this page can do, by the name of the action. */
    does?: Record<string, () => unknown>
    /** Where the way leads when the document is gone. */
    leave?: () => unknown
  },
) {
  const shown = useShown(page, kind.kind, own.load)
  const record = computed(() => shown.record as D | undefined)

  return reactive({
    record,
    failed: toRef(shown, 'failed'),
    inDoubt: toRef(shown, 'inDoubt'),
    load: shown.load,
    actions: computed(() => (record.value ? kind.stored.actions.filter(({ when, inList }) => !inList && when(record.value!)) : [])),
    /** Sends a change that the page itself offers. */
    change: <T>(request: Promise<T>): Promise<T> => waitFor(request.finally(() => void refreshPages(kind.kind))),
    run(action: Action<R>) {
      const does = own.does?.[action.name]
      return does ? does() : act(action, record.value!, () => page.isTop && (own.leave ?? navigateBack)())
    },
  })
}

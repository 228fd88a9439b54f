import { computed, provide, reactive, toRef } from 'vue'
import { money, yuan } from '@/common/money'
import { pick } from '@/common/pick'
import { contentOf, type DocumentLine } from '@/features/document/lines/line'
import { mayDo } from '@/features/session/rights'
import { navigateBack, refreshPages } from '@/kit/pages'
import type { Reply } from '@/kit/request'
import { waitFor } from '@/kit/toast'
import { MAY_EDIT } from '@/ui/editing'
import { changeStored, isAsShown } from '@/ui/change'
import { useShown } from '@/ui/shown'
import type { Action, StoredKind } from '../kind'
import { act } from './act'

/** Its goods, what they come to and where they lie. Remarks, payments and prints may change meanwhile. */
function seenIn(record: object): string {
  const { lines = [], total_fee, total_payed, ...places } = record as { lines?: DocumentLine[] } & Record<string, unknown>
  const warehouses = ['warehouse_id', 'in_warehouse_id', 'out_warehouse_id'].map((field) => String(places[field] ?? ''))
  return [contentOf(lines), ...[total_fee, total_payed].map((sum) => yuan(money(sum))), ...warehouses].join()
}

/** What the page does itself of the kind's actions. */
type Does<ByPage extends string> = [ByPage] extends [never]
  ? { does?: Record<ByPage, () => unknown> }
  : { does: Record<ByPage, () => unknown> }

/**
 * One stored document on its detail page, for a `StoredFrame`: `const order = useStored(page, storedOrder, { load })`.
 * Many come to read it: what begins a change asks for the right first.
 */
export function useStored<R extends object, D extends R, ByPage extends string = never>(
  page: Parameters<typeof useShown>[0] & { isTop: boolean },
  kind: StoredKind<R, ByPage>,
  own: {
    load: () => Promise<D>
    /** Where the way leads when the document is gone. */
    leave?: () => unknown
  } & Does<ByPage>,
) {
  const shown = useShown(page, kind.kind, own.load)
  const record = computed(() => shown.record as D | undefined)
  /** What was on show when the user chose what to do: his question or form may lie over it while it changes. */
  let seen = ''
  /** Who sends a document on its way means what he has seen: what a colleague has changed since is shown first. */
  const isAsSeen = async () => isAsShown(seen, seenIn(await shown.load()), '单据刚被修改，请核对后再操作')

  const mayEdit = () => mayDo(kind.stored.right)
  provide(MAY_EDIT, mayEdit)

  return reactive({
    record,
    failed: toRef(shown, 'failed'),
    inDoubt: toRef(shown, 'inDoubt'),
    load: shown.load,
    actions: computed(() => (record.value ? kind.stored.actions.filter(({ when, inList }) => !inList && when(record.value!)) : [])),
    mayEdit,
    /** For what the page does itself: asked before it is sent. */
    isAsSeen,
    /** Sends a change that the page itself offers. */
    change: <T>(request: Promise<T>): Promise<T> => waitFor(request.finally(() => void refreshPages(kind.kind))),
    /** Writes fields that the page itself has changed: `stored.set({ accounting_date }, (date) => editDate({ order_id, ...date }))`. */
    set<F extends Partial<D>>(typed: F, save: (fields: F) => Promise<Reply>): Promise<Reply | undefined> {
      const own = (from: D) => pick(Object.keys(typed) as (keyof D)[], from) as unknown as F
      return changeStored(typed, own(record.value!), {
        load: async () => own(await shown.load()),
        save: (fields) => save(fields).finally(() => void refreshPages(kind.kind)),
      })
    },
    run(action: Action<R, string>) {
      if (!mayDo(action.right ?? kind.stored.right)) return
      seen = seenIn(record.value!)
      return 'byPage' in action
        ? (own.does as Record<string, () => unknown>)[action.byPage]()
        : act(action, record.value!, {
            leave: () => page.isTop && (own.leave ?? navigateBack)(),
            mayGoOn: action.next ? isAsSeen : undefined,
          })
    },
  })
}

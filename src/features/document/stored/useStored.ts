import { computed, provide, reactive, toRef } from 'vue'
import { money, yuan } from '@/common/money'
import { pick } from '@/common/pick'
import { contentOf, type DocumentLine } from '@/features/document/lines/line'
import { mayDo } from '@/features/session/rights'
import { navigateBack, refreshPages } from '@/kit/pages'
import { stopSharingReads, type Reply } from '@/kit/request'
import { waitFor } from '@/kit/toast'
import { MAY_EDIT } from '@/ui/editing'
import { changeStored, checkUnchanged } from '@/ui/change'
import { usePageData } from '@/ui/pageData'
import type { Action, StoredKind } from '../kind'
import { runAction } from './runAction'

/**
 * Returns as text what must not change between the user's decision and the request: goods, amounts and warehouses. The
 * document's remark, payments and prints may change.
 */
function snapshotOf(record: object): string {
  const { lines = [], total_fee, total_payed, ...places } = record as { lines?: DocumentLine[] } & Record<string, unknown>
  const warehouses = ['warehouse_id', 'in_warehouse_id', 'out_warehouse_id'].map((field) => String(places[field] ?? ''))
  return [contentOf(lines), ...[total_fee, total_payed].map((sum) => yuan(money(sum))), ...warehouses].join()
}

/** Functions for the actions that the page performs itself (`byPage`). Required if the kind has any. */
type PageActions<ByPage extends string> = [ByPage] extends [never]
  ? { pageActions?: Record<ByPage, () => unknown> }
  : { pageActions: Record<ByPage, () => unknown> }

/**
 * State of a stored document's detail page, for a `StoredFrame`: `const order = useStored(page, storedOrder, { load })`. Users
 * without the right to change the document can read it, too, so everything that starts a change checks the right first.
 */
export function useStored<R extends object, D extends R, ByPage extends string = never>(
  page: Parameters<typeof usePageData>[0] & { isTop: boolean },
  kind: StoredKind<R, ByPage>,
  options: {
    load: () => Promise<D>
    /** Closes the page after an action with `closesPage`. Default: goes back. */
    leave?: () => unknown
  } & PageActions<ByPage>,
) {
  const shown = usePageData(page, kind.kind, options.load)
  const record = computed(() => shown.record as D | undefined)
  /** What the page showed when the user chose an action. The document may change while a question or form covers it. */
  let snapshot = ''
  /** Whether the document is still as the user saw it. If not, the page shows the new state and asks them to check it. */
  async function isUnchanged(): Promise<boolean> {
    stopSharingReads()
    return checkUnchanged(snapshot, snapshotOf(await shown.load()), '单据刚被修改，请核对后再操作')
  }

  const mayEdit = () => mayDo(kind.stored.right)
  provide(MAY_EDIT, mayEdit)

  return reactive({
    record,
    failed: toRef(shown, 'failed'),
    isStale: toRef(shown, 'isStale'),
    load: shown.load,
    actions: computed(() => (record.value ? kind.stored.actions.filter(({ when, inList }) => !inList && when(record.value!)) : [])),
    mayEdit,
    /** For actions that the page performs itself: to be checked before sending. */
    isUnchanged,
    /** Sends a change that isn't one of the kind's actions. */
    change: <T>(request: Promise<T>): Promise<T> => waitFor(request.finally(() => void refreshPages(kind.kind))),
    /** Saves fields edited on the page: `stored.saveFields({ accounting_date }, (date) => editDate({ order_id, ...date }))`. */
    saveFields<F extends Partial<D>>(typed: F, save: (fields: F) => Promise<Reply>): Promise<Reply | undefined> {
      const own = (from: D) => pick(Object.keys(typed) as (keyof D)[], from) as unknown as F
      return changeStored(typed, own(record.value!), {
        load: async () => own(await shown.load()),
        save: (fields) => save(fields).finally(() => void refreshPages(kind.kind)),
      })
    },
    run(action: Action<R, string>) {
      if (!mayDo(action.right ?? kind.stored.right)) return
      snapshot = snapshotOf(record.value!)
      return 'byPage' in action
        ? (options.pageActions as Record<string, () => unknown>)[action.byPage]()
        : runAction(action, record.value!, {
            leave: () => page.isTop && (options.leave ?? navigateBack)(),
            canContinue: action.next ? isUnchanged : undefined,
          })
    },
  })
}

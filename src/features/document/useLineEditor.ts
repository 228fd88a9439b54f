import { isReactive, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { compare, isZero, roundMoney } from '@/common/money'
import { confirmSubtotals, contentOf, type DocumentLine } from '@/features/document/lines/line'
import { confirm, questions } from '@/kit/dialog'
import { navigateBack, refreshPages, type usePage } from '@/kit/pages'
import { unlessDone, type Reply } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'
import { askToSaveOnLeave } from '@/ui/leaving'
import {
  closeDocument,
  latestLines,
  openDocument,
  openWorkingCopy,
  useOpenDocument,
  type InitialContent,
  type Lines,
  type OpenDocument,
} from './openDocuments'
import type { ManagedDocuments } from './manageDocuments'

/** How to load the lines of a stored document, and how to save the whole new list. */
export interface LinesToEdit<L extends DocumentLine = any> {
  documents: ManagedDocuments
  /** the document's number or id */
  id: number | string
  load: () => Promise<{ head?: object; goods: L[]; gifts?: L[] }>
  save: (lines: Lines<L>) => Promise<Reply>
}

type Page = ReturnType<typeof usePage>
const textOf = ({ goods, gifts = [] }: { goods: DocumentLine[]; gifts?: DocumentLine[] }) => contentOf([...goods, ...gifts])
type Editor<L extends DocumentLine> = ReturnType<typeof openWorkingCopy<L>> & { doc: OpenDocument<any, L>; remove: (line: L) => void }

/** Makes each line reactive by itself, so that a change re-renders only this line. */
const editable = <L extends object>(lines: L[]): L[] => lines.map((line) => (isReactive(line) ? line : shallowReactive({ ...line })))

function editLines<L extends DocumentLine>(page: Page, doc: OpenDocument<any, L>, restored?: Lines<L>): Editor<L> {
  const workingCopy = openWorkingCopy(page, doc, restored)
  const { lines } = workingCopy
  const lists = ['goods', 'gifts'] as const

  /** Makes lines reactive again that a picker or the scanner has committed as plain objects. */
  function makeReactive(): void {
    for (const list of lists) if (!lines[list].every(isReactive)) lines[list] = editable(lines[list])
  }
  makeReactive()
  page.onShow(makeReactive)

  return {
    ...workingCopy,
    doc,
    remove(line) {
      for (const list of lists) lines[list] = lines[list].filter((other) => other !== line)
      doc.saveSoon()
    },
  }
}

/** Opens the lines of a stored document. Restores unsaved changes from last time, unless the stored lines have changed since. */
function editStored<L extends DocumentLine>(
  page: Page,
  { documents, id }: LinesToEdit<L>,
  given: InitialContent<any, L> & { goods: L[] },
): Editor<L> {
  const { kind, unsaved } = documents
  const base = textOf(given)
  const doc = openDocument<any, L>(page, kind, given, { created: id, isStored: true }, () =>
    unsaved.saveSoon(id, () => ({ created: id, ...latestLines(doc), base, since: Date.now() })),
  )
  page.onUnload(unsaved.saveNow)
  const left = unsaved.find(id)
  if (!left || textOf(left) === base) return editLines(page, doc)
  if (left.base === base) {
    toast('已恢复上次未保存的修改')
    return editLines(page, doc, left)
  }
  unsaved.remove(id)
  toast('商品已变更，上次未保存的修改已失效', 3000)
  return editLines(page, doc)
}

/** Whether the lines can be saved. Tells the user what is wrong, or asks about subtotals that aren't price × quantity. */
async function canSave<L extends DocumentLine>(
  doc: OpenDocument<any, L>,
  { goods, gifts }: Lines<L>,
  problem?: (lines: L[], doc: OpenDocument<any, L>) => string | undefined,
): Promise<boolean> {
  // The input that has just lost focus may have opened a question, e.g. whether to delete a line with quantity 0.
  if (questions.value.length) return false
  const { edits, lines } = doc.kind.entry
  const empty = edits.allowsZero ? undefined : [...goods, ...gifts].find((line) => isZero(line.total))
  const text = empty ? `${empty.item_title}的数量必须大于0` : problem?.(goods, doc)
  if (text) {
    toast(text)
    return false
  }
  const unequal = edits.price
    ? goods.filter(
        (line) => line.item_sku_id !== '' && compare(lines.subtotal({ ...line, price: roundMoney(line.price) }), line.total_fee) !== 0,
      )
    : []
  return !unequal.length || confirmSubtotals(unequal)
}

/**
 * State of a page that edits lines: those of the open new document, or with `stored` those of a stored one. Unsaved changes
 * to a stored document are restored next time, unless somebody else has changed its lines.
 */
export function useLineEditor<L extends DocumentLine>(
  page: Page,
  {
    stored,
    problem,
    dropsEmpty,
    onSave,
  }: {
    stored?: LinesToEdit<L>
    problem?: (lines: L[], doc: OpenDocument<any, L>) => string | undefined
    /** Goods with quantity 0 are removed on saving. */
    dropsEmpty?: boolean
    /** called after the lines have been saved */ onSave?: () => void
  } = {},
) {
  const editor = shallowRef<Editor<L>>()
  const failed = ref(false)
  /** The page is closed. Lines that load after that must not be opened: pickers would take them for the user's current document. */
  let isPageClosed = false
  page.onUnload(() => void (isPageClosed = true))

  async function load(): Promise<void> {
    failed.value = false
    try {
      const given = await stored!.load()
      if (!isPageClosed) editor.value = editStored(page, stored!, given)
    } catch {
      failed.value = true
    }
  }
  if (stored) void load()
  else editor.value = editLines(page, useOpenDocument(page) as OpenDocument<any, L>)

  async function save(): Promise<void> {
    const { doc, lines, commit, isChanged } = editor.value!
    const left = dropsEmpty ? { ...lines, goods: lines.goods.filter((line) => !isZero(line.total)) } : lines
    if (!(await canSave(doc, left, problem)) || !page.isTop) return
    if (!stored) {
      lines.goods = left.goods
      commit()
    } else if (isChanged() && !(await send(doc, left))) return
    onSave?.()
    if (page.isTop) navigateBack()
  }

  /** Replaces all stored lines. If somebody else has changed them, asks first; `false`: the user doesn't want to save. */
  async function send(doc: OpenDocument<any, L>, lines: Lines<L>): Promise<boolean> {
    const { documents, load, save } = stored!
    const contentNow = async () => textOf(await waitFor(load()))
    const now = await contentNow()
    if (now !== textOf(lines)) {
      if (
        now !== textOf(doc) &&
        !(page.isTop && (await confirm({ message: '商品已被他人修改，保存后将以您的修改为准，确定保存吗？', confirmText: '保存' })))
      )
        return false
      const isSaved = async () => (await contentNow()) === textOf(lines)
      try {
        toast((await waitFor(save(lines).catch(unlessDone(isSaved, '保存成功')), '保存中...')).msg)
      } finally {
        void refreshPages(documents.kind.kind)
      }
    }
    close()
    return true
  }

  /** Ends editing after the lines were saved or discarded, and deletes the unsaved changes. */
  function close(): void {
    if (!stored || !editor.value) return
    stored.documents.unsaved.remove(stored.id)
    closeDocument(editor.value.doc)
  }

  askToSaveOnLeave(page, () => Boolean(editor.value?.isChanged()), save, close)
  return reactive({ editor, failed, load, save })
}

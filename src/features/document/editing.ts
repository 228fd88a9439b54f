import { isReactive, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { isZero } from '@/common/money'
import { contentOf, type DocumentLine } from '@/features/document/lines/line'
import { confirm } from '@/kit/dialog'
import { navigateBack, refreshPages, type usePage } from '@/kit/pages'
import { unlessDone, type Reply } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'
import { useOpenDocument, type Copy, type DocumentEntries, type Lines } from './entries'
import { askToSave, canSave, takeLines } from './hand'

/** The lines of a document that the server has: where they come from, and how the whole new list is saved. */
export interface LinesToEdit<L extends DocumentLine = any> {
  entries: DocumentEntries
  /** its number or id */
  id: number | string
  load: () => Promise<{ head?: object; goods: L[]; gifts?: L[] }>
  save: (lines: Lines<L>) => Promise<Reply>
}

type Page = ReturnType<typeof usePage>
const textOf = ({ goods, gifts = [] }: { goods: DocumentLine[]; gifts?: DocumentLine[] }) => contentOf([...goods, ...gifts])
type Editor<L extends DocumentLine> = ReturnType<typeof takeLines<L>> & { copy: Copy<any, L>; remove: (line: L) => void }

/** Lines to change in place: a change redraws its own line only. */
const editable = <L extends object>(lines: L[]): L[] => lines.map((line) => (isReactive(line) ? line : shallowReactive({ ...line })))

function editLines<L extends DocumentLine>(page: Page, copy: Copy<any, L>): Editor<L> {
  const hand = takeLines(page, copy)
  const { lines } = hand
  const lists = ['goods', 'gifts'] as const

  /** Pickers and the scanner above hand back plain lines. */
  function take(): void {
    for (const list of lists) if (!lines[list].every(isReactive)) lines[list] = editable(lines[list])
  }
  take()
  page.onShow(take)

  return {
    ...hand,
    copy,
    remove(line) {
      for (const list of lists) lines[list] = lines[list].filter((other) => other !== line)
      copy.keep()
    },
  }
}

/**
 * The page that edits lines: those of the document beneath, or with `stored` those that the server has. What was left
 * unsaved there is found again as long as nobody else has changed them.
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
    problem?: (lines: L[], copy: Copy<any, L>) => string | undefined
    /** Goods without a quantity are left out. */
    dropsEmpty?: boolean
    /** once the document beneath has the lines */ onSave?: () => void
  } = {},
) {
  const editor = shallowRef<Editor<L>>()
  const failed = ref(false)

  async function load(): Promise<void> {
    failed.value = false
    try {
      const given = await stored!.load()
      const copy = stored!.entries.edit(page, stored!.id, given) as Copy<any, L>
      editor.value = editLines(page, copy)
    } catch {
      failed.value = true
    }
  }
  if (stored) void load()
  else editor.value = editLines(page, useOpenDocument(page) as Copy<any, L>)

  async function save(): Promise<void> {
    const { copy, lines, handBack, isChanged } = editor.value!
    const left = dropsEmpty ? { ...lines, goods: lines.goods.filter((line) => !isZero(line.total)) } : lines
    if (!(await canSave(copy, left, (goods) => problem?.(goods, copy))) || !page.isTop) return
    if (!stored) {
      lines.goods = left.goods
      handBack()
    } else if (isChanged() && !(await send(copy, left))) return
    onSave?.()
    if (page.isTop) navigateBack()
  }

  /** The whole new list takes the place of the stored one: not unasked, when that has changed since. */
  async function send(copy: Copy<any, L>, lines: Lines<L>): Promise<boolean> {
    const { entries, load, save } = stored!
    const contentNow = async () => textOf(await waitFor(load()))
    const now = await contentNow()
    if (now !== textOf(lines)) {
      if (
        now !== textOf(copy) &&
        !(page.isTop && (await confirm({ message: '商品已被他人修改，保存后将以您的修改为准，确定保存吗？', confirmText: '保存' })))
      )
        return false
      const isSaved = async () => (await contentNow()) === textOf(lines)
      try {
        toast((await waitFor(save(lines).catch(unlessDone(isSaved, '保存成功')), '保存中...')).msg)
      } finally {
        void refreshPages(entries.kind.kind)
      }
    }
    entries.close(copy)
    return true
  }

  askToSave(
    page,
    () => Boolean(editor.value?.isChanged()),
    save,
    () => editor.value && stored?.entries.close(editor.value.copy),
  )
  return reactive({ editor, failed, load, save })
}

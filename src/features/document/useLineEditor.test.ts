// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { quantity } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import type { usePage } from '@/kit/pages'
import { currentDocument, openWorkingCopy } from './openDocuments'
import { useLineEditor, type LinesToEdit } from './useLineEditor'
import { manageDocuments } from './manageDocuments'
import type { EnteredKind } from './kind'

const kind = { kind: 'putin', name: '入库单', entry: { blank: () => ({ remark: '' }), hasDraftsPage: true, edits: {} } }
const documents = manageDocuments(kind as unknown as EnteredKind<{ remark: string }, DocumentLine>)
const line = (item_sku_id: number, total = 1) => ({ item_sku_id, type_unit: 1, total: quantity(total) }) as DocumentLine

/** Creates a fake page with only what documents use. */
function openPage(query = {}, key = 1) {
  const leaving: (() => void)[] = []
  const guards: (() => unknown)[] = []
  const page = {
    key,
    query,
    isTop: true,
    keepQuery: () => {},
    onShow: () => {},
    onUnload: (hook: () => void) => leaving.push(hook),
    onBack: (guard: () => unknown) => guards.push(guard),
  } as unknown as ReturnType<typeof usePage<any>>
  return { page, back: () => guards.forEach((guard) => guard()), unload: () => leaving.forEach((hook) => hook()) }
}

/** Opens the line editor for a stored document with these goods. */
async function openStored(goods: DocumentLine[] | Promise<DocumentLine[]>) {
  const stored: LinesToEdit = { documents, id: 'RK1', load: async () => ({ goods: await goods }), save: vi.fn() }
  const opened = openPage()
  const form = useLineEditor(opened.page, { stored })
  if (Array.isArray(goods)) await vi.waitFor(() => expect(form.editor).toBeDefined())
  return { ...opened, form }
}

beforeEach(() => {
  setActivePinia(createPinia())
  localStorage.clear()
})

test('changes in a goods picker are in the draft at once, but in the document only when confirmed', () => {
  const entry = openPage({ draft: 7 })
  const doc = documents.open(entry.page)
  for (const isCommitted of [false, true]) {
    const picker = openPage()
    const workingCopy = openWorkingCopy(picker.page, doc)
    workingCopy.change([line(1)])
    documents.saveDraft()
    expect(documents.drafts.value).toMatchObject([{ created: 7, goods: [{ item_sku_id: 1 }] }])
    if (isCommitted) workingCopy.commit()
    picker.unload()
    expect(doc.goods).toHaveLength(isCommitted ? 1 : 0)
  }
  entry.unload()
})

test('unsaved changes to a stored document are restored, unless a colleague has changed it meanwhile', async () => {
  const first = await openStored([line(1), line(2)])
  first.form.editor!.remove(first.form.editor!.lines.goods[0])
  first.unload()

  const again = await openStored([line(1), line(2)])
  expect(again.form.editor!.lines.goods).toMatchObject([{ item_sku_id: 2 }])
  expect(again.form.editor!.isChanged()).toBe(true)
  again.unload()

  const other = await openStored([line(1), line(2, 5)])
  expect(other.form.editor!.lines.goods).toHaveLength(2)
  expect(other.form.editor!.isChanged()).toBe(false)
  other.unload()
})

test("leaving a line editor before its lines are loaded doesn't close the document beneath it", async () => {
  const entry = openPage({ draft: 8 })
  const doc = documents.open(entry.page)
  doc.goods = [line(1)]
  let answer: (goods: DocumentLine[]) => void = () => {}
  const editor = await openStored(new Promise((resolve) => (answer = resolve)))
  editor.back()
  editor.unload()
  answer([line(2)])
  await new Promise((resolve) => setTimeout(resolve))
  expect([currentDocument.value === doc, doc.isClosed, doc.goods.length]).toEqual([true, undefined, 1])
  entry.unload()
})

test('a document that is built again below another one after a reload stays below it', () => {
  const above = openPage({ draft: 10 }, 2)
  const doc = documents.open(above.page)
  const below = openPage({ draft: 9 }, 1)
  documents.open(below.page)
  expect(currentDocument.value).toBe(doc)
  above.unload()
  expect(currentDocument.value?.created).toBe(9)
  below.unload()
})

import type { DocumentLine } from '@/features/document/lines/line'
import { navigateBack, type usePage } from '@/kit/pages'
import { waitFor } from '@/kit/toast'
import { openWorkingCopy, useOpenDocument } from './openDocuments'
import { askToSaveOnLeave } from '@/ui/leaving'
import { usePicking } from './picking'

/** Shared by all pages that pick goods for the open document. `save` commits them; leaving with changes asks whether to save. */
export function useGoodsPicker<L extends DocumentLine>(page: ReturnType<typeof usePage<any>>) {
  const isGift = Number(page.query.isGift) === 1
  const doc = useOpenDocument(page)
  const workingCopy = openWorkingCopy<L>(page, doc)
  const picking = usePicking(workingCopy.lines[isGift ? 'gifts' : 'goods'], doc.kind.entry, (lines) => workingCopy.change(lines, isGift))

  async function save(): Promise<void> {
    const figures = picking.whenLoaded()
    if (figures) await waitFor(figures)
    if (!page.isTop) return
    workingCopy.commit()
    navigateBack()
  }
  askToSaveOnLeave(page, workingCopy.isChanged, save)

  return { doc, isGift, picking, save }
}

import type { DocumentLine } from '@/features/document/lines/line'
import { navigateBack, type usePage } from '@/kit/pages'
import { waitFor } from '@/kit/toast'
import { takeLines, useOpenDocument } from './copies'
import { askToSave } from '@/ui/leaving'
import { usePicking } from './picking'

/** Shared by all pages that pick goods for the open document. `save` hands them over; leaving with changes asks whether to save. */
export function usePicker<L extends DocumentLine>(page: ReturnType<typeof usePage<any>>) {
  const isGift = Number(page.query.isGift) === 1
  const copy = useOpenDocument(page)
  const hand = takeLines<L>(page, copy)
  const picking = usePicking(hand.lines[isGift ? 'gifts' : 'goods'], copy.kind.entry, (lines) => hand.change(lines, isGift))

  async function save(): Promise<void> {
    const figures = picking.settled()
    if (figures) await waitFor(figures)
    if (!page.isTop) return
    hand.handBack()
    navigateBack()
  }
  askToSave(page, hand.isChanged, save)

  return { copy, isGift, picking, save }
}

import { choose, confirm, questions } from '@/kit/dialog'
import { navigateBack, switchTab, type usePage } from '@/kit/pages'
import type { RouteFor } from '@/kit/routes'
import { waiting } from '@/kit/toast'

/** Takes the focus from the current field, so that its input is applied. This may open a question. */
export function leaveField(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** Asks for confirmation if leaving the page would lose something: `confirmLeaving('设置还没有保存')`. */
export const confirmLeaving = (loss: string) => confirm({ message: `${loss}，确定离开吗？`, confirmText: '离开' })

/** Offers to save changes before the user leaves. Returns true if the user doesn't want to keep them. */
export async function offerSave(save: () => unknown): Promise<boolean> {
  const wanted = await choose({ message: '数据发生变化,是否保存？', confirmText: '保存', cancelText: '不保存' })
  if (wanted) await save()
  return wanted === false
}

/**
 * Lets Back open a tab instead of the pages below, which may be those that created the record. With `returnsToPrevious` in the query, it
 * goes to the previous page: this one was opened from a notice, for example, while the user may have had unfinished work. Returns a
 * function that leaves the page in the same way.
 */
export function leadBackTo(tab: RouteFor<{}>, page: Pick<ReturnType<typeof usePage>, 'onBack'> & { query: { returnsToPrevious?: 1 } }) {
  const leave = () => (page.query.returnsToPrevious ? navigateBack() : switchTab(tab))
  page.onBack(() => {
    void leave()
    return false
  })
  return leave
}

/**
 * Asks whether to save the changes when the user leaves the page. While a save is running or a question is open, the page can't be
 * left. `drop` is called when the page is left without saving.
 */
export function askToSaveOnLeave(
  page: Pick<ReturnType<typeof usePage>, 'onBack'>,
  isChanged: () => boolean,
  save: () => unknown,
  drop?: () => void,
): void {
  async function offer(): Promise<boolean> {
    const isDiscarded = await offerSave(save)
    if (isDiscarded) drop?.()
    return isDiscarded
  }
  page.onBack(() => {
    leaveField()
    if (questions.value.length || waiting.value) return false
    return isChanged() ? offer() : drop?.()
  })
}

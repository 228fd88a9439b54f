import { choose, confirm, questions } from '@/kit/dialog'
import type { usePage } from '@/kit/pages'
import { waiting } from '@/kit/toast'

/** What is being typed counts once its field is left, and may raise a question of its own. */
export function leaveField(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** Asks whoever leaves while something is at stake: `confirmLeaving('设置还没有保存')`. */
export const confirmLeaving = (stake: string) => confirm({ message: `${stake}，确定离开吗？`, confirmText: '离开' })

/** Offers to save what has been changed, before the user leaves it. True when he gives it up. */
export async function offerSave(save: () => unknown): Promise<boolean> {
  const wanted = await choose({ message: '数据发生变化,是否保存？', confirmText: '保存', cancelText: '不保存' })
  if (wanted) await save()
  return wanted === false
}

/** Leaving a page asks whether to save, as long as there is something to save, and waits for a save under way. `drop` gives it up. */
export function askToSave(
  page: Pick<ReturnType<typeof usePage>, 'onBack'>,
  isChanged: () => boolean,
  save: () => unknown,
  drop?: () => void,
): void {
  async function offer(): Promise<boolean> {
    const isGivenUp = await offerSave(save)
    if (isGivenUp) drop?.()
    return isGivenUp
  }
  page.onBack(() => {
    leaveField()
    if (questions.value.length || waiting.value) return false
    return isChanged() ? offer() : drop?.()
  })
}

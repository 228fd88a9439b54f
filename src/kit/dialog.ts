import { computed, shallowRef } from 'vue'
import type { Page } from './pages'
import { topPage } from './topPage'

export interface Question {
  title?: string
  message?: string
  confirmText?: string
  cancelText?: string
  /** Shows no cancel button, for a message that asks nothing. */
  noCancel?: boolean
}

interface OpenQuestion extends Question {
  page?: Page
  answer: (yes?: boolean) => void
}

const openQuestions = shallowRef<OpenQuestion[]>([])

/** Returns the label of the button that means "no". If the question is about cancelling (取消), "取消" would read like "yes". */
export const cancelTextOf = (question = '') => (question.includes('取消') ? '返回' : '取消')

/** Questions of the current page. The first one is visible, the others wait behind it. */
export const questions = computed(() => openQuestions.value.filter(({ page }) => page === topPage.value))

/** Asks the user to confirm something. Back counts as "no". */
export const confirm = async (question: Question | string): Promise<boolean> => (await choose(question)) === true

/** Asks a question where both answers do something. `undefined`: the user pressed Back, or the page was closed. */
export function choose(question: Question | string): Promise<boolean | undefined> {
  const page = topPage.value
  return new Promise((resolve) => {
    const own: OpenQuestion = {
      ...(typeof question === 'string' ? { message: question } : question),
      page,
      answer(yes) {
        openQuestions.value = openQuestions.value.filter((other) => other !== own)
        page?.popups.delete(refuse)
        resolve(yes)
      },
    }
    const refuse = () => own.answer()
    page?.popups.add(refuse)
    page?.hooks.unload.push(refuse)
    openQuestions.value = [...openQuestions.value, own]
  })
}

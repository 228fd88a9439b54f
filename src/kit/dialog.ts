import { shallowRef } from 'vue'
import { topPage } from './pages'

export interface Question {
  title?: string
  message?: string
  confirmText?: string
  cancelText?: string
  /** Only a message to take note of. */
  noCancel?: boolean
}

interface Asked extends Question {
  answer: (yes?: boolean) => void
}

/** The question on screen. A later one waits behind it. */
export const questions = shallowRef<Asked[]>([])

/** Asks before something happens. Back counts as no. */
export const confirm = async (question: Question | string): Promise<boolean> => (await choose(question)) === true

/** Asks where both answers act. Back closes the question without either. */
export function choose(question: Question | string): Promise<boolean | undefined> {
  const page = topPage.value
  return new Promise((resolve) => {
    const asked: Asked = {
      ...(typeof question === 'string' ? { message: question } : question),
      answer(yes) {
        questions.value = questions.value.filter((other) => other !== asked)
        page?.popups.delete(refuse)
        resolve(yes)
      },
    }
    const refuse = () => asked.answer()
    page?.popups.add(refuse)
    questions.value = [...questions.value, asked]
  })
}

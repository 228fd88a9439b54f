import { computed, shallowRef } from 'vue'
import type { Page } from './pages'
import { topPage } from './topPage'

export interface Question {
  title?: string
  message?: string
  confirmText?: string
  cancelText?: string
  /** Only a message to take note of. */
  noCancel?: boolean
}

interface Asked extends Question {
  page?: Page
  answer: (yes?: boolean) => void
}

const asked = shallowRef<Asked[]>([])

/** The button that says no: "取消" under "确定取消该入库单吗?" reads like the yes. */
export const refusalOf = (question = '') => (question.includes('取消') ? '返回' : '取消')

/** The questions of the page on show. The first is on screen, a later one waits behind it. */
export const questions = computed(() => asked.value.filter(({ page }) => page === topPage.value))

/** Asks before something happens. Back counts as no. */
export const confirm = async (question: Question | string): Promise<boolean> => (await choose(question)) === true

/** Asks where both answers act. Back closes the question without either, and so does the end of its page. */
export function choose(question: Question | string): Promise<boolean | undefined> {
  const page = topPage.value
  return new Promise((resolve) => {
    const own: Asked = {
      ...(typeof question === 'string' ? { message: question } : question),
      page,
      answer(yes) {
        asked.value = asked.value.filter((other) => other !== own)
        page?.popups.delete(refuse)
        resolve(yes)
      },
    }
    const refuse = () => own.answer()
    page?.popups.add(refuse)
    page?.hooks.unload.push(refuse)
    asked.value = [...asked.value, own]
  })
}

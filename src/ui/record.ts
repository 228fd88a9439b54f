import { reactive, ref, shallowRef, type Ref } from 'vue'
import { choose, questions } from '@/kit/dialog'
import { navigateBack, refreshPages, type usePage } from '@/kit/pages'
import type { Reply } from '@/kit/request'
import { notice, toast, waitFor } from '@/kit/toast'

type Page = Pick<ReturnType<typeof usePage>, 'onBack' | 'isTop'>

/**
 * A record to load, edit and save whole: `const form = useRecord(page, { load, save })`. Saving waits for the record,
 * happens once and leads back; leaving asks as long as something is unsaved. `check` names what is missing.
 */
export function useRecord<T extends object>(page: Page, own: { load: () => T | Promise<T>; check?: (value: T) => string | undefined | false; save: (value: T) => Promise<Reply> }) {
  const value = ref() as Ref<T | undefined>
  const failed = shallowRef(false)
  let stored = ''

  async function load(): Promise<void> {
    failed.value = false
    try {
      value.value = await own.load()
      stored = JSON.stringify(value.value)
    } catch {
      failed.value = true
    }
  }
  void load()

  async function save(): Promise<void> {
    if (!value.value) return
    const problem = own.check?.(value.value)
    if (problem) return toast(problem)
    toast((await waitFor(own.save(value.value))).msg)
    refreshPages('refresh')
    if (page.isTop) navigateBack()
  }

  page.onBack(async () => {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    if (questions.value.length || notice.waiting) return false
    if (!value.value || JSON.stringify(value.value) === stored) return
    const wanted = await choose({ message: '数据发生变化,是否保存？', confirmText: '保存', cancelText: '不保存' })
    if (wanted) await save()
    return wanted === false
  })

  return reactive({ value, failed, load, save })
}

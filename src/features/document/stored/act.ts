import { confirm } from '@/kit/dialog'
import { refreshPages } from '@/kit/pages'
import { toast, waitFor } from '@/kit/toast'
import type { Action } from '../kind'

let isActing = false

/**
 * Does what can be done with a stored document: question, check or form, request. Then every page asks the server again,
 * also after a refusal. `leave` closes the page of a document that is gone.
 */
export async function act<R extends object>(action: Action<R>, row: R, leave?: () => unknown): Promise<void> {
  if (isActing) return
  isActing = true
  try {
    if (action.open) return void (await action.open(row))
    if (action.ask && !(await confirm(action.ask))) return
    const form = action.prepare ? await action.prepare(row) : true
    if (!form) return
    try {
      toast((await waitFor(action.send!(row, form === true ? {} : form))).msg)
      if (action.ends) await leave?.()
    } finally {
      // Stock, debts and bills may have changed with the document.
      void refreshPages()
    }
  } finally {
    isActing = false
  }
}

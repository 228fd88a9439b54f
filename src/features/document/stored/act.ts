import { confirm } from '@/kit/dialog'
import { refreshPages } from '@/kit/pages'
import { toast, waitFor } from '@/kit/toast'
import type { Action } from '../kind'

const underWay = new WeakSet<object>()

/**
 * Does what can be done with a stored document: question, check or form, request. Then every page asks the server again,
 * also after a refusal. `leave` closes the page of a document that is gone.
 */
export async function act<R extends object>(action: Action<R, string>, row: R, leave?: () => unknown): Promise<void> {
  if (action.open) return void (await action.open(row))
  if (underWay.has(row)) return
  underWay.add(row)
  try {
    if (action.ask && !(await confirm(action.ask))) return
    const form = action.prepare ? await action.prepare(row) : true
    if (form) await send(action, row, form === true ? {} : form, leave)
  } finally {
    underWay.delete(row)
  }
}

async function send<R extends object>({ send, ends }: Action<R, string>, row: R, form: object, leave?: () => unknown): Promise<void> {
  try {
    toast((await waitFor(send!(row, form))).msg)
    if (ends) await leave?.()
  } finally {
    // Stock, debts and bills may have changed with the document.
    void refreshPages()
  }
}

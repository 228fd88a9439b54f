import { confirm } from '@/kit/dialog'
import { refreshPages } from '@/kit/pages'
import type { Reply } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'
import type { Action, Asked } from '../kind'

const underWay = new WeakSet<object>()

/**
 * Does what can be done with a stored document: question and check, or form, then the request. Then every page asks the
 * server again, also after a refusal. `leave` closes the page of a document that is gone, and `mayGoOn` has the last word
 * before anything is sent.
 */
export async function act<R extends object>(
  action: Action<R, string>,
  row: R,
  { leave, mayGoOn }: { leave?: () => unknown; mayGoOn?: () => Promise<boolean> } = {},
): Promise<void> {
  if ('open' in action) return void (await action.open(row))
  if ('byPage' in action || underWay.has(row)) return
  underWay.add(row)
  try {
    const form = 'form' in action ? await action.form(row) : await isAgreed(action, row)
    if (form && (!mayGoOn || (await waitFor(mayGoOn())))) await send(action.send(row, form), action.ends ? leave : undefined)
  } finally {
    underWay.delete(row)
  }
}

async function isAgreed<R extends object>({ ask, check }: Asked<R>, row: R): Promise<boolean> {
  return (await confirm(typeof ask === 'string' ? ask : ask(row))) && (!check || check(row))
}

async function send(request: Promise<Reply>, leave?: () => unknown): Promise<void> {
  try {
    toast((await waitFor(request)).msg)
    await leave?.()
  } finally {
    // Stock, debts and bills may have changed with the document.
    void refreshPages()
  }
}

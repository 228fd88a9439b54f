import { confirm } from '@/kit/dialog'
import { refreshPages } from '@/kit/pages'
import type { Reply } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'
import type { Action, WithQuestion } from '../kind'

const running = new WeakSet<object>()

/**
 * Runs an action on a stored document: first its question and check, or its form, then the request. Afterwards all pages reload,
 * even if the server has refused. `leave` closes the detail page after an action with `closesPage`. `canContinue` runs right before the
 * request and can still stop it.
 */
export async function runAction<R extends object>(
  action: Action<R, string>,
  row: R,
  { leave, canContinue }: { leave?: () => unknown; canContinue?: () => Promise<boolean> } = {},
): Promise<void> {
  if ('open' in action) return void (await action.open(row))
  if ('byPage' in action || running.has(row)) return
  running.add(row)
  try {
    const form = 'form' in action ? await action.form(row) : await isAgreed(action, row)
    if (form && (!canContinue || (await waitFor(canContinue())))) await send(action.send(row, form), action.closesPage ? leave : undefined)
  } finally {
    running.delete(row)
  }
}

async function isAgreed<R extends object>({ ask, check }: WithQuestion<R>, row: R): Promise<boolean> {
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

import { nextTick } from 'vue'
import { confirm } from '@/kit/dialog'
import { refreshPages } from '@/kit/pages'
import type { RecordKind } from '@/kit/records'
import type { Reply } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'

/**
 * Waits for a change and passes on the server's word: `await change(deleteBrand(brand), 'brand')`. Pages that show such
 * records look again after a refusal, too: a colleague may have been faster.
 */
export async function change(request: Promise<Pick<Reply, 'msg'>>, ...kinds: RecordKind[]): Promise<void> {
  toast((await waitFor(request.finally(() => refreshPages(...kinds)))).msg)
}

/**
 * Asks before a picker's choice is written at once, as no slip of the finger can be taken back:
 * `if (await isMeant('将15个客户转给郑丽华？', '李强')) …`. `before` is what the choice would replace.
 */
export async function isMeant(question: string, before?: string): Promise<boolean> {
  // The choice comes while its picker is still on top, and the question belongs to the page beneath.
  await nextTick()
  return confirm(before ? `${question}\n原为：${before}` : question)
}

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

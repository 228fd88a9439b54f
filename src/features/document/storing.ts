import { ref } from 'vue'
import { useUserStore } from '@/features/session/user.store'
import { groups } from '@/features/workbench/catalogue'
import { confirm } from '@/kit/dialog'
import { closeTo, navigateBack, navigateTo, refreshPages, type usePage } from '@/kit/pages'
import { isUnanswered, type Reply } from '@/kit/request'
import type { RouteFor } from '@/kit/routes'
import { toast, waitFor } from '@/kit/toast'
import { leaveField } from '@/ui/leaving'
import type { ManagedDocuments } from './manageDocuments'

/**
 * Saves a new document: `if (await storing.save()) await storing.leave()`. If no reply comes, the server may have stored it, so
 * the user is asked before it is sent again. `list`: the page where they can check whether it was stored.
 */
export function useStoring(page: Pick<ReturnType<typeof usePage>, 'isTop'>, documents: ManagedDocuments, list: RouteFor<{}>) {
  const { name, kind, entry } = documents.kind
  const busy = ref(false)

  async function store(): Promise<Reply | undefined> {
    const doc = documents.current.value
    if (!doc || doc.isClosed) return
    const problem = entry.problem?.(doc.head, doc.goods)
    if (problem) return void toast(problem)
    if (doc.isSent && !(await confirm({ message: `上次保存没有收到结果，${name}可能已经生成。确定再次保存吗？`, confirmText: '再次保存' })))
      return

    try {
      const sending = documents.send(doc, () => entry.send!(doc.head, doc.goods, doc.gifts))
      const reply = await waitFor(sending, '保存中...')
      documents.close(doc)
      toast(reply.msg)
      void refreshPages(kind)
      return page.isTop ? reply : undefined
    } catch (error) {
      if (!isUnanswered(error)) throw error
      const question = {
        title: '没有收到保存结果',
        message: `${name}可能已经生成。请先到列表核对，避免重复保存。`,
        confirmText: '查看列表',
        cancelText: '留在本页',
      }
      if (await confirm(question)) await navigateTo(list)
    }
  }

  const right = groups.flatMap((group) => group.list).find(({ url }) => url === list)?.purview_tag

  return {
    busy,
    /** Opens the list. Users who may add documents but not see the list go back instead. */
    async leave(): Promise<void> {
      if (!right || useUserStore().hasRight(right)) await closeTo(list, { hasNew: true })
      else navigateBack()
    },
    /** Returns the server's reply. `undefined`: the document wasn't stored, or the user has left its page. */
    async save(): Promise<Reply | undefined> {
      if (busy.value) return
      busy.value = true
      leaveField()
      return store().finally(() => (busy.value = false))
    },
  }
}

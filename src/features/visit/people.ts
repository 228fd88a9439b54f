import { useUserStore } from '@/features/session/user.store'

/** Whether the user looks after his colleagues' work: a super administrator, an administrator or the head of a department. */
export function maySeeOthers(): boolean {
  const { info } = useUserStore().manageInfo
  return info?.type === 1 || info?.is_admin === 1 || info?.is_manager === 1
}

import { useUserStore } from '@/features/session/user.store'

/** Returns whether the user may see the work of colleagues: super administrators, administrators and heads of departments may. */
export function maySeeOthers(): boolean {
  const { info } = useUserStore().manageInfo
  return info?.type === 1 || info?.is_admin === 1 || info?.is_manager === 1
}

import type { ManageInfo } from '@/features/session/session'
import { useUserStore } from '@/features/session/user.store'
import type { usePage } from '@/kit/pages'
import { useShown } from '@/ui/shown'
import { smsStageList } from './sms.api'

/** The SMS packages on sale. The balance that comes with them goes into the shop's record, where every page reads it. */
export function useSmsPackages(page: ReturnType<typeof usePage>) {
  const user = useUserStore()
  return useShown(page, 'shop', async () => {
    const { data, sms_number } = await smsStageList()
    if (sms_number !== undefined && user.shop)
      user.setManageInfo({ ...(user.manageInfo as ManageInfo), shop: { ...user.shop, sms_number: Number(sms_number) } })
    return data
  })
}

import type { ManageInfo } from '@/features/session/session'
import { useUserStore } from '@/features/session/user.store'
import type { usePage } from '@/kit/pages'
import { usePageData } from '@/ui/pageData'
import { smsStageList } from './sms.api'

/** Loads the SMS packages on sale. The reply also has the number of messages left: it is stored in `user.shop`, where pages read it. */
export function useSmsPackages(page: ReturnType<typeof usePage>) {
  const user = useUserStore()
  return usePageData(page, 'shop', async () => {
    const { data, sms_number } = await smsStageList()
    if (sms_number !== undefined && user.shop)
      user.setManageInfo({ ...(user.manageInfo as ManageInfo), shop: { ...user.shop, sms_number: Number(sms_number) } })
    return data
  })
}

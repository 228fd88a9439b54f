import { RequestFailure, type Endpoint } from '@/kit/request'
import { toast } from '@/kit/toast'
import { useUserStore } from './user.store'

/** A required right, or several of which one is enough. */
export type Rights = string | readonly string[]

/** Any of these rights is enough to record visits and talks and to reply to them. */
export const FOLLOW_UPS = ['follow_up_record', 'follow_up_duty', 'follow_up_daily', 'follow_up_add', 'follow_up_record_add']
/** Goods can be shipped from the order itself or from its shipping bills: either right is enough. */
export const SHIPPING = ['order_list', 'invoice_manage_list']

export const hasAny = (rights: Rights): boolean => [rights].flat().some(useUserStore().hasRight)

/** Returns whether the user has one of the rights. If not, a message says so. */
export function mayDo(rights: Rights): boolean {
  const may = hasAny(rights)
  if (!may) {
    toast('没有权限', 1000)
    // Reloads the user's rights: an administrator may grant the right before the next try.
    void useUserStore()
      .getManageInfo({ hideMsg: true })
      .catch(() => {})
  }
  return may
}

/** Wraps an endpoint: if the user lacks the right, the call fails with a message and no request is sent. */
export function requireRight<P, D>(rights: Rights, endpoint: Endpoint<P, D>): Endpoint<P, D> {
  const call = async (...given: Parameters<Endpoint<P, D>>) => {
    if (given[1]?.hideMsg ? hasAny(rights) : mayDo(rights)) return endpoint(...given)
    throw new RequestFailure('refused', '没有权限')
  }
  return Object.assign(call, { method: endpoint.method, path: endpoint.path })
}

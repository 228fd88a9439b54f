import { RequestFailure, type Endpoint } from '@/kit/request'
import { toast } from '@/kit/toast'
import { useUserStore } from './user.store'

/** The right that something takes, or several of which any will do. */
export type Rights = string | readonly string[]

/** Whoever does one kind of work with customers' visits does the others, too. */
export const FOLLOW_UPS = ['follow_up_record', 'follow_up_duty', 'follow_up_daily', 'follow_up_add', 'follow_up_record_add']
/** An order's goods are sent from the order, or by the bills into which it is split. */
export const SHIPPING = ['order_list', 'invoice_manage_list']

export const hasAny = (rights: Rights): boolean => [rights].flat().some(useUserStore().hasRight)

/** Whether the user has a right. Who lacks it is told. */
export function mayDo(rights: Rights): boolean {
  const may = hasAny(rights)
  if (!may) {
    toast('没有权限', 1000)
    // By the next try an administrator may have given it.
    void useUserStore()
      .getManageInfo({ hideMsg: true })
      .catch(() => {})
  }
  return may
}

/** The endpoint for staff with the right. Others are told, and the server is not asked. */
export function askIfAllowed<P, D>(rights: Rights, endpoint: Endpoint<P, D>): Endpoint<P, D> {
  const call = async (...given: Parameters<Endpoint<P, D>>) => {
    if (given[1]?.hideMsg ? hasAny(rights) : mayDo(rights)) return endpoint(...given)
    throw new RequestFailure('refused', '没有权限')
  }
  return Object.assign(call, { method: endpoint.method, path: endpoint.path })
}

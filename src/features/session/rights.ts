import { RequestFailure, type Endpoint } from '@/kit/request'
import { toast } from '@/kit/toast'
import { useUserStore } from './user.store'

/** Whether the user has a right, or one of several. Who lacks it is told. */
export function mayDo(...tags: string[]): boolean {
  const may = tags.some(useUserStore().hasRight)
  if (!may) toast('没有权限', 1000)
  return may
}

/** The endpoint for staff with the right. Others are told, and the server is not asked. */
export function askIfAllowed<P, D>(tag: string, endpoint: Endpoint<P, D>): Endpoint<P, D> {
  const call = async (...given: Parameters<Endpoint<P, D>>) => {
    if (given[1]?.hideMsg ? useUserStore().hasRight(tag) : mayDo(tag)) return endpoint(...given)
    throw new RequestFailure('refused', '没有权限')
  }
  return Object.assign(call, { method: endpoint.method, path: endpoint.path })
}

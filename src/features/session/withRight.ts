import { RequestFailure, type Endpoint } from '@/kit/request'
import { toast } from '@/kit/toast'
import { useUserStore } from './user.store'

/** The endpoint for staff with the right. Others are told, and the server is not asked. */
export function withRight<P, D>(tag: string, endpoint: Endpoint<P, D>): Endpoint<P, D> {
  const call = async (...given: Parameters<Endpoint<P, D>>) => {
    if (useUserStore().hasRight(tag)) return endpoint(...given)
    toast('没有权限', 1000)
    throw new RequestFailure('refused', '没有权限')
  }
  return Object.assign(call, { method: endpoint.method, path: endpoint.path })
}

import * as noticeApi from '@/features/settings/notice.api'
import type { Notice, NoticeType } from '@/features/settings/notice.api'
import { by, filterRows } from '../filters'
import { barePage, createRoutes, needRow, type Call, type ServerRoute } from '../handlers'
import { localTime, nextId, type Shop, type World } from '../world'

/** A notice for all staff of the shop. `readers` are those who have opened it. */
export interface StoredNotice extends Omit<Notice, 'is_read'> {
  type: NoticeType
  readers: number[]
}

const shown = ({ readers, ...notice }: StoredNotice, { staff }: Call): Notice => ({
  ...notice,
  is_read: readers.includes(staff.manage_id) ? 1 : 0,
})

export const noticeRoutes: ServerRoute[] = createRoutes(noticeApi, {
  noticeList({ type, is_read, ...query }, call) {
    const own = call.shop.notices.filter((row) => row.type === Number(type)).map((row) => shown(row, call))
    return barePage(filterRows(own, { is_read }, { is_read: by('is_read') }), query)
  },
  wordNoticeListContent({ manage_notice_id }, call) {
    const notice = needRow(call.shop.notices, 'manage_notice_id', manage_notice_id, '消息不存在或已删除')
    if (!notice.readers.includes(call.staff.manage_id)) notice.readers.push(call.staff.manage_id)
    return shown(notice, call)
  },
  workerNoticeNum(_, { shop, staff }) {
    const count = (type: NoticeType) => shop.notices.filter((row) => row.type === type && !row.readers.includes(staff.manage_id)).length
    return { 1: count(1), 2: count(2), 3: count(3), 4: count(4) }
  },
})

const SYSTEM = [
  '春节放假期间发货安排',
  '服务器维护通知',
  '短信签名审核通过',
  '对账单导出功能恢复',
  '账号安全提醒',
  '客户端下单页改版说明',
  '发票抬头资料核对',
  '仓库盘点提醒',
  '物流接口升级',
  '隐私政策更新',
  '满意度调查',
  '数据备份完成',
]
const HOUR = 3_600_000

/** Returns example notices. Those of each type are sorted the newest first, as the server stores them. */
export function exampleNotices(world: World, shop: Shop): StoredNotice[] {
  const notices: StoredNotice[] = []
  const add = (type: NoticeType, title: string, content: string, hours: number, page_path = '') =>
    notices.push({
      manage_notice_id: nextId(world),
      type,
      title,
      content,
      created: localTime(new Date(Date.now() - hours * HOUR)),
      page_path,
      readers: [],
    })
  SYSTEM.forEach((title, index) =>
    add(
      1,
      title,
      `<p>尊敬的用户：</p><p><strong>${title}</strong>，请相关同事留意并提前安排。</p><p><img src="/v3/pictures/text/0052ff/${title.slice(0, 2)}.svg" width="900" /></p><p>如有疑问，请联系客服。</p>`,
      4.6 + index * 60.3,
    ),
  )
  add(2, '新版本 3.12.0 上线', '<p>本次更新：</p><ul><li>商品分拣支持蓝牙电子秤</li><li>单据可保存为图片并分享</li></ul>', 30.4)
  add(2, '新版本 3.11.0 上线', '<p>本次更新：订单支持语音录入。</p>', 900.7)
  add(3, '客户预警', '有客户超过15天未下单，请及时跟进', 3, '/pages/statistics/customer_alerts/index')
  add(
    3,
    '库存预警',
    `${shop.warehouses[0].name}有商品低于安全库存`,
    20,
    `/pages/stock/stock-inventory/index?warehouse_id=${shop.warehouses[0].warehouse_id}&inventory=S`,
  )
  for (const [index, order] of shop.orders.toReversed().slice(0, 4).entries())
    add(4, `新订单 ${order.order_sn}`, '', 0.7 + index * 6.8, `/pages/order/order-detail/index?id=${order.order_id}`)
  return notices
}

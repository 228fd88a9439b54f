import { timeFormat } from '@/common/dates'
import { compare, isZero, plain, quantity } from '@/common/money'
import { orderSummaryList } from '@/features/order/order-putout-summary.api'
import { useUserStore } from '@/features/session/user.store'
import { withPrefix, type PrintKind } from '../catalogue'
import { orderSummaryNetworkPrint } from '../print.api'
import type { PrintLine } from '../record'
import { builtIn } from '../template'
import { asPrinted } from './common'

const LIMIT = 100

/** As ordered in each unit: "3瓶2箱". For weighed goods, what was ordered by weight is in brackets: "2箱(24.6kg)". */
function ordered(line: PrintLine) {
  const part = (total: string, name: string) =>
    isZero(quantity(line[total])) ? '' : `${plain(quantity(line[total]))}${(line[name] as string) ?? ''}`
  const base = part('unit_total', 'unit_name')
  if (compare(quantity(line.assist_unit_total), 0) > 0) return part('assist_unit_total', 'assist_unit_name') + (base && `(${base})`)
  return base + part('assist1_unit_total', 'assist1_unit_name') + part('assist2_unit_total', 'assist2_unit_name')
}

/** A summary of the goods ordered in a period. */
export const putoutSummary: PrintKind = {
  template: 'putoutsummary',
  async load(_, query) {
    const { list, count } = (await orderSummaryList({ ...query, page: 1, limit: LIMIT })).data
    const head = {
      title: '订单汇总单',
      order_time: `${query.start_time ?? ''} 至 ${query.end_time ?? ''}`,
      date_time: timeFormat(null, 'yyyy-mm-dd hh:MM:ss'),
      agent: useUserStore().manageInfo.info?.true_name,
      notice: count > LIMIT ? `共${count}种商品，只打印前${LIMIT}种` : undefined,
    }
    return [asPrinted(head, list as unknown as PrintLine[])]
  },
  print: (request) => orderSummaryNetworkPrint(request),
  elements: withPrefix('putoutsummary', {
    title: '标题',
    order_time: '下单时间',
    date_time: '打印时间',
    agent: '操作人',
    item_info: { cells: { unit_total: ordered } },
  }),
  builtIn: builtIn(
    'putoutsummary',
    [
      ['title', 22.5, 16.5],
      ['order_time', 22.5, 55.5, 220],
      ['date_time', 255, 55.5, 147],
      ['agent', 429, 55.5, 147],
      ['item_info', 22.5, 76.5, 553.5, 120],
    ],
    {
      index: ['序号', 33.5],
      sku_sn: ['商品编码', 80],
      barcode: ['商品条码', 80],
      category_name: ['商品分类', 70],
      brand_name: ['品牌', 70],
      title: ['商品名称', 100],
      sku_name: ['规格名称', 80],
      unit_total: ['下单数量', 100],
      total: ['订货数量', 70],
      stocked_total: ['已出库数量', 70],
      unstocked_total: ['待出库数量', 70],
    },
    { header: 7.5 },
  ),
}

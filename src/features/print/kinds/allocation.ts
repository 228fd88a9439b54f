import { plain } from '@/common/money'
import { transferPrintInfo } from '@/features/stock/print.api'
import { withPrefix, type PrintKind } from '../catalogue'
import { total, unit } from '../cells'
import { remarkRow } from '../footers'
import { allocationNetworkPrint } from '../print.api'
import { builtIn } from '../template'
import { asPrinted, inWeight } from './common'

/** A transfer of goods from one warehouse to another. */
export const allocation: PrintKind = {
  template: 'allocation',
  async load([transfer_sn]) {
    const { transfer, transfer_item } = (await transferPrintInfo({ transfer_sn })).data
    return [asPrinted(transfer, transfer_item.map(inWeight), { title: '调拨单' })]
  },
  print: (request, transfer_sn) => allocationNetworkPrint({ ...request, transfer_sn }),
  elements: withPrefix('allocation', {
    title: '名称',
    transfer_sn: '调拨单号',
    out_warehouse_name: '出库仓库',
    in_warehouse_name: '入库仓库',
    created: '调拨时间',
    add_time: '审核时间',
    status_name: '状态',
    remark: '备注',
    item_info: {
      cells: { unit_name: unit },
      footer: (columns, page, { remark }) => remarkRow(columns, { total: plain(total(page, (line) => line.total)) }, remark),
    },
    buyer_name: '经办人',
    agent: '操作人',
  }),
  builtIn: builtIn(
    'allocation',
    [
      ['title', 19.5, 16.5],
      ['transfer_sn', 19.5, 54, 162],
      ['out_warehouse_name', 240, 54, 135],
      ['created', 420, 54, 153],
      ['buyer_name', 19.5, 73.5, 160.5],
      ['in_warehouse_name', 240, 73.5, 135],
      ['add_time', 420, 73.5, 153],
      ['item_info', 19.5, 94.5, 555, 63],
      ['agent', 19.5, 160.5, 129],
      ['remark', 19.5, 180, 451.5],
    ],
    {
      index: ['序号', 47.11],
      sku_sn: ['商品编码', 173.15],
      item_title: ['商品名称', 94.21],
      sku_name: ['商品规格', 94.21],
      unit_name: ['单位', 94.21],
      total: ['数量', 47.11],
    },
    { header: 4.5, footer: 808.5 },
  ),
}

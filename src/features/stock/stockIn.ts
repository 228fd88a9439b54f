import { documentLines } from '@/common/lines'
import { multiply, quantity } from '@/common/money'
import { documentEntries } from '@/features/document/entries'
import { byStatus, type EnteredKind } from '@/features/document/kind'
import { useUserStore } from '@/features/session/user.store'
import { addPutinStock, examinePutinStock, stockItemList, type PutinHead, type PutinLine, type PutinRow, type StockGoods } from './putin.api'

export const stockIn: EnteredKind<PutinHead, PutinLine, PutinRow> = {
  kind: 'putin',
  name: '入库单',
  entry: {
    route: 'pages/stock/stock-putin/putin-add/index',
    hasDraftsPage: true,
    blank: () => ({ warehouse_id: '', buyer_id: useUserStore().manageInfo.info?.manage_id ?? '', intype: '', supplier_id: '', remark: '' }),
    goods: ({ supplier_id, warehouse_id }) => ({ list: stockItemList, query: { supplier_id, warehouse_id } }),
    offers: ({ unit_info, ...goods }: StockGoods) => {
      const [{ type_unit, unit_id, name, bsoperation }] = unit_info
      return [{ ...goods, unit_info, type_unit, unit_id, unit_name: name, total: quantity(0), price: multiply(goods.cost_price, bsoperation) }]
    },
    lines: documentLines<PutinLine>({}, ({ cost_price }, { bsoperation }) => multiply(cost_price, bsoperation)),
    edits: { price: true, unit: true, batch: 'any' },
    problem: ({ warehouse_id, buyer_id, intype }, lines) =>
      !warehouse_id ? '请选择入库仓库!' : !buyer_id ? '请选择经办人!' : intype === '' ? '请选择入库类型!' : !lines.length ? '请选择商品!' : undefined,
    send: (basic, lines) =>
      addPutinStock({ basic, image: [], item_info: lines.map(({ item_id, item_sku_id, price, total, type_unit, unit_id, total_fee }) => ({ item_id, item_sku_id, price, total, type_unit, unit_id, total_fee })) }),
  },
  stored: {
    status: byStatus({ 0: ['待入库', 'text-warn'], 1: ['已入库', 'text-brand'], [-1]: ['已取消', 'text-mute'] }),
    actions: [{ name: '入库', when: ({ status }) => status === 0, ask: '确认将该入库单进行入库操作?', send: ({ stock_sn }) => examinePutinStock({ stock_sn }), next: true }],
  },
}

export const putin = () => (entries ??= documentEntries(stockIn))
let entries: ReturnType<typeof documentEntries<PutinHead, PutinLine>> | undefined

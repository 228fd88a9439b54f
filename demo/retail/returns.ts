import { compare, isZero, quantity, subtract, sum } from '@/common/money'
import { AUXILIARY_UNIT } from '@/common/units'
import type * as returnApi from '@/features/retail/retailReturn.api'
import type { RetailReturn, RetailReturnRow } from '@/features/retail/retailReturn.api'
import { ReturnOrderType, ReturnStatus } from '@/features/chargeback/chargeback.api'
import { customerById, staffName, warehouseName } from '../names'
import { by, filterRows, search, since, until } from '../filters'
import { needRow, page, withRight, type Handlers } from '../handlers'
import type { Shop } from '../world'
import { after, retailLine, sells } from './orders'
import { findStore } from './stores'
import type { StoredRetailReturn } from './tables'

const find = ({ retailReturns }: Shop, id: unknown): StoredRetailReturn =>
  needRow(retailReturns, 'retail_return_order_id', id, '退单不存在')

function rowOf(shop: Shop, row: StoredRetailReturn): RetailReturnRow {
  const {
    retail_return_order_id,
    return_order_sn,
    type,
    return_order_type,
    status,
    wholesaler_id,
    retail_order_id,
    created,
    refunded,
    stocked,
    lines,
  } = row
  const { contact_name: name, mobile } = customerById(shop, wholesaler_id)!
  const total_fee = sum(lines, (line) => line.total_fee)
  return {
    retail_return_order_id,
    return_order_sn,
    type,
    return_order_type,
    status,
    wholesaler_id,
    name,
    mobile,
    created,
    total_fee,
    order_sn: shop.retailOrders.find((order) => order.retail_order_id === retail_order_id)?.order_sn ?? '',
    return_item_count: lines.length,
    retail_store_name: findStore(shop, row.retail_store_id).retail_store_name,
    pay_status: status < 0 ? 4 : isZero(refunded) ? 1 : compare(refunded, total_fee) < 0 ? 3 : 2,
    ruku_status: status < 0 || return_order_type === ReturnOrderType.moneyOnly ? 4 : stocked ? 3 : 1,
  }
}

function recordOf(shop: Shop, row: StoredRetailReturn): RetailReturn {
  const { accounting_date, remark, remark_image, deliver_remark, shiped, express_name, express_sn, wholesaler_id } = row
  const { manage_id } = customerById(shop, wholesaler_id)!
  return {
    ...rowOf(shop, row),
    accounting_date,
    remark,
    remark_image,
    deliver_remark,
    shiped,
    express_name,
    express_sn,
    manage_name: staffName(shop, Number(manage_id)),
  }
}

const linesOf = (shop: Shop, { lines }: StoredRetailReturn) => lines.map((line) => retailLine(shop, line))

const { retailReturnList, ...reading }: Handlers<typeof returnApi> = {
  retailReturnList(query, call) {
    const { shop } = call
    const time = Number(query.time_type) === 2 ? 'accounting_date' : 'created'
    const found = filterRows(
      shop.retailReturns.map((row) => ({ stored: row, ...rowOf(shop, row) })),
      query,
      {
        key_word: search('return_order_sn', 'name', 'mobile'),
        time_type: () => true,
        start: since(({ stored }) => stored[time]),
        end: until(({ stored }) => stored[time]),
        retail_store_id: ({ stored }, id) => by('retail_store_id')(stored, id),
        status: by('status'),
        pay_status: by('pay_status'),
        ruku_status: by('ruku_status'),
        item_search: ({ stored }, text) => sells(shop, stored.lines, text),
      },
    )
    return page(found.reverse(), query, ({ stored: _stored, ...row }) => row)
  },
  retailReturnShow: ({ retail_return_order_id }, { shop }) => recordOf(shop, find(shop, retail_return_order_id)),
  returnItemShow({ retail_return_order_id }, { shop }) {
    const list = linesOf(shop, find(shop, retail_return_order_id))
    return { list, count: list.length }
  },
  retailReturnMoneyLog({ retail_return_order_id }, { shop }) {
    const row = find(shop, retail_return_order_id)
    const { total_fee, pay_status } = rowOf(shop, row)
    const refund = {
      price: row.refunded,
      created: after(row, 1500),
      type: 2,
      payment_method_name: '微信支付',
      account_bank: '',
      account_name: '',
      account_account_name: '',
      remark: '原路退回',
      status: 2 as const,
      manage_name: findStore(shop, row.retail_store_id).contact_person,
    }
    return {
      return_order_id: 0,
      pay_status,
      un_refund_money: subtract(total_fee, row.refunded),
      total_fee,
      refund_money: row.refunded,
      return_money: 0 as never,
      list: isZero(row.refunded) ? [] : [refund],
    }
  },
  retailReturnRukuItem({ retail_return_order_id }, { shop }) {
    const row = find(shop, retail_return_order_id)
    if (row.status < ReturnStatus.received || row.stocked || row.return_order_type === ReturnOrderType.moneyOnly) return []
    return linesOf(shop, row).map((line) => ({
      ...line,
      residue_total: line.type_unit === AUXILIARY_UNIT ? line.unit_total : line.total,
      stock_total: quantity(0),
    }))
  },
  retailReturnRukuLog({ retail_return_order_id }, { shop }) {
    const row = find(shop, retail_return_order_id)
    if (!row.stocked) return {}
    return {
      list: [
        {
          stock_sn: row.return_order_sn.replace('LT', 'RK'),
          name: warehouseName(shop, findStore(shop, row.retail_store_id).warehouse_id),
          created: row.stocked,
          list: linesOf(shop, row),
        },
      ],
    }
  },
  retailReturnOrderProof({ retail_return_order_id }, { shop }) {
    const row = find(shop, retail_return_order_id)
    return row.remark_image.length
      ? [{ created: after(row, 3), wholesaler_name: rowOf(shop, row).name, content: '破损照片', img: row.remark_image }]
      : []
  },
  retailReturnOrderLogList({ retail_return_order_id }, { shop }) {
    const row = find(shop, retail_return_order_id)
    const { contact_person } = findStore(shop, row.retail_store_id)
    const steps: [number, boolean, string][] = [
      [0, true, '提交退货申请'],
      [30, row.status >= ReturnStatus.sending, '审核通过'],
      [120, row.status >= ReturnStatus.underWay, '买家已寄回商品'],
      [1440, row.status >= ReturnStatus.received, '门店已收货'],
      [1560, row.status === ReturnStatus.completed, '退货完成'],
      [30, row.status < 0, '作废退单'],
    ]
    return {
      list: steps
        .flatMap(([minutes, is, content], index) =>
          is
            ? [
                {
                  created: after(row, minutes),
                  true_name: index ? contact_person : rowOf(shop, row).name || rowOf(shop, row).mobile,
                  content,
                },
              ]
            : [],
        )
        .reverse(),
    }
  },
}

/** Staff who may see a store's orders may open the returns, too, because orders link to them. */
export const retailReturnHandlers: Handlers<typeof returnApi> = {
  ...withRight('storeRefund', { retailReturnList }),
  ...withRight(['storeRefund', 'storeOrder'], reading),
}

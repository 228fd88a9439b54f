import { quantity } from '@/common/money'
import { UnitType } from '@/common/units'
import * as requisitionApi from '@/features/retail/retailRequisition.api'
import { RequisitionStatus, type Requisition } from '@/features/retail/retailRequisition.api'
import { seededRandom } from '../random'
import { goodsOf, skusOf } from '../goods/records'
import type { StoredGoods } from '../goods/tables'
import { createNumber, log, needStatus } from '../ledger/documents'
import { enteredLines, moveNow, stockAt } from '../ledger/stock'
import { staffName, warehouseName } from '../names'
import { by, filterRows, search, since, until } from '../filters'
import { documentHandlers } from '../tableHandlers'
import { createRoutes, done, page, Refusal, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import { canHandleWarehouse } from '../staff/scopes'
import { lineRow } from '../stock/documents'
import type { StoredTransfer } from '../stock/tables'
import { transferHandlers } from '../stock/transfers'
import { localTime, nextId, type Shop, type World } from '../world'

/**
 * What is stored of a store's request to get goods (`type` 1) or to give some back (2). Names and the store's own warehouse are
 * looked up when it is sent.
 */
export interface StoredRequisition extends Omit<Requisition, `${string}_name` | 'in_warehouse_id' | 'out_warehouse_id'> {
  retail_store_id: number
  /** name of the store's staff member who has asked */
  requester: string
  /** warehouse and staff member on the supplier's side; set when the request is approved */
  warehouse_id: number | ''
  buyer_id: number | ''
  lines: (ReturnType<typeof enteredLines>[number] & { retail_requisition_item_id: number })[]
}

const requisitions = documentHandlers('requisition', { open: 1 })
const { find, refOf } = requisitions
const storeOf = ({ retailStores }: Shop, { retail_store_id }: StoredRequisition) =>
  retailStores.find((row) => row.retail_store_id === retail_store_id)!

function rowOf(shop: Shop, record: StoredRequisition): Requisition & { retail_store_id: number } {
  const { lines: _lines, requester: create_manage_name, warehouse_id, buyer_id, ...row } = record
  const store = storeOf(shop, record)
  const [in_warehouse_id, out_warehouse_id] = row.type === 1 ? [store.warehouse_id, warehouse_id] : [warehouse_id, store.warehouse_id]
  return {
    ...row,
    create_manage_name,
    in_warehouse_id,
    out_warehouse_id,
    retail_store_name: store.retail_store_name,
    in_warehouse_name: warehouseName(shop, in_warehouse_id),
    out_warehouse_name: warehouseName(shop, out_warehouse_id),
    buyer_manage_name: staffName(shop, buyer_id),
  }
}

/** Returns the warehouse that the goods come from. Until a request to get goods is approved, that is the main warehouse. */
function source(shop: Shop, record: StoredRequisition): number {
  if (record.type === 2) return storeOf(shop, record).warehouse_id
  return Number(record.warehouse_id) || (shop.warehouses.find((row) => row.is_default === 1) ?? shop.warehouses[0]).warehouse_id
}

const handlers: Handlers<typeof requisitionApi> = {
  requisitionList(query, { shop }) {
    const found = filterRows(
      shop.retailRequisitions.map((row) => rowOf(shop, row)),
      query,
      {
        search: search('retail_requisition_sn'),
        status: by('status'),
        type: by('type'),
        retail_store_id: by('retail_store_id'),
        in_warehouse_id: by('in_warehouse_id'),
        out_warehouse_id: by('out_warehouse_id'),
        start: since('created'),
        end: until('created'),
      },
    )
    return page(found.reverse(), query)
  },
  requisitionDetail(query, { shop }) {
    const record = find(shop, query)
    const items = record.lines.map(({ retail_requisition_item_id, ...line }) => ({
      ...lineRow(shop, source(shop, record), line),
      retail_requisition_item_id,
    }))
    return { requisition: rowOf(shop, record), items }
  },
  updateRequisitionRemark({ remark, ...query }, call) {
    requisitions.change(call, query, { remark: String(remark).slice(0, 200) }, '修改备注')
    return done('修改成功')
  },
  editRequisition({ item_info, ...query }, call) {
    const record = find(call.shop, query)
    needStatus(record, RequisitionStatus.waiting)
    const isOwn = (line: (typeof item_info)[number]) =>
      record.lines.some((row) => row.retail_requisition_item_id === line.retail_requisition_item_id && row.item_sku_id === line.item_sku_id)
    if (!item_info.length || !item_info.every(isOwn)) throw new Refusal('要货商品已变更，请刷新后重试')
    const lines = enteredLines(
      call.shop,
      item_info.map(({ item_sku_id, type_unit, total }) => ({ item_sku_id, type_unit, total: quantity(total) })),
    )
    record.lines = lines.map((line, index) => ({ ...line, retail_requisition_item_id: item_info[index].retail_requisition_item_id }))
    log(call, refOf(record), '修改要货商品')
    return done('修改成功')
  },
  auditRequisition(form, call) {
    const record = find(call.shop, form)
    needStatus(record, RequisitionStatus.waiting)
    if (form.audit_status === 2) {
      record.status = RequisitionStatus.refused
      log(call, refOf(record), `拒绝${form.audit_remark && `：${String(form.audit_remark).slice(0, 200)}`}`)
      return done('拒绝成功')
    }
    approve(call, record, Number(record.type === 1 ? form.out_warehouse_id : form.in_warehouse_id), Number(form.buyer_id))
    return done('审核成功')
  },
  requisitionLogList: (query, { shop }) =>
    requisitions.logs(shop, find(shop, query)).map(({ true_name: manage_name, ...row }) => ({ ...row, manage_name })),
}
export const requisitionRoutes: ServerRoute[] = createRoutes(requisitionApi, withRight('storeDemandGoods', handlers))

/** Approves a request and creates a transfer for it. One side of the transfer is always the store's own warehouse, whatever was sent. */
function approve(call: Call, record: StoredRequisition, warehouse_id: number, buyer_id: number): void {
  const { shop } = call
  const buyer_name = staffName(shop, buyer_id)
  if (!warehouseName(shop, warehouse_id)) throw new Refusal(record.type === 1 ? '请选择调出仓库' : '请选择调入仓库')
  if (!canHandleWarehouse(call, warehouse_id)) throw new Refusal('没有该仓库的权限')
  if (!buyer_name) throw new Refusal('请选择经办人')
  const own = storeOf(shop, record).warehouse_id
  const [out_warehouse_id, in_warehouse_id] = record.type === 1 ? [warehouse_id, own] : [own, warehouse_id]
  const item_info = record.lines.map(({ item_sku_id, entered }) => ({
    item_sku_id,
    item_id: goodsOf(shop, item_sku_id)!.item_id,
    ...entered!,
  }))
  transferHandlers.addTransfer(
    { basic: { remark: record.remark, buyer_id, buyer_name, out_warehouse_id, in_warehouse_id }, image: [], item_info: item_info as never },
    call,
  )
  Object.assign(record, { status: 2, warehouse_id, buyer_id })
  log(call, refOf(record), `审核通过，生成调拨单${shop.transfers.at(-1)!.transfer_sn}`)
}

/** Completes a transfer: its goods leave one warehouse, and all of them arrive in the other. */
function completeTransfer({ transfer_sn, lines }: StoredTransfer, leaving: Call, arriving: Call): void {
  transferHandlers.transferOutStock({ transfer_sn }, leaving)
  const item_list = lines.map(({ transfer_item_id, item_sku_id, entered }) => ({
    transfer_item_id,
    item_id: 0,
    item_sku_id,
    total: entered!.total,
  }))
  transferHandlers.transferInStock({ transfer_sn, item_list }, arriving)
}

/** Creates requests for goods and returns from stores in every status, and stock in the warehouses of these stores. */
export function seedRequisitions(world: World): void {
  const [shop] = world.shops
  const random = seededRandom(1820)
  const callAt = (hours: number): Call => ({
    world,
    shop,
    staff: shop.staff[0],
    token: '',
    now: localTime(new Date(Date.now() - hours * 3_600_000)),
  })
  const open = shop.retailStores.filter((row) => row.status === 1)
  const goodsIn = (store: number) =>
    shop.storeItems
      .filter((row) => row.retail_store_id === store)
      .slice(0, 8)
      .map((row) => shop.goods.find((goods) => goods.item_id === row.item_id)!)
  for (const { retail_store_id, warehouse_id } of open) {
    moveNow(
      callAt(900),
      'in',
      goodsIn(retail_store_id).map((goods) => ({
        warehouse_id,
        item_sku_id: skusOf(goods)[0].item_sku_id,
        total: quantity(20 + random(30)),
      })),
      { reason: 'other', remark: '开店备货' },
    )
  }

  const central = shop.warehouses.find((row) => row.is_default === 1)!.warehouse_id
  const ages = [700, 520, 400, 310, 220, 150, 96, 70, 46, 27, 9, 5, 3, 1]
  for (const [index, hours] of ages.entries()) {
    const call = callAt(hours)
    const store = open[index % open.length]
    const type = index % 4 === 2 ? 2 : 1
    const hasPlenty = (goods: StoredGoods) =>
      Number(stockAt(shop, { warehouse_id: central, item_sku_id: skusOf(goods)[0].item_sku_id })?.stock ?? 0) > 300
    const chosen = goodsIn(store.retail_store_id)
      .filter((goods) => type === 2 || hasPlenty(goods))
      .slice(0, 2 + random(5))
    const lines = enteredLines(
      shop,
      chosen.map((goods) => ({
        item_sku_id: skusOf(goods)[0].item_sku_id,
        type_unit: type === 1 && goods.unit_type === UnitType.several ? 2 : 1,
        total: quantity(1 + random(5)),
      })),
    )
    const retail_requisition_id = nextId(world)
    const record: StoredRequisition = {
      retail_requisition_id,
      retail_requisition_sn: createNumber('requisition', call, retail_requisition_id),
      type,
      status: RequisitionStatus.waiting,
      retail_store_id: store.retail_store_id,
      requester: store.contact_person,
      created: call.now,
      expected_delivery_date: localTime(new Date(Date.now() + (24 - hours) * 3_600_000)).slice(0, 10),
      warehouse_id: '',
      buyer_id: '',
      remark: ['', '周末促销，请提前送到', '', '包装有压痕，退回总仓'][index % 4],
      lines: lines.map((line) => ({ ...line, retail_requisition_item_id: nextId(world) })),
    }
    shop.retailRequisitions.push(record)
    shop.logs.push({
      doc: refOf(record),
      created: call.now,
      manage_id: 0,
      true_name: record.requester,
      remark: `提交${type === 1 ? '要货' : '退货'}单`,
    })
    const later = callAt(hours - 0.5)
    if (index < 9 && index % 4 !== 3) {
      approve(later, record, central, shop.staff[index % 2].manage_id)
      if (hours > 90) completeTransfer(shop.transfers.at(-1)!, callAt(hours - 4), callAt(hours - 20))
    } else if (index === 3) record.status = RequisitionStatus.cancelled
    else if (index === 7)
      void handlers.auditRequisition({ retail_requisition_id, audit_status: 2, audit_remark: '总仓缺货，下周再报' }, later)
  }
}

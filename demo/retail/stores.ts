import type * as storeApi from '@/features/retail/retailStore.api'
import type { RetailStore, StoreForm } from '@/features/retail/retailStore.api'
import { isMobile } from '@/common/mobile'
import { warehouseName } from '../names'
import { by, filterRows, search } from '../filters'
import { isBelow } from '../trees'
import { done, needRow, page, Refusal, withRight, type Call, type Handlers } from '../handlers'
import { nextId, type Shop } from '../world'
import { addToCatalogue, goodsHead, hasText, idsOf } from './goods'
import { PROVIDERS } from './seedStores'
import type { StoredStore } from './tables'

export const findStore = ({ retailStores }: Shop, id: unknown): StoredStore => needRow(retailStores, 'retail_store_id', id, '门店不存在')

const shown = (shop: Shop, row: StoredStore): RetailStore => ({ ...row, warehouse_name: warehouseName(shop, row.warehouse_id) })

/** Checks a store that was sent, and returns what is stored of it. */
function checked({ shop }: Call, { warehouse_name: _name, ...form }: StoreForm): Omit<StoredStore, 'retail_store_id'> {
  const { warehouse_id, retail_store_type, delivery_method } = form
  if (!form.retail_store_name.trim() || form.retail_store_name.length > 20) throw new Refusal('请输入20字以内的门店名称')
  if (!form.contact_person.trim() || !isMobile(form.contact_phone)) throw new Refusal('请输入联系人和正确的手机号')
  if (!form.province_id || !Number(form.longitude) || !Number(form.latitude)) throw new Refusal('请选择门店地址')
  if (!retail_store_type.length || retail_store_type.some((type) => ![1, 2].includes(Number(type)))) throw new Refusal('请选择门店类型')
  needRow(shop.warehouses, 'warehouse_id', warehouse_id, '请选择关联仓库')
  return {
    ...form,
    warehouse_id: Number(warehouse_id),
    retail_store_type: retail_store_type.map(String),
    delivery_method: delivery_method.map(Number),
  }
}

/** Makes sure that only one store is the main store. */
function settleMain({ shop }: Call, store: StoredStore): void {
  if (store.is_default === 1) for (const other of shop.retailStores) if (other !== store) other.is_default = -1
}

const {
  retailStoreList,
  getServiceProvider,
  getRetailStore,
  addRetailStore,
  editRetailStore,
  editRetailStoreStatus,
  ...goods
}: Handlers<typeof storeApi> = {
  retailStoreList(query, { shop }) {
    return page(
      filterRows(shop.retailStores, query, {
        search: search('retail_store_name', 'contact_person', 'contact_phone'),
        status: by('status'),
        retail_store_type: (row, types) => [types].flat().some((type) => row.retail_store_type.includes(String(type))),
        province_id: by('province_id'),
        city_id: by('city_id'),
        district_id: by('district_id'),
      }),
      query,
      (row) => shown(shop, row),
    )
  },
  getRetailStore: ({ retail_store_id }, { shop }) => shown(shop, findStore(shop, retail_store_id)),
  addRetailStore(form, call) {
    const store = { ...checked(call, form), retail_store_id: nextId(call.world), kdn_store_status: 0 }
    call.shop.retailStores.push(store)
    settleMain(call, store)
    return done('新增成功')
  },
  editRetailStore(form, call) {
    const store = findStore(call.shop, form.retail_store_id)
    Object.assign(store, checked(call, form), { kdn_store_status: store.kdn_store_status })
    settleMain(call, store)
    return done('修改成功')
  },
  editRetailStoreStatus({ retail_store_ids, status }, call) {
    if (status !== 1 && status !== -1) throw new Refusal('门店状态不正确')
    for (const store of idsOf(retail_store_ids).map((id) => findStore(call.shop, id))) store.status = status
    return done(status === 1 ? '启用成功' : '禁用成功')
  },
  getServiceProvider: () => PROVIDERS,

  // ——— its goods ———

  retailStoreRelevancyItemList(query, { shop }) {
    const rows = shop.storeItems.flatMap((row) => {
      const goods = shop.goods.find((other) => other.item_id === row.item_id)
      return goods ? [{ ...row, goods }] : []
    })
    return page(
      filterRows(rows, query, {
        retail_store_id: by('retail_store_id'),
        search: ({ goods }, text) => hasText(goods, text),
        category_id: ({ goods }, id) => isBelow(shop.categories, 'category_id', id, goods.category_id),
      }),
      query,
      ({ goods, retail_store_item_id, status }) => ({ ...goodsHead(goods), retail_store_item_id, status }),
    )
  },
  retailStoreRelevancyItem({ retail_store_id, item_ids }, call) {
    const { shop, world } = call
    findStore(shop, retail_store_id)
    const ids = idsOf(item_ids)
    addToCatalogue(call, ids)
    const fresh = ids.filter(
      (item_id) => !shop.storeItems.some((row) => row.retail_store_id === retail_store_id && row.item_id === item_id),
    )
    for (const item_id of fresh) shop.storeItems.unshift({ retail_store_item_id: nextId(world), retail_store_id, item_id, status: 1 })
    return done(`已关联${fresh.length}项商品`)
  },
  cancelStoreItem({ retail_store_id, retail_store_item_ids }, call) {
    const gone = linksOf(call.shop, retail_store_id, retail_store_item_ids)
    call.shop.storeItems = call.shop.storeItems.filter((row) => !gone.includes(row))
    return done('取消关联成功')
  },
  cancelAllStoreItem({ retail_store_id }, call) {
    findStore(call.shop, retail_store_id)
    call.shop.storeItems = call.shop.storeItems.filter((row) => row.retail_store_id !== retail_store_id)
    return done('取消关联成功')
  },
  editStoreItemStatus({ retail_store_id, retail_store_item_ids, status }, call) {
    if (status !== 1 && status !== -1) throw new Refusal('上下架状态不正确')
    for (const row of linksOf(call.shop, retail_store_id, retail_store_item_ids)) row.status = status
    return done(status === 1 ? '上架成功' : '下架成功')
  },
}

const RETAIL = [
  'storeManage',
  'addStore',
  'editStore',
  'storeAdministrator',
  'storeDemandGoods',
  'storeOrder',
  'storeRefund',
  'retailOrder',
  'retailGoods',
  'retailSalesGrossProfit',
  'retailDeliveryFreight',
]

export const storeHandlers: Handlers<typeof storeApi> = {
  ...withRight(RETAIL, { retailStoreList, getServiceProvider }),
  ...withRight(['storeManage', 'editStore'], { getRetailStore }),
  ...withRight('addStore', { addRetailStore }),
  ...withRight('editStore', { editRetailStore, editRetailStoreStatus }),
  ...withRight('correlationGoods', goods),
}

function linksOf({ storeItems }: Shop, store: number, ids: number[]) {
  const found = storeItems.filter((row) => row.retail_store_id === store && ids.includes(row.retail_store_item_id))
  if (!ids.length || found.length < ids.length) throw new Refusal('商品与门店的关联已取消，请刷新后重试')
  return found
}

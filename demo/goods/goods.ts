import { isZero, sum } from '@/common/money'
import type { Sku } from '@/features/goods/goods'
import * as goodsApi from '@/features/goods/goods.api'
import type { CategoryForm } from '@/features/goods/goods.api'
import { OrderStatus } from '@/features/order/status'
import { stockOf } from '../ledger/stock'
import { by, filterRows, since, until } from '../filters'
import { tableHandlers } from '../tableHandlers'
import { treeOf, withBelow } from '../trees'
import { barePage, createRoutes, done, needRow, page, Refusal, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import { nextId, type Shop } from '../world'
import { bulkRoutes } from './bulk'
import { existingGoods, inCategory, matchesText, skusOf } from './records'
import { goodsRecord, goodsRow, hasStock, skuRow, stockSale } from './rows'
import type { StoredGoods } from './tables'
import { checkSkuRemoval, writeGoods } from './writing'

const units = tableHandlers('units', 'unit_id', '单位', {
  check: (row, { shop }) =>
    checkName(
      shop.units.filter((other) => other.unit_id !== row.unit_id),
      row.name,
      '单位',
    ),
})

const brands = tableHandlers('brands', 'brand_id', '品牌', {
  check: (row, { shop }) =>
    checkName(
      shop.brands.filter((other) => other.brand_id !== row.brand_id),
      row.name,
      '品牌',
    ),
  isUsed: ({ brand_id }, { goods }) => goods.some((row) => row.brand_id === brand_id),
})

const {
  goodsList,
  itemSkuList,
  itemShare,
  goodsInfo,
  skuDetail,
  itemCreate,
  itemCoding,
  createSkuItem,
  addUnit,
  itemCheckList,
  itemCheck,
  createBrand,
  editBrand,
  deleteBrand,
  createCategory,
  editCategory,
  deleteCategory,
  unitList,
  itemRelated,
  fieldItem,
  itemLabelList,
  brandList,
  categoryList,
  ...changes
}: Handlers<Omit<typeof goodsApi, keyof typeof bulkRoutes>> = {
  goodsList(query, call) {
    const { shop } = call
    const found = filterRows(existingGoods(shop), query, {
      search: matchesText,
      category_id: inCategory(shop),
      status: by('status'),
      brand_id: by('brand_id'),
      labes: (row, ids) => row.item_label.some((id) => [ids].flat().map(Number).includes(id)),
      is_supplier: (row, kind) => !Number(kind) || row.supplier_list.length > 0 === (Number(kind) === 1),
      split_type: by('split_type'),
      split_value: by('split_value'),
      start: since('created'),
      end: until('created'),
    })
    return page(found, query, (row) => ({ ...goodsRow(row), unit_name: row.unit_name, stock_sale: stockSale(shop, skusOf(row)) }))
  },
  itemSkuList(query, call) {
    const { shop } = call
    const inStock = ({ sku }: { sku: Sku }, warehouse_id?: unknown) =>
      sum(
        stockOf(shop, sku.item_sku_id).filter((row) => !Number(warehouse_id) || row.warehouse_id === Number(warehouse_id)),
        (row) => row.stock,
      )
    const rows = shop.goods.flatMap((goods) => skusOf(goods).map((sku) => ({ goods, sku })))
    const found = filterRows(rows, query, {
      name: ({ goods }, text) => matchesText(goods, text),
      category_id: inCategory(shop),
      status: ({ goods }, status) => by('status')(goods, status),
      brand_id: ({ goods }, id) => by('brand_id')(goods, id),
      warehouse_id: (row, id) => !Number(id) || stockOf(shop, row.sku.item_sku_id).some((stock) => stock.warehouse_id === Number(id)),
      mast_barcode: ({ goods, sku }, must) => !Number(must) || Boolean(sku.barcode || goods.barcode),
      mast_stock: (row, must) => !Number(must) || !isZero(inStock(row, query.warehouse_id)),
    })
    return barePage(found, query, (row) => {
      const { goods, sku } = row
      const { item_type1, item_type2, item_type3, item_type4, item_type5, item_type6, shelf_life, weight, field_list } = goods
      return {
        ...skuRow(shop, goods, sku),
        item_type1,
        item_type2,
        item_type3,
        item_type4,
        item_type5,
        item_type6,
        shelf_life,
        weight,
        field_list,
        stock: inStock(row, query.warehouse_id),
        barcode: sku.barcode || goods.barcode,
        unit1_barcode: sku.unit1_barcode || goods.unit1_barcode,
        unit2_barcode: sku.unit2_barcode || goods.unit2_barcode,
        supplier_name: goods.supplier_list[0]?.supplier_name ?? '',
      }
    })
  },
  goodsInfo: ({ item_id }, { shop }) => goodsRecord(shop, findGoods(shop, item_id)),
  skuDetail({ item_id, ...values }, { shop }) {
    const goods = findGoods(shop, item_id)
    const wanted = Object.entries(values).map(([key, value]) => [key.replace('sku_value', ''), String(value)])
    const sku = skusOf(goods).find((row) => wanted.every(([place, value]) => row[`mulspec${place}_value` as 'mulspec1_value'] === value))
    if (!sku) throw new Refusal('该规格不存在')
    const { purchase_price, unit1_price, unit2_price } = goods.sku_price_type === 1 ? sku : goods
    return { purchase_price, unit1_price, unit2_price }
  },
  upItem({ item_id, status }, call) {
    if (![1, 2].includes(status)) throw new Refusal('上下架状态不正确')
    findGoods(call.shop, item_id).status = status
    return done(status === 1 ? '上架成功' : '下架成功')
  },
  itemDelete({ item_id }, call) {
    const goods = findGoods(call.shop, item_id)
    const { shop } = call
    if (hasStock(shop, goods.sku)) throw new Refusal('该商品还有库存，不能删除')
    if (
      shop.orders.some(
        ({ status, lines }) => status > 0 && status < OrderStatus.completed && lines.some((line) => line.item_id === goods.item_id),
      )
    )
      throw new Refusal('该商品有未完成的订单，不能删除')
    // The record stays, because documents still refer to it.
    Object.assign(goods, { is_deleted: true, status: 2 })
    shop.specialPrices = shop.specialPrices.filter((row) => row.item_id !== goods.item_id)
    shop.shields = shop.shields.filter((row) => row.item_id !== goods.item_id)
    shop.bargains = shop.bargains.filter((row) => !goods.sku.some((sku) => sku.item_sku_id === row.item_sku_id))
    return null
  },
  itemCoding({ count }, { shop }) {
    if (!Number.isInteger(count) || count < 1 || count > 200) throw new Refusal('数量不正确')
    return newCodes(shop, count)
  },
  itemCreate(form, call) {
    writeGoods(form, call)
    return done('新增成功')
  },
  itemUpdate(form, call) {
    writeGoods(form, call, findGoods(call.shop, Number(form.item_id)))
    return done('编辑成功')
  },
  createSkuItem({ item_sn, purchase_price, uni1_price = '', uni2_price = '', sku_list, index, sku_current }) {
    if (sku_list.length > 3) throw new Refusal('最多三种规格')
    if (sku_list.some(({ name, attrs }) => !name || new Set(attrs).size < attrs.length)) throw new Refusal('规格值重复')
    // An attribute without values yet still takes up its position.
    const places = sku_list.map(({ attrs }, place) => (place === index && sku_current ? [sku_current] : attrs.length ? attrs : ['']))
    const rows = places.reduce<string[][]>((made, values) => made.flatMap((row) => values.map((value) => [...row, value])), [[]])
    return rows
      .filter((row) => row.some(Boolean))
      .map((row) => ({
        ...Object.fromEntries(row.map((value, place) => [`mulspec${place + 1}_value`, value])),
        sku_sn: [item_sn, ...row.flatMap((value, place) => (value ? [sku_list[place].attrs.indexOf(value) + 1] : []))].join('-'),
        purchase_price,
        unit1_price: uni1_price,
        unit2_price: uni2_price,
        barcode: '',
        thumb: '',
        del_status: 1,
      }))
  },
  editSku({ item_id, item_sku_id }, call) {
    checkSkuRemoval(call.shop, findGoods(call.shop, item_id), item_sku_id)
    return null
  },
  unitList: (_, { shop }) => ({ list: shop.units }),
  addUnit: ({ name, sort }, call) => units.add({ name, sort: Number(sort) }, call),

  itemCheckList(query, call) {
    const { shop } = call
    const unchecked = existingGoods(shop).filter((row) => row.check_status !== 1)
    const found = filterRows(unchecked, query, {
      search: matchesText,
      supplier_id: (row, id) => !id || row.supplier_list.some((supplier) => supplier.supplier_id === id),
      check_status: by('check_status'),
    })
    return page(found, query, (row) => ({ ...goodsRow(row), unit_name: row.unit_name, check_status: row.check_status as -1 | 2 }))
  },
  itemCheck({ item_id, check_status, refuse_reason }, call) {
    const waiting = item_id.map((id) => findGoods(call.shop, id))
    if (waiting.some((goods) => goods.check_status === 1)) throw new Refusal('该商品已审核')
    for (const goods of waiting) Object.assign(goods, { check_status: Number(check_status), refuse_reason })
    return done(check_status === '1' ? '审核成功' : '已拒绝')
  },
  itemShare({ item_id }, { shop }) {
    const { title, description, images } = findGoods(shop, item_id)
    return {
      title,
      desc: description || shop.info.shop_name,
      img_log: images[0] ?? '',
      image: shop.info.shop_logo,
      mini_wechat_id: 'gh_demo',
      mini_wechat_url: `packageSub/pages/goodsInfo/index?item_id=${item_id}`,
    }
  },

  itemRelated: (_, { shop }) => shop.goodsSettings,
  fieldItem: (_, { shop }) => shop.goodsFields,
  itemLabelList: (_, { shop }) => shop.labels,

  brandList: (_, { shop }) => ({ list: shop.brands }),
  createBrand: ({ name, sort }, call) => brands.add({ name, sort: Number(sort), is_show: 1 }, call),
  editBrand: (brand, call) => brands.edit({ ...brand, sort: Number(brand.sort) }, call),
  deleteBrand: brands.remove,

  categoryList: (_, { shop }) => treeOf(shop.categories, 'category_id'),
  createCategory(form, call) {
    call.shop.categories.push({ category_id: nextId(call.world), ...checkedCategory(form, call) })
    return null
  },
  editCategory(form, call) {
    const category = needRow(call.shop.categories, 'category_id', form.category_id, '该分类不存在')
    const below = withBelow(call.shop.categories, 'category_id', [category.category_id])
    if (below.includes(Number(form.parent_id))) throw new Refusal('不能移到自己的下级分类')
    const changed = checkedCategory(form, call)
    if (below.length > 1 && changed.category_level > category.category_level) throw new Refusal('分类最多三级')
    const shift = changed.category_level - category.category_level
    for (const row of call.shop.categories) if (below.includes(row.category_id)) row.category_level += shift
    Object.assign(category, changed)
    return null
  },
  deleteCategory({ category_id }, call) {
    const ids = withBelow(call.shop.categories, 'category_id', [Number(category_id)])
    needRow(call.shop.categories, 'category_id', category_id, '该分类不存在')
    if (ids.length > 1) throw new Refusal('请先删除下级分类')
    if (existingGoods(call.shop).some((row) => row.category_id === category_id)) throw new Refusal('该分类下还有商品，不能删除')
    call.shop.categories = call.shop.categories.filter((row) => row.category_id !== category_id)
    return null
  },
}

const READERS = ['item_list', 'item_show', 'item_check', 'add_item', 'edit_item', 'item_price_list']

export const goodsRoutes: ServerRoute[] = createRoutes(goodsApi, {
  unitList,
  itemRelated,
  fieldItem,
  itemLabelList,
  brandList,
  categoryList,
  ...withRight('item_list', { goodsList, itemShare }),
  ...withRight(['item_list', 'market_attract'], { itemSkuList }),
  // The goods of a retail store open on the same page, so the rights for stores are enough.
  ...withRight([...READERS, 'storeManage', 'storeGoods', 'correlationGoods'], { goodsInfo, skuDetail }),
  ...withRight(['add_item', 'edit_item'], { itemCoding, createSkuItem, addUnit }),
  ...withRight('add_item', { itemCreate }),
  ...withRight('edit_item', changes),
  ...withRight('item_check', { itemCheckList, itemCheck }),
  ...withRight('brand_list', { createBrand, editBrand, deleteBrand }),
  ...withRight('category_list', { createCategory, editCategory, deleteCategory }),
  ...bulkRoutes,
})

/** Returns unused goods codes. They follow the highest one in use. */
function newCodes({ goods }: Shop, count: number): string[] {
  const last = Math.max(0, ...goods.map((row) => Number(/^SP(\d+)$/.exec(row.item_sn)?.[1] ?? 0)))
  return Array.from({ length: count }, (_, index) => `SP${String(last + 1 + index).padStart(5, '0')}`)
}

function findGoods({ goods }: Shop, id: number): StoredGoods {
  const found = goods.find((row) => row.item_id === Number(id) && !row.is_deleted)
  if (!found) throw new Refusal('该商品不存在或已删除')
  return found
}

function checkName(others: { name: string }[], name: string, kind: string): void {
  if (!name.trim()) throw new Refusal(`请输入${kind}名称`)
  if (others.some((row) => row.name === name)) throw new Refusal(`该${kind}已存在`)
}

function checkedCategory({ parent_id, category_id, name, thumb }: CategoryForm, { shop }: Call) {
  const siblings = shop.categories.filter((row) => row.parent_id === Number(parent_id) && row.category_id !== category_id)
  checkName(siblings, name, '分类')
  const parent = shop.categories.find((row) => row.category_id === parent_id)
  if (parent_id && !parent) throw new Refusal('上级分类不存在')
  const category_level = (parent?.category_level ?? 0) + 1
  if (category_level > 3) throw new Refusal('分类最多三级')
  return { name, thumb, parent_id: Number(parent_id), category_level }
}

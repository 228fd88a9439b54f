import { money, sum, type Money } from '@/common/money'
import { pick } from '@/common/pick'
import { blankSupplier } from '@/features/supplier/supplier'
import * as supplierApi from '@/features/supplier/supplier.api'
import type { SupplierForm, SupplierGoods } from '@/features/supplier/supplier.api'
import { hashPassword } from '../customer/password'
import { inCategory, matchesText, skuName, skusOf } from '../goods/records'
import type { StoredGoods } from '../goods/tables'
import { balance } from '../ledger/money'
import { warehouseName } from '../names'
import { by, filterRows, search } from '../filters'
import { tableHandlers } from '../tableHandlers'
import {
  Answer,
  barePage,
  createRoutes,
  done,
  hasRight,
  page,
  Refusal,
  withRight,
  type Call,
  type Handlers,
  type ServerRoute,
} from '../handlers'
import { STOCK } from '../session/rights'
import type { Shop } from '../world'
import { endsOf, link, linkKey, linksOf, unlink, type Link } from './links'

/** Maximum number of suppliers per shop that may have a login. */
const MOST_JOINT = 5
const jointOf = ({ suppliers }: Shop) => suppliers.filter((row) => row.joint_status === 1)

const balanceOf = (shop: Shop, account: 'advance' | 'debt', id: number) => balance(shop, { account, partner: { kind: 'supplier', id } })
const templateName = ({ printTemplates }: Shop, id: number | '') => printTemplates.find((row) => row.print_template_id === id)?.name ?? ''

const suppliers = tableHandlers('suppliers', 'supplier_id', '供应商', {
  show: ({ password: _password, ...row }, { shop }) => ({
    ...row,
    warehouse_name: warehouseName(shop, row.warehouse_id),
    ship_print_template_name: templateName(shop, row.ship_print_template_id),
    stock_print_template_name: templateName(shop, row.stock_print_template_id),
    advance: balanceOf(shop, 'advance', row.supplier_id),
  }),
  check(row, { shop }) {
    if (!row.supplier_name.trim()) throw new Refusal('请输入供应商名称！')
    if (!row.contact_name.trim()) throw new Refusal('请输入联系人！')
    if (row.joint_status !== 1) return
    if (!row.user_name.trim()) throw new Refusal('请输入供应商登录账号')
    if (shop.suppliers.some((other) => other.supplier_id !== row.supplier_id && other.user_name === row.user_name))
      throw new Refusal('登录账号已存在')
    if (!row.password) throw new Refusal('请输入登录密码')
    if (!warehouseName(shop, row.warehouse_id)) throw new Refusal('请选择发货仓库')
    if (jointOf(shop).filter((other) => other.supplier_id !== row.supplier_id).length >= MOST_JOINT)
      throw new Refusal('联营供应商数量已达上限')
  },
})

const JOINT =
  /^(joint_status|user_name|password|delivery_mode|warehouse_id|item_purview|show_wholesaler_|edit_level_price|sorting_mode|supplier_sorting|\w+_template_id)/

/** Returns the fields that a form may write. Those of the joint operation require their own right. An empty password changes nothing. */
function written<F extends Partial<SupplierForm>>({ password, ...form }: F, call: Call) {
  const fields = { ...form, ...(password && { password: hashPassword(password) }) }
  // The form sends back everything that it was given, also calculated fields, which must not be stored.
  const own = { ...blankSupplier(), supplier_id: 0 }
  const mayWrite = (name: string) => name in own && (!JOINT.test(name) || hasRight(call, 'supplier_settings'))
  return Object.fromEntries(Object.entries(fields).filter(([name]) => mayWrite(name))) as Omit<F, 'password'>
}

function goodsRow(supplier_id: number, { goods, sku, price }: Omit<Link, 'price'> & { price?: Money }): SupplierGoods {
  const item_cost_price = money(goods.cost_price)
  const { item_sku_id, sku_sn } = sku
  return {
    item_id: goods.item_id,
    item_sku_id,
    item_title: goods.title,
    sku_sn,
    sku_name: skuName(sku),
    unit_name: goods.unit_name,
    images: goods.images.join(),
    item_cost_price,
    cost_price: price ?? item_cost_price,
    ...(price !== undefined && { supplier_item_id: linkKey(supplier_id, item_sku_id) }),
  }
}

const byGoods = (shop: Shop) => ({
  supplier_id: () => true,
  name: ({ goods }: { goods: StoredGoods }, text: string) => matchesText(goods, text),
  category_id: inCategory(shop),
})

function priceOf(text: string): Money {
  if (!(Number(text) >= 0)) throw new Refusal('请输入正确的价格')
  return money(text)
}

const ROW = ['supplier_id', 'supplier_name', 'contact_name', 'mobile', 'status', 'joint_status', 'is_default'] as const

const handlers: Handlers<typeof supplierApi> = {
  supplierList(query, { shop }) {
    const rows = filterRows(shop.suppliers, query, {
      name: search('supplier_name', 'contact_name', 'mobile'),
      status: (row, status) => Number(status) === -9 || row.status === Number(status),
      joint_status: by('joint_status'),
    })
    const { list } = page(rows, query, (row) => ({ ...pick(ROW, row), closing_balance: balanceOf(shop, 'debt', row.supplier_id) }))
    const joint = jointOf(shop).length
    return new Answer(
      { list },
      {
        count: {
          count: rows.length,
          shop_joint_supplier_count: MOST_JOINT,
          joint_supplier_count: joint,
          remain_count: MOST_JOINT - joint,
          total_advance: sum(rows, (row) => balanceOf(shop, 'advance', row.supplier_id)),
        },
      },
    )
  },
  getSupplierInfo: suppliers.info,
  addSupplier: (form, call) => suppliers.add({ ...blankSupplier(), ...written(form, call) }, call),
  editSupplier(form, call) {
    const reply = suppliers.edit(written(form, call), call)
    const { supplier_id, supplier_name, contact_name, mobile } = suppliers.find(call.shop, form.supplier_id)
    for (const row of call.shop.goods.flatMap((goods) => goods.supplier_list))
      if (row.supplier_id === supplier_id) Object.assign(row, { supplier_name, contact_name, mobile })
    return reply
  },

  supplierItemList(query, { shop }) {
    const supplier_id = Number(query.supplier_id)
    const found = filterRows(linksOf(shop, supplier_id), query, byGoods(shop))
    return new Answer({ list: page(found, query).list.map((row) => goodsRow(supplier_id, row)) }, { count: found.length })
  },
  supplierItemSkuList(query, { shop }) {
    const supplier_id = Number(query.supplier_id)
    const prices = new Map(linksOf(shop, supplier_id).map(({ sku, price }) => [sku.item_sku_id, price]))
    const all = shop.goods.flatMap((goods) => skusOf(goods).map((sku) => ({ goods, sku, price: prices.get(sku.item_sku_id) })))
    const found = filterRows(all, query, { ...byGoods(shop), brand_id: ({ goods }, id) => !Number(id) || goods.brand_id === Number(id) })
    return barePage(found, query, (row) => goodsRow(supplier_id, row))
  },
  addSupperItem({ supplier_id, item_info }, { shop }) {
    const supplier = suppliers.find(shop, supplier_id)
    const prices = item_info.map((row) => priceOf(row.price))
    item_info.forEach(({ item_sku_id }, index) => link(shop, supplier, item_sku_id, prices[index]))
    return new Answer(
      item_info.map(({ item_sku_id }, index) => ({
        item_sku_id,
        supplier_item_id: linkKey(supplier_id, item_sku_id),
        price: prices[index],
      })),
      { msg: '关联成功' },
    )
  },
  supplierPrice({ supplier_item_id, price: text }, { shop }) {
    const { supplier_id, item_sku_id } = endsOf(supplier_item_id)
    const price = priceOf(text)
    link(shop, suppliers.find(shop, supplier_id), item_sku_id, price)
    return new Answer({ price }, { msg: '修改成功' })
  },
  cancelSupperItemById({ supplier_item_id }, { shop }) {
    const { supplier_id, item_sku_id } = endsOf(supplier_item_id)
    unlink(shop, suppliers.find(shop, supplier_id), item_sku_id)
    return done('取消成功')
  },
  addSupperItemAll({ supplier_id }, { shop }) {
    const supplier = suppliers.find(shop, supplier_id)
    const linked = new Set(linksOf(shop, supplier_id).map(({ sku }) => sku.item_sku_id))
    for (const goods of shop.goods)
      for (const { item_sku_id } of skusOf(goods)) if (!linked.has(item_sku_id)) link(shop, supplier, item_sku_id, money(goods.cost_price))
    return done('关联成功')
  },
  cancelSupperItemAll({ supplier_id }, { shop }) {
    for (const goods of shop.goods) goods.supplier_list = goods.supplier_list.filter((row) => row.supplier_id !== Number(supplier_id))
    return done('取消成功')
  },
}

const { supplierList, getSupplierInfo, ...others } = handlers
export const supplierRoutes: ServerRoute[] = createRoutes(supplierApi, {
  supplierList,
  ...withRight(['stock_supplier', 'fund_supplier_capital', 'fund_payment_orders', 'fund_payment_purchase', ...STOCK], { getSupplierInfo }),
  ...withRight('stock_supplier', others),
})

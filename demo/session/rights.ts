import type { MenuNode } from '@/features/session/session'

/** The tree of rights: tag, name and the tags beneath. */
const TREE: [string, string, [string, string][]][] = [
  [
    'order',
    '订单',
    [
      ['add_order', '新增销售单'],
      ['order_list', '订单管理'],
      ['return_order', '退货管理'],
      ['add_return_order', '新增退单'],
      ['invoice_manage_list', '发货单'],
      ['invoice_manage_count', '发货统计'],
      ['verification_center', '核销中心'],
      ['putoutsummary', '订单汇总'],
    ],
  ],
  [
    'wholesaler',
    '客户',
    [
      ['create_wholesaler', '新增客户'],
      ['wholesaler_list', '客户管理'],
      ['wholesaler_register', '客户审核'],
      ['follow_up_record', '跟进记录'],
      ['follow_up_duty', '跟进任务'],
      ['follow_up_daily', '跟进日报'],
      ['visiting_track', '拜访轨迹'],
      ['client_distribution', '客户分布'],
      ['follow_up_setting', '跟进设置'],
      ['follow_up_add', '新增跟进任务'],
      ['follow_up_record_add', '新增跟进记录'],
    ],
  ],
  [
    'item',
    '商品',
    [
      ['add_item', '新增商品'],
      ['item_list', '商品管理'],
      ['item_shield', '商品屏蔽'],
      ['item_price_list', '商品价格'],
      ['brand_list', '品牌管理'],
      ['category_list', '分类管理'],
      ['item_check', '商品审核'],
      ['item_show', '商品详情'],
      ['edit_item', '编辑商品'],
    ],
  ],
  [
    'stock',
    '库存',
    [
      ['stock_supplier', '供应商'],
      ['procurement_list', '采购单'],
      ['add_procurement', '新增采购单'],
      ['purchase_return_list', '采购退货'],
      ['add_purchase_return', '新增采购退货'],
      ['stock_putinstorage', '入库管理'],
      ['add_putinstorage', '新增入库'],
      ['stock_putoutstorage', '出库管理'],
      ['add_putoutstorage', '新增出库'],
      ['stock_inventory', '库存现状'],
      ['stock_check', '库存盘点'],
      ['inventory_batch', '批次库存'],
      ['stock_allot', '调拨管理'],
      ['stock_warehouse', '仓库管理'],
      ['add_warehouse', '新增仓库'],
      ['stock_replenish', '智能补货单'],
    ],
  ],
  [
    'finance',
    '资金',
    [
      ['fund_customer_capital', '客户资金'],
      ['fund_supplier_capital', '供应商资金'],
      ['integral_manage', '客户积分'],
      ['fund_gathering_receipt', '收款单'],
      ['fund_payment_orders', '付款单'],
      ['fund_gathering', '订单应收款'],
      ['fund_customer_payment_details', '客户对账单'],
      ['fund_payment_purchase', '采购应付款'],
    ],
  ],
  [
    'statement',
    '报表',
    [
      ['pull_market_static', '员工拉新统计'],
      ['customer_alerts', '客户预警'],
      ['set_warning_rule', '预警指标设置'],
      ['order_statistics', '订单分析'],
      ['sales_statistics', '毛利分析'],
      ['item_statistics', '商品销售分析'],
      ['customer_statistics', '客户分析'],
      ['warehouse_statistics', '仓库毛利'],
      ['business_statistics', '业务员业绩'],
      ['business_performance_statistics', '业务员绩效'],
    ],
  ],
  ['market', '营销', [['market_attract', '拉新活动']]],
  [
    'retail',
    '门店',
    [
      ['storeManage', '门店管理'],
      ['addStore', '新增门店'],
      ['editStore', '编辑门店'],
      ['correlationGoods', '关联商品'],
      ['storeGoods', '门店商品'],
      ['storeOrder', '订单列表'],
      ['storeRefund', '退单列表'],
      ['storeAdministrator', '门店管理员'],
      ['storeDemandGoods', '门店要货'],
      ['retailDeliveryFreight', '运费统计'],
      ['retailSalesGrossProfit', '销售毛利'],
      ['retailOrder', '订单统计'],
      ['retailGoods', '商品统计'],
    ],
  ],
  [
    'fresh',
    '分拣',
    [
      ['fresh_goods_sorting', '商品分拣'],
      ['fresh_sorting_statistics', '分拣统计'],
    ],
  ],
  [
    'system',
    '系统',
    [
      ['system_worker', '员工管理'],
      ['warning_notice', '预警通知设置'],
      ['system_salesman', '业务员管理'],
      ['supplier_settings', '订单拆分设置'],
    ],
  ],
]

export const FOLLOW_UPS = ['follow_up_record', 'follow_up_duty', 'follow_up_daily', 'follow_up_add', 'follow_up_record_add']

/** Each of these rights allows reading customers, orders, returns and visits, because their pages link to each other. */
export const SALES = [
  'add_order',
  'order_list',
  'return_order',
  'add_return_order',
  'invoice_manage_list',
  'create_wholesaler',
  'wholesaler_list',
  ...FOLLOW_UPS,
  'client_distribution',
  'customer_alerts',
  'fund_gathering',
  'fund_gathering_receipt',
  'fund_customer_payment_details',
]

/** Rights to the documents whose goods are picked from stock or from a supplier's goods. Each of them allows reading these lists. */
export const STOCK = [
  'procurement_list',
  'add_procurement',
  'purchase_return_list',
  'add_purchase_return',
  'stock_putinstorage',
  'add_putinstorage',
  'stock_putoutstorage',
  'add_putoutstorage',
  'stock_inventory',
  'stock_check',
  'inventory_batch',
  'stock_allot',
  'stock_replenish',
  'storeDemandGoods',
]

/**
 * Rights that allow reading the documents of goods that came in (`PUTIN`) or went out (`PUTOUT`). The right to the stock page is
 * in both lists, because the page links to these documents.
 */
export const PUTIN = ['stock_putinstorage', 'stock_inventory']
export const PUTOUT = ['stock_putoutstorage', 'stock_inventory']

/** Each of these rights allows reading purchases and purchase returns, because their pages link to each other. */
export const PURCHASES = ['procurement_list', 'purchase_return_list']

export const GROUPS = [
  'order_related',
  'customer_related',
  'goods_related',
  'stock_related',
  'finance_related',
  'statement_related',
  'market_related',
  'retail_related',
  'fresh_set',
]
/** The cards of the first tab. */
export const CARDS = ['today_overview', 'business_data', 'order_data', 'gross_data', 'month_finances', 'month_sales', 'week_customers']
export const TODOS = ['order_item', 'customer_item', 'stock_item']

export const allTags = (): string[] => TREE.flatMap(([tag, , children]) => [tag, ...children.map(([child]) => child)])

/** Returns the part of the tree that these tags allow. Each entry comes with the group that it belongs to. */
export function menuOf(tags: string[]): MenuNode[] {
  let id = 0
  const node = (purview_tag: string, name: string, parent_id: number): MenuNode => ({
    purview_tag,
    admin_menu_id: ++id,
    icon: '',
    is_show: 1,
    name,
    parent_id,
  })
  return TREE.flatMap(([tag, name, children]) => {
    const branch = node(tag, name, 0)
    branch.children = children
      .map(([child, text]) => node(child, text, branch.admin_menu_id))
      .filter((row) => tags.includes(row.purview_tag))
    return branch.children.length || tags.includes(tag) ? [branch] : []
  })
}

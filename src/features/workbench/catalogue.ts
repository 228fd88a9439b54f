import type { RouteFor } from '@/kit/routes'

/** An entry of the workbench, with the page that it opens and the right that is required to see it. */
export interface MenuEntry {
  text: string
  purview_tag: string
  url: RouteFor<{}>
  /** icon and its colour */
  icon: string
  /** The workbench shows the entry only if the shop splits orders. The search finds it anyway. */
  permission?: 'order_split_status'
}

const app = (text: string, purview_tag: string, url: RouteFor<{}>, icon: string, more: Partial<MenuEntry> = {}): MenuEntry => ({
  text,
  purview_tag,
  url,
  icon,
  ...more,
})

const appOrderList = [
  app('新增销售单', 'add_order', 'pages/order/order-add/index', 'icon-file-add-fill text-brand'),
  app('订单管理', 'order_list', 'pages/order/order/index', 'icon-file-list-3-fill text-ok'),
  app('退货管理', 'return_order', 'pages/chargeback/chargeback/index', 'icon-arrow-go-back-fill text-warn'),
  app('新增退单', 'add_return_order', 'pages/chargeback/chargeback-add/index', 'icon-file-reduce-fill text-money'),
  app('发货单', 'invoice_manage_list', 'pages/invoiceShip/invoice/index', 'icon-truck-fill text-brand', {
    permission: 'order_split_status',
  }),
  app('草稿箱', 'add_order', 'pages/order/order-draft/index', 'icon-draft-fill text-ok'),
  app('发货统计', 'invoice_manage_count', 'pages/order/shipping-statistics/index', 'icon-bar-chart-box-fill text-warn'),
  app('核销中心', 'verification_center', 'pages/order/write-off/index', 'icon-qr-scan-2-fill text-money'),
  app('订单汇总', 'putoutsummary', 'pages/order/order-putout-summary/index', 'icon-pie-chart-2-fill text-brand'),
]

const appCustomerList = [
  app('新增客户', 'create_wholesaler', 'pages/customer/customer-add/index', 'icon-user-add-fill text-brand'),
  app('客户管理', 'wholesaler_list', 'pages/customer/customer/index', 'icon-group-fill text-ok'),
  app('客户审核', 'wholesaler_register', 'pages/customer/customer-audit/index', 'icon-user-follow-fill text-warn'),
  app('跟进记录', 'follow_up_record', 'pages/customer/followUpRecord/index', 'icon-chat-history-fill text-brand'),
  app('跟进任务', 'follow_up_duty', 'pages/customer/followUpDuty/index', 'icon-calendar-todo-fill text-money'),
  app('跟进日报', 'follow_up_daily', 'pages/customer/followUpDaily/index', 'icon-booklet-fill text-ok'),
  app('拜访轨迹', 'visiting_track', 'pages/customer/visitingTrack/index', 'icon-route-fill text-brand'),
  app('客户分布', 'client_distribution', 'pages/customer/clientDistribution/index', 'icon-map-pin-2-fill text-money'),
  app('跟进设置', 'follow_up_setting', 'pages/customer/followUpSetting/index', 'icon-user-settings-fill text-warn'),
]

const appGoodsList = [
  app('新增商品', 'add_item', 'pages/goods/goods-add/index', 'icon-add-box-fill text-brand'),
  app('商品管理', 'item_list', 'pages/goods/goods/index', 'icon-shopping-bag-3-fill text-ok'),
  app('商品屏蔽', 'item_shield', 'pages/goods/goods-shield/index', 'icon-eye-off-fill text-warn'),
  app('商品价格', 'item_price_list', 'pages/goods/goods-price-manage/index', 'icon-price-tag-3-fill text-money'),
  app('品牌管理', 'brand_list', 'pages/goods/goods-brand/index', 'icon-medal-fill text-brand'),
  app('分类管理', 'category_list', 'pages/goods/goods-category/index', 'icon-apps-fill text-ok'),
  app('商品审核', 'item_check', 'pages/goods/goods-check/index', 'icon-shield-check-fill text-warn'),
]

const appStockList = [
  app('供应商', 'stock_supplier', 'pages/stock/stock-supplier/index', 'icon-shake-hands-fill text-brand'),
  app('采购单', 'procurement_list', 'pages/stock/procurement-list/index', 'icon-shopping-cart-2-fill text-ok'),
  app('新增采购单', 'add_procurement', 'pages/stock/procurement-list/procurement-add/index', 'icon-file-add-fill text-brand'),
  app('采购退货', 'purchase_return_list', 'pages/stock/purchase-return-list/index', 'icon-arrow-go-back-fill text-warn'),
  app(
    '新增采购退货',
    'add_purchase_return',
    'pages/stock/purchase-return-list/purchase-return-add/index',
    'icon-file-reduce-fill text-money',
  ),
  app('入库管理', 'stock_putinstorage', 'pages/stock/stock-putin/putin-index/index', 'icon-inbox-archive-fill text-ok'),
  app('新增入库', 'add_putinstorage', 'pages/stock/stock-putin/putin-add/index', 'icon-login-box-fill text-brand'),
  app('入库草稿箱', 'add_putinstorage', 'pages/stock/drafts/in-stock-draft/index', 'icon-draft-fill text-ok'),
  app('出库管理', 'stock_putoutstorage', 'pages/stock/stock-putout/putout-index/index', 'icon-inbox-unarchive-fill text-warn'),
  app('新增出库', 'add_putoutstorage', 'pages/stock/stock-putout/putout-add/index', 'icon-logout-box-r-fill text-brand'),
  app('出库草稿箱', 'add_putoutstorage', 'pages/stock/drafts/out-stock-draft/index', 'icon-draft-fill text-warn'),
  app('库存现状', 'stock_inventory', 'pages/stock/stock-inventory/index', 'icon-stack-fill text-ok'),
  app('库存盘点', 'stock_check', 'pages/stock/stock-check/index', 'icon-survey-fill text-brand'),
  app('批次库存', 'inventory_batch', 'pages/stock/inventory-batch/index', 'icon-barcode-box-fill text-money'),
  app('调拨管理', 'stock_allot', 'pages/stock/stock-allot/index', 'icon-swap-box-fill text-warn'),
  app('仓库管理', 'stock_warehouse', 'pages/stock/warehouse/index', 'icon-home-gear-fill text-brand'),
  app('智能补货单', 'stock_replenish', 'pages/stock/stock-replenish/index', 'icon-magic-fill text-ok'),
]

const appFinanceList = [
  app('客户资金', 'fund_customer_capital', 'pages/finance/fundCustomerCapital/index', 'icon-wallet-3-fill text-brand'),
  app('供应商资金', 'fund_supplier_capital', 'pages/finance/fundSupplierCapital/index', 'icon-bank-card-fill text-ok'),
  app('客户积分', 'integral_manage', 'pages/finance/integral/index', 'icon-copper-coin-fill text-warn'),
  app('收款单', 'fund_gathering_receipt', 'pages/finance/fundGatheringReceipt/index', 'icon-money-cny-box-fill text-money'),
  app('付款单', 'fund_payment_orders', 'pages/finance/fundPaymentOrders/index', 'icon-refund-2-fill text-brand'),
  app('订单应收款', 'fund_gathering', 'pages/finance/fundGathering/index', 'icon-hand-coin-fill text-ok'),
  app('客户对账单', 'fund_customer_payment_details', 'pages/finance/fundCustomerPayment/index', 'icon-bill-fill text-warn'),
  app('采购应付款', 'fund_payment_purchase', 'pages/finance/fundPaymentPurchase/index', 'icon-secure-payment-fill text-money'),
]

const appStatementList = [
  app('员工拉新统计', 'pull_market_static', 'pages/statistics/pull_market/index', 'icon-user-star-fill text-brand'),
  app('客户预警', 'customer_alerts', 'pages/statistics/customer_alerts/index', 'icon-alarm-warning-fill text-money'),
  app('订单分析', 'order_statistics', 'pages/home/home/order-data', 'icon-file-chart-fill text-ok'),
  app('毛利分析', 'sales_statistics', 'pages/home/home/gross-profit', 'icon-funds-box-fill text-warn'),
  app('财务分析', 'fund_gathering', 'pages/home/home/financial-data', 'icon-exchange-funds-fill text-brand'),
  app('商品销售分析', 'item_statistics', 'pages/home/home/goods-data', 'icon-shopping-basket-2-fill text-ok'),
  app('客户分析', 'customer_statistics', 'pages/home/home/customers-data', 'icon-contacts-book-3-fill text-warn'),
  app('仓库毛利', 'warehouse_statistics', 'pages/statistics/warehouse/index', 'icon-store-3-fill text-money'),
  app('业务员业绩', 'business_statistics', 'pages/statistics/manage_search/index', 'icon-trophy-fill text-brand'),
  app('业务员绩效', 'business_performance_statistics', 'pages/statistics/performance_statistics/index', 'icon-award-fill text-ok'),
]

const appMarketList = [app('拉新活动', 'market_attract', 'pages/market/attract/index', 'icon-gift-2-fill text-money')]

const appRetailList = [
  app('门店管理', 'storeManage', 'pages/shop/shop-list/index', 'icon-store-2-fill text-brand'),
  app('门店商品', 'storeGoods', 'pages/shop/shop-goods/index', 'icon-shopping-bag-4-fill text-ok'),
  app('订单列表', 'storeOrder', 'pages/shop/order/index', 'icon-file-list-2-fill text-warn'),
  app('退单列表', 'storeRefund', 'pages/shop/return-order/index', 'icon-arrow-go-back-fill text-money'),
  app('门店管理员', 'storeAdministrator', 'pages/shop/shop-admin/index', 'icon-shield-user-fill text-brand'),
  app('门店要货', 'storeDemandGoods', 'pages/shop/requisition/index', 'icon-hand-heart-fill text-ok'),
  app('运费统计', 'retailDeliveryFreight', 'pages/shop/freight-statistics/index', 'icon-truck-fill text-warn'),
  app('销售毛利', 'retailSalesGrossProfit', 'pages/shop/sales-grossProfit/index', 'icon-funds-box-fill text-money'),
  app('订单统计', 'retailOrder', 'pages/shop/order-statistics/index', 'icon-file-chart-fill text-brand'),
  app('商品统计', 'retailGoods', 'pages/shop/goods-statistics/index', 'icon-pie-chart-2-fill text-ok'),
]

const appSortingList = [
  app('商品分拣', 'fresh_goods_sorting', 'pages/sorting/goodsSorting/index', 'icon-scales-3-fill text-ok'),
  app('分拣统计', 'fresh_sorting_statistics', 'pages/sorting/sortingStatistics/index', 'icon-bar-chart-box-fill text-brand'),
]

/** Shown with the goods entries, but the search doesn't find it. */
const labelPrinting = app('条码打印', 'item_list', 'pages/goods/goods-label-print/index', 'icon-printer-fill text-brand')

export interface MenuGroup {
  title: string
  /** the tag in the role's `home_data` that shows the group */
  tag: string
  list: MenuEntry[]
  unlisted?: MenuEntry[]
}

export const groups: MenuGroup[] = [
  { title: '订单相关', tag: 'order_related', list: appOrderList },
  { title: '客户相关', tag: 'customer_related', list: appCustomerList },
  { title: '商品相关', tag: 'goods_related', list: appGoodsList, unlisted: [labelPrinting] },
  { title: '库存相关', tag: 'stock_related', list: appStockList },
  { title: '资金相关', tag: 'finance_related', list: appFinanceList },
  { title: '报表相关', tag: 'statement_related', list: appStatementList },
  { title: '营销相关', tag: 'market_related', list: appMarketList },
  { title: '门店', tag: 'retail_related', list: appRetailList },
  { title: '分拣相关', tag: 'fresh_set', list: appSortingList },
]

import type { Query } from '@/kit/pages'
import type { Pages, Route } from '@/kit/routes'
import { FOLLOW_UPS, mayDo, SHIPPING, type Rights } from './rights'

const SORTING = ['fresh_goods_sorting', 'fresh_sorting_statistics']

/**
 * The rights that are required to save a form. They are checked when its page is opened, so that nobody fills in a form that the
 * server will refuse. Not listed here: new documents, whose right is `entry.right` of their kind, and pages that also show data,
 * which check the right when the user starts a change.
 */
export const formRights: { [R in Route]?: Rights | ((query: Partial<Pages[R]>) => Rights | undefined) } = {
  // A new document, but listed here because the app's shortcut on the phone's home screen opens the page directly.
  'pages/order/order-add/index': 'add_order',
  'pages/order/order-intelligent/index': 'add_order',
  'pages/order/order-detail/order-goods-edit': 'order_list',
  'pages/order/order-field-edit/index': ({ order_id }) => (order_id ? 'order_list' : undefined),
  'pages/order/order-collection-add/index': 'order_list',
  'pages/commonPage/selectOrderSplit/editSplitValue': SHIPPING,
  'pages/order/order-delivery-add/index': SHIPPING,
  'pages/order/order-delivery-edit/index': SHIPPING,
  'pages/invoiceShip/invoice-delivery-add/index': SHIPPING,
  'pages/invoiceShip/invoice-delivery-edit/index': SHIPPING,

  'pages/chargeback/chargeback-goods-edit/index': ({ return_order_id }) => (return_order_id ? 'return_order' : undefined),
  'pages/chargeback/chargeback-collection-add/index': 'return_order',

  'pages/customer/customer-add/index': ({ id }) => (id ? ['create_wholesaler', 'wholesaler_list'] : 'create_wholesaler'),
  'pages/customer/customer-detail/select-commodities': 'wholesaler_list',
  'pages/customer/customer-detail/select-supplier': 'wholesaler_list',
  'pages/customer/followUpRecord/detail': ({ type }) => (type === 'edit' ? undefined : ['follow_up_record_add', 'follow_up_duty']),
  'pages/customer/followUpProgramme/index': 'follow_up_add',
  'pages/customer/followUpProgramme/edit': ['follow_up_duty', 'follow_up_add'],
  'pages/customer/customer_visit/add/index': FOLLOW_UPS,
  'pages/customer/followUpSetting/index': 'follow_up_setting',

  'pages/goods/goods-add/index': 'add_item',
  'pages/goods/goods-edit/index': 'edit_item',
  'pages/goods/select-supplier/index': 'edit_item',
  'pages/goods/goods-price-manage/batch-formula-edit-price/index': 'item_price_list',
  'pages/goods/select-unit/index': ['add_item', 'edit_item'],

  'pages/stock/procurement-list/procurement-detail/edit': 'procurement_list',
  'pages/stock/procurement-list/procurement-detail/addpay': 'procurement_list',
  'pages/stock/procurement-list/procurement-detail/expenseAllocation': 'procurement_list',
  'pages/stock/purchase-return-list/purchase-return-detail/edit': 'purchase_return_list',
  'pages/stock/purchase-return-list/purchase-return-detail/addPay': 'purchase_return_list',
  'pages/stock/stock-putin/putin-goods-edit/index': 'stock_putinstorage',
  'pages/stock/stock-putout/putout-goods-edit/index': 'stock_putoutstorage',
  'pages/stock/stock-supplier/supplier-add-or-edit/index': 'stock_supplier',
  'pages/stock/warehouse/warehouse-add': ({ warehouse_id }) => (warehouse_id ? 'stock_warehouse' : 'add_warehouse'),

  'pages/finance/fundGathering/add': ['fund_gathering_receipt', 'fund_gathering', 'order_list'],
  'pages/finance/fundGatheringReceipt/add': ['fund_gathering_receipt', 'fund_gathering', 'order_list'],
  'pages/finance/fundPaymentOrders/add': ['fund_payment_orders', 'fund_payment_purchase', 'procurement_list'],
  'pages/finance/integral/integralEdit': 'integral_manage',

  'pages/shop/shop-list/shop-add/index': ({ retail_store_id }) => (retail_store_id ? 'editStore' : 'addStore'),
  'pages/shop/components/selectGoods': ({ retail_store_id }) => (retail_store_id ? 'correlationGoods' : 'storeGoods'),
  'pages/statistics/customer_alerts/alerts_set': 'set_warning_rule',
  'pages/system/system_worker/add/index': 'system_worker',
  'pages/system/system-salesman/index': 'system_salesman',
  'pages/sorting/labelPrintSeting/index': SORTING,
  'pages/sorting/labelPrintSeting/info': SORTING,
  'pages/sorting/shareUnSortingGoods/index': SORTING,
}

export function mayOpen(route: Route, query: Query): boolean {
  const given = formRights[route] as Rights | ((query: Query) => Rights | undefined) | undefined
  const rights = typeof given === 'function' ? given(query) : given
  return !rights || mayDo(rights)
}

import type { Money } from './common/money'
import type { AlertKey } from './features/alerts/alerts'
import type { CustomerLevel, CustomerSupplier } from './features/customer/customer'
import type { FieldValues, SentFieldValues } from './features/fields/field'
import type { OwedDocument } from './features/finance/bills/owed'
import type { GoodsForm } from './features/goods/form/form'
import type { UnitField } from './features/goods/form/units'
import type { CampaignGoods } from './features/market/market.api'
import type { SummaryQuery, SummedGoods } from './features/order/order-putout-summary.api'
import type { OrderStart } from './features/order/order.store'
import type { Carry } from './features/place/place'
import type { PriceRecord } from './features/price/price'
import type { PreviewQuery } from './features/print/job'
import type { Cost } from './features/purchase/costs'
import type { PutInQuery } from './features/purchase/usePutIn'
import type { ServedArea } from './features/retail/delivery'
import type { GoodsProfitQuery, SoldItemQuery, StoreProfitQuery } from './features/retail/retailStatistics.api'
import type { StoreDelivery } from './features/retail/retailStore.api'
import type { EditedStore } from './features/retail/storeForm'
import type { ShieldedCustomer } from './features/shield/shield'
import type { ShipStatsQuery } from './features/shipping/shipping.api'
import type { LabelField, LabelSettings } from './features/sorting/labelConfig'
import type { LineQuery, SortingFigures, SortingQuery, StatisticsQuery } from './features/sorting/sorting.api'
import type { SplitMark } from './features/split/order_split_settings.api'
import type { CustomerSalesQuery, GoodsBuyersQuery } from './features/statistics/data.api'
import type { WarehouseQuery } from './features/statistics/statistics.api'
import type { StockLevel, Warehouse } from './features/stock/stock.api'
import type { PlannedCustomer } from './features/visit/plan'
import type { VisitPageQuery } from './features/visit/visitForm'
import type { Cycle } from './features/visit/visit.api'

/**
 * The page table: the query of each page by its route, which is the path of its file below `src`. Opening a page that isn't
 * listed, or with another query, doesn't compile.
 */
declare module './kit/routes' {
  interface Pages {
    'pages/commonPage/middle-ware/index': {}
    'pages/commonPage/scan/scan-goods-add/index': { type: 'GoodsList' | 'GiftsList' }
    'pages/commonPage/selectManage/index': { type?: string; manageType?: number }
    'pages/commonPage/selectCustomer/index': {}
    'pages/commonPage/selectAccount/index': {}
    'pages/commonPage/barcode-print/index': { id: number | string; type: number; customizeNumber?: number }
    'pages/commonPage/selectOrderSplit/index': {
      type: number
      joint_status?: 1 | -1
      /** Inner nodes of the tree can be chosen, too. */ inner?: boolean
    }
    'pages/commonPage/selectOrderSplit/editSplitValue': Partial<SplitMark> & { order_item_id?: number }
    'pages/home/home/index': {}
    'pages/home/search/index': {}
    'pages/home/home/privacy-policy': {}
    'pages/home/home/user-agreement': {}
    'pages/home/home/order-data': {}
    'pages/home/home/gross-profit': {}
    'pages/home/home/financial-data': {}
    'pages/home/home/goods-data': {}
    'pages/home/home/customers-data': {}
    'pages/home/home/customer-info': CustomerSalesQuery & { wholesaler_id: number }
    'pages/home/home/current-month-achievement': {}
    'pages/home/home/current-month-performance': {}
    'pages/home/home/current-month-attract': {}
    'pages/home/home/attract-rule': {}
    'pages/home/home/account': {}
    'pages/home/notice/index': {}
    'pages/home/blue-tooth/index': { type?: number }
    'pages/home/notice/notice-detail': { id: number }
    'pages/home/shop-info/index': {}
    'pages/home/invite-friends/index': {}
    'pages/home/business-hours/index': {}
    'pages/home/edit-password/index': {}
    'pages/home/home/goods-info': GoodsBuyersQuery
    'pages/order/order/index': { status?: number; finance_status?: number; key_word?: string }
    'pages/order/order-add/index': { draft?: number; keepPrice?: number; returnsToPrevious?: 1 }
    'pages/order/order-draft/index': {}
    'pages/order/order-draft/detail': { created: number }
    'pages/order/shipping-statistics/index': {}
    'pages/order/shipping-statistics/details': ShipStatsQuery & { item_sku_id: number; goodsName: string; goodsSku: string }
    'pages/order/order-intelligent/index': { wholesaler_id: number }
    'pages/order/order-history/index': { id: number }
    'pages/order/order-history/detail': { order_id: number; order_sn: string; created: string; price: string }
    'pages/order/order-summary/index': { wholesaler_id: number; reduction_money: number | Money; returnsToPrevious?: 1 }
    'pages/order/order-operating/index': { id: number; isShop?: boolean }
    'pages/order/order-voucher/index': { id: number; isShop?: boolean; shopOrder?: string }
    'pages/order/order-voucher/consignees': { id: number; isShop?: boolean }
    'pages/order/order-remark/index': { id: number; shopOrder?: string }
    'pages/order/order-collection/index': { id: number; isNoShop?: boolean }
    'pages/order/order-logistics/index': { order_sn: string }
    'pages/order/order-logistics-detail/index': { stock_sn: string; company_sn: string; express_sn: string }
    'pages/order/order-bill-log/index': { id: number; returnsToPrevious?: 1 }
    'pages/order/order-logistics-map/index': { delivery_task_id: number }
    'pages/order/order-collection-add/index': { id: number }
    'pages/order/order-field-edit/index': {
      order_id?: number
      item_sku_id?: number | ''
      params?: FieldValues
      type: 'order' | 'orderItem'
      title: string
    }
    'pages/order/order-field-show/index': { params?: SentFieldValues; type: 'order' | 'orderItem'; title: string }
    'pages/order/order-putout-summary/index': {}
    'pages/order/order-putout-summary/detail': SummaryQuery &
      Pick<SummedGoods, 'item_sku_id' | 'title' | 'sku_sn' | 'barcode' | 'sku_name' | 'unit_name'>
    'pages/order/write-off/index': {}
    'pages/order/write-off/write': { orderId: number; orderSn: string }
    'pages/order/order-detail/index': { id: number; returnsToPrevious?: 1 }
    'pages/order/order-print/index': { order_id: number }
    'pages/order/order-address/index': { wholesaler_id: number; address_id?: number; type?: string }
    'pages/order/order-add/order-goods-edit': { wholesaler_id: number; isGift: 0 | 1 }
    'pages/order/order-detail/order-goods-edit': { order_id: number }
    'pages/order/order-goods-add/index': { isGift?: 0 | 1; isBargain?: 1 }
    'pages/order/order-delivery/index': { id: number }
    'pages/order/order-delivery-add/index': { order_id: number; order_ship_id?: number }
    'pages/order/order-delivery-edit/index': { order_ship_logistics_id: number }
    'pages/order/order-customer-select/index': { copy?: Pick<OrderStart, 'goods' | 'gifts' | 'creator'> }
    'pages/application/application/index': {}
    'pages/customer/customer/index': { status?: number; code?: 'finance_period' | 'credit_money' }
    'pages/customer/customer_visit/main/index': { pageType: string }
    'pages/customer/customer_visit/add/index': { pageType: string }
    'pages/customer/customer_visit/add/map': { pageType: 'add' | 'info'; longitude?: number | ''; latitude?: number | '' }
    'pages/customer/customer_visit/info/index': { pageType: string; visit_id: number }
    'pages/customer/select-manage/index': { type: 'manage' | 'recommend'; id?: number }
    'pages/customer/select-customer/index': {}
    'pages/customer/customer-pos/index': { latitude: number | ''; longitude: number | ''; name: string; address: string; mobile: string }
    'pages/customer/followUpRecord/index': {}
    'pages/customer/followUpCustomerSelect/index': {
      selectType: 'radio' | 'check'
      task_type?: number | string
      manage_id?: number | ''
      customers?: PlannedCustomer[]
    }
    'pages/customer/followUpProgramme/index': { task_type: number | string; wholesaler_id?: number | PlannedCustomer[] }
    'pages/customer/followUpProgramme/edit': { visit_task_id: number }
    'pages/customer/followUpRecord/detail': VisitPageQuery
    'pages/customer/followUpDuty/index': {}
    'pages/customer/followUpDaily/index': {}
    'pages/customer/visitingCycle/index': Cycle
    'pages/customer/visitingTrack/index': { manage_id?: number | ''; manage_name?: string; visit_date?: string }
    'pages/customer/clientDistribution/index': {}
    'pages/customer/followUpSetting/index': {}
    'pages/customer/customer-detail/index': { id: number; activeCurrent?: number }
    'pages/customer/customer-detail/select-commodities': { wholesalerId: number; is_wholesaler_supplier?: number }
    'pages/customer/customer-detail/select-supplier': { suppliers?: CustomerSupplier[]; wholesaler_supplier_id?: number }
    'pages/customer/customer-quotation-order/index': { wholesaler_id: number }
    'pages/customer/customer-add/index': { id?: number }
    'pages/customer/customer-add/choose-area': { type: 'area' | 'department' }
    'pages/customer/customer-smart-identify/index': {}
    'pages/customer/customer-audit/index': {}
    'pages/customer/customer-register/index': { id: number }
    'pages/customer/customer-payee/index': {}
    'pages/goods/goods/index': {}
    'pages/goods/goods-add/index': { id?: number }
    'pages/goods/goods-edit/index': { id: number }
    'pages/goods/goods-edit/components/select-supplier': { picks: GoodsForm['supplier_list']; before?: number[] }
    'pages/goods/goods-detail/index': { id: number; type?: 'check'; from?: 'shop' }
    'pages/goods/select-category/index': {}
    'pages/goods/select-brand/index': {}
    'pages/goods/select-label/index': { chosen: number[] }
    'pages/goods/select-split/index': { type: number; joint_status?: 1 | -1 }
    'pages/goods/select-unit/index': { type: UnitField; params: Record<`${'' | 'assist1_' | 'assist2_'}unit_id`, number | ''> }
    'pages/goods/select-supplier/index': { itemIds: number[] }
    'pages/goods/goods-unit/index': { type: 'add' | 'edit'; item_sn: string; goods: GoodsForm }
    'pages/goods/goods-price/index': { type: 'add' | 'edit'; item_sn: string; goods: GoodsForm }
    'pages/goods/goods-label-print/index': {}
    'pages/goods/goods-price-manage/index': {}
    'pages/goods/goods-price-manage/sku-price-type/index': { item: PriceRecord }
    'pages/goods/goods-price-manage/set-price/index': { item: PriceRecord }
    'pages/goods/goods-price-manage/batch-formula-edit-price/index': { items: PriceRecord[] }
    'pages/goods/goods-sku/index': { type: 'add' | 'edit'; item_sn: string; goods: GoodsForm }
    'pages/goods/goods-shield/index': {}
    'pages/goods/goods-shield/isGood/index': {}
    'pages/goods/goods-shield/isGood/shield': { item_id: number }
    'pages/goods/goods-shield/isGood/selectLevel': { chosen: CustomerLevel[] }
    'pages/goods/goods-shield/isGood/selectArea': { title?: string; active_ids: number[] }
    'pages/goods/goods-shield/isGood/selectCustomer': { chosen: ShieldedCustomer[] }
    'pages/goods/goods-shield/isCustomer/index': {}
    'pages/goods/goods-shield/isCustomer/shield': { wholesaler_id: number }
    'pages/goods/goods-shield/isCustomer/selectGoods': { wholesaler_id: number; type: number }
    'pages/goods/goods-shield/isCustomer/checkShield': { wholesaler_id: number }
    'pages/goods/goods-brand/index': {}
    'pages/goods/goods-category/index': {}
    'pages/goods/goods-category/select': { parent_id: number | '' }
    'pages/goods/goods-check/index': {}
    'pages/login/login': {}
    'pages/print/remote-print/index': PreviewQuery
    'pages/stock/stock-goods-add/index': { isGift?: 0 | 1 }
    'pages/stock/stock-putin/select-supplier/index': { dont_specify?: number }
    'pages/stock/stock-putin/putin-index/index': { status?: string }
    'pages/stock/stock-putin/putin-detail/index': { stock_sn: string }
    'pages/stock/stock-putin/putin-goods-edit/index': { stock_sn?: string }
    'pages/stock/stock-putin/voucher/index': { stock_id: number }
    'pages/stock/stock-putin/putin-add/index': { draft?: number }
    'pages/stock/stock-putout/putout-index/index': { status?: string }
    'pages/stock/stock-putout/putout-detail/index': { stock_sn: string }
    'pages/stock/stock-putout/putout-goods-edit/index': { stock_sn?: string }
    'pages/stock/stock-putout/putout-add/index': { draft?: number }
    'pages/stock/stock-putout/voucher/index': { stock_id: number }
    'pages/stock/stock-check/index': {}
    'pages/stock/stock-check/check-detail/index': { check_sn: string; check_inventory_id: number; status: number }
    'pages/stock/stock-check/check-add/index': { draft?: number }
    'pages/stock/stock-check/select-goods/index': { scan: 0 | 1 }
    'pages/stock/stock-inventory/index': { warehouse_id?: number; inventory?: StockLevel; returnsToPrevious?: 1 }
    'pages/stock/stock-inventory/inventory-detail/index': { warehouse_id: number; item_sku_id: number; item_id: number }
    'pages/stock/stock-inventory/inventory-distribution/index': { warehouse_id: number; item_sku_id: number; item_id: number }
    'pages/stock/stock-warehouse-select/index': {}
    'pages/stock/stock-supplier/index': {}
    'pages/stock/stock-supplier/supplier-add-or-edit/index': { supplier_id?: number }
    'pages/stock/stock-supplier/supplier-detail/index': { supplier_id: number }
    'pages/stock/stock-supplier/supplier-goods/index': { supplier_id: number }
    'pages/stock/stock-supplier/supplier-goods/add': { supplier_id: number }
    'pages/stock/procurement-list/index': {}
    'pages/stock/procurement-list/procurement-add/index': { draft?: number }
    'pages/stock/procurement-list/procurement-select-goods/index': { isGift?: 0 | 1 }
    'pages/stock/procurement-list/procurement-edit-goods/index': { isGift?: 0 | 1 }
    'pages/stock/procurement-list/procurement-detail/index': { purchase_sn: string }
    'pages/stock/procurement-list/procurement-detail/edit': { purchase_sn: string }
    'pages/stock/procurement-list/procurement-detail/putin': PutInQuery
    'pages/stock/procurement-list/procurement-detail/expenseAllocation': { list: Cost[]; totalFee: string }
    'pages/stock/procurement-list/procurement-detail/pay': { purchase_sn: string }
    'pages/stock/procurement-list/procurement-detail/addpay': { purchase_sn: string }
    'pages/stock/procurement-list/procurement-detail/log': { purchase_sn: string }
    'pages/stock/procurement-list/procurement-detail/proof': { purchase_sn: string }
    'pages/stock/purchase-return-list/index': {}
    'pages/stock/purchase-return-list/purchase-return-add/index': { draft?: number }
    'pages/stock/purchase-return-list/purchase-return-add/check-relevancy': { warehouse_id: number; supplier_id: number }
    'pages/stock/purchase-return-list/purchase-return-add/edit': {}
    'pages/stock/purchase-return-list/purchase-return-detail/index': { purchase_return_sn: string }
    'pages/stock/purchase-return-list/purchase-return-detail/edit': { purchase_return_sn: string; isAssociation: 1 | 2 }
    'pages/stock/purchase-return-list/purchase-return-detail/log': { purchase_return_sn: string }
    'pages/stock/purchase-return-list/purchase-return-detail/pay': { purchase_return_sn: string }
    'pages/stock/purchase-return-list/purchase-return-detail/addPay': { purchase_return_sn: string }
    'pages/stock/purchase-return-list/voucher/index': { purchase_return_id: number }
    'pages/stock/inventory-batch/index': {}
    'pages/stock/inventory-batch/detail': { inventory_batch_id: number }
    'pages/stock/stock-allot/index': {}
    'pages/stock/stock-allot/stock-allot-add/index': { draft?: number }
    'pages/stock/stock-allot/stock-allot-edit/index': { transfer_sn?: string }
    'pages/stock/stock-allot/stock-allot-detail/index': { transfer_sn: string }
    'pages/stock/stock-allot/in-stock/index': { transfer_sn: string; warehouse_id: number }
    'pages/stock/stock-allot/stock-allot-log/index': { transfer_sn: string }
    'pages/stock/warehouse/index': {}
    'pages/stock/warehouse/warehouse-add': { title: string; warehouse_id?: number }
    'pages/stock/warehouse/warehouse-detail': { warehouse_id: number }
    'pages/stock/warehouse/business-area': { business_area_info: Warehouse['business_area_info'] }
    'pages/stock/stock-allot/voucher/index': { transfer_id: number }
    'pages/stock/stock-replenish/index': {}
    'pages/stock/stock-replenish/replenish-add/index': { draft?: number }
    'pages/stock/stock-replenish/replenish-goods-edit/index': { replen_sn?: string }
    'pages/stock/stock-replenish/components/select-warehouse': {}
    'pages/stock/stock-replenish/replenish-detail/index': { replen_sn: string }
    'pages/stock/stock-replenish/replenish-voucher/index': { replenish_id: number }
    'pages/stock/stock-replenish/replenish-log/index': { replen_sn: string }
    'pages/stock/drafts/in-stock-draft/index': {}
    'pages/stock/drafts/out-stock-draft/index': {}
    'pages/chargeback/chargeback/index': { status?: number }
    'pages/chargeback/chargeback-add/index': { draft?: number; order_id?: number; wholesaler_id?: number; name?: string }
    'pages/chargeback/chargeback-goods-add/index': { isGift?: 0 | 1 }
    'pages/chargeback/chargeback-selectOrderReturn/index': {}
    'pages/chargeback/chargeback-detail/index': { id: number }
    'pages/chargeback/chargeback-goods-edit/index': { return_order_id?: number }
    'pages/chargeback/chargeback-operating/index': { id: number; isShop?: boolean }
    'pages/chargeback/chargeback-delivery/index': { return_order_id: number; isShop?: boolean }
    'pages/chargeback/chargeback-remark/index': { id: number }
    'pages/chargeback/chargeback-voucher/index': { id: number; isShop?: boolean; shopReturnOrder?: string }
    'pages/chargeback/chargeback-collection/index': { id: number; isShop?: boolean; shopReturnOrder?: string }
    'pages/chargeback/chargeback-collection-add/index': { return_order_id: number }
    'pages/chargeback/chargeback-print/index': { return_order_id: number; manage_name: string }
    'pages/invoiceShip/invoice/index': { order_sn?: string }
    'pages/invoiceShip/invoice-detail/index': { ship_bill_id: number }
    'pages/invoiceShip/invoice-operating/index': { ship_bill_id: number }
    'pages/invoiceShip/invoice-pringting/index': { ship_bill_id: number }
    'pages/invoiceShip/invoice-outStack/index': { ship_bill_id: number }
    'pages/invoiceShip/invoice-delivery/index': { id: number }
    'pages/invoiceShip/invoice-delivery-add/index': { ship_bill_id: number; order_ship_id?: number }
    'pages/invoiceShip/invoice-delivery-edit/index': { order_ship_logistics_id: number }
    'pages/invoiceShip/invoice-print/index': { ship_bill_id: number }
    'pages/carry/index': {}
    'pages/finance/fundCustomerCapital/index': {}
    'pages/finance/fundCustomerCapital/detail': { wholesaler_id: number; name: string; code: string }
    'pages/finance/fundCustomerCapital/income': { wholesaler_id: number; name: string; code: string }
    'pages/finance/fundCustomerCapital/cost': { wholesaler_id: number; name: string; code: string }
    'pages/finance/fundSupplierCapital/index': {}
    'pages/finance/fundSupplierCapital/detail': { supplier_id: number; supplier_name: string }
    'pages/finance/fundSupplierCapital/income': { supplier_id: number; supplier_name: string }
    'pages/finance/fundSupplierCapital/cost': { supplier_id: number; supplier_name: string }
    'pages/finance/fundGatheringReceipt/index': {}
    'pages/finance/fundGatheringReceipt/add': { wholesaler_id?: number }
    'pages/finance/fundGatheringReceipt/detail': { receipt_bill_id: number }
    'pages/finance/fundGatheringReceipt/source': { wholesaler_id: number; writeOffMoney: string; docs: OwedDocument[] }
    'pages/finance/fundPaymentOrders/index': {}
    'pages/finance/fundPaymentOrders/add': {
      supplier_id?: number
      start_time?: string
      end_time?: string
      time_type?: number
      warehouse_id?: number
    }
    'pages/finance/fundPaymentOrders/source': { supplier_id: number; writeOffMoney: string; docs: OwedDocument[] }
    'pages/finance/fundPaymentOrders/detail': { payment_bill_id: number }
    'pages/finance/fundGathering/index': {}
    'pages/finance/fundPaymentPurchase/index': {}
    'pages/finance/fundGathering/add': { wholesaler_id?: number; start?: string; end?: string; time_type?: number }
    'pages/finance/fundCustomerPayment/index': {}
    'pages/finance/integral/index': {}
    'pages/finance/integral/integralDetail': { wholesaler_id: number; wholesaler_name: string; integral_num: number }
    'pages/finance/integral/integralEdit': {
      wholesaler_id?: number
      wholesaler_name?: string
      integral_num?: number
      type: 'add' | 'minus'
    }
    'pages/system/system-menus/index': {}
    'pages/system/system-menus/about': {}
    'pages/system/system-menus/privacy': {}
    'pages/system/system-menus/my': {}
    'pages/system/system-menus/alert': {}
    'pages/system/sms-recharge/index': {}
    'pages/system/sms-recharge/recharge': {}
    'pages/system/system-salesman/index': {}
    'pages/system/system_worker/index': {}
    'pages/system/system_worker/add/index': { manage_id?: number }
    'pages/system/system_worker/multipleSelect/index': { type: number; ids: number[] }
    'pages/system/system_worker/multipleSelectTree/index': { ids: number[] }
    'pages/system/system_worker/details/index': { manage_id: number; username: string; role_name: string; type: number }
    'pages/system/system_worker/multipleCarry/index': { chosen: Pick<Carry, 'carry_id' | 'carry_name'>[] }
    'pages/system/feedback/index': {}
    'pages/system/feedback/details': { opinion_id: number }
    'pages/system/feedback/add': {}
    'pages/sorting/goodsSorting/index': {}
    'pages/sorting/goodsSorting/byProductSorting/index': {}
    'pages/sorting/goodsSorting/sortingDetail/index': {
      pageType: 'goods' | 'customer'
      title: string
      subTitle?: string
      params: LineQuery
    }
    'pages/sorting/goodsSorting/byCustomerSorting/index': {}
    'pages/sorting/sortingStatistics/index': {}
    'pages/sorting/sortingStatistics/details': {
      params: Pick<StatisticsQuery, 'sort_mode' | 'start' | 'end'>
      headInfo: Partial<SortingFigures>
    }
    'pages/sorting/labelPrintSeting/index': {}
    'pages/sorting/labelPrintSeting/info': { settings: LabelSettings; opened: LabelSettings }
    'pages/sorting/shareUnSortingGoods/index': { params: SortingQuery }
    'pages/sorting/labelPrintSettingPreview/index': { shopPrintConfig: LabelField[]; paperSettings: number }
    'pages/sorting/bluetoothScaleSetting/index': {}
    'pages/picture/picture': { type: number | string; count: number; length: number }
    'pages/market/attract/index': {}
    'pages/market/attract/details': { attract_id: number; attractType: 'worker' | 'wholesaler' }
    'pages/market/attract/change': { attract_id?: number }
    'pages/market/attract/selectGoods': { goods: CampaignGoods[] }
    'pages/statistics/pull_market/index': {}
    'pages/statistics/pull_market/breakdown': { manage_id: number; name: string; start?: string; end?: string }
    'pages/statistics/customer_alerts/index': {}
    'pages/statistics/customer_alerts/alerts_set': {}
    'pages/statistics/customer_alerts/alerts_list': { alertKey: AlertKey; alertLabel: string; alertValue?: number }
    'pages/statistics/manage_search/index': {}
    'pages/statistics/performance_statistics/index': {}
    'pages/statistics/warehouse/index': {}
    'pages/statistics/warehouse/info': WarehouseQuery & { warehouse_name: string }
    'pages/shop/shop-list/index': {}
    'pages/shop/shop-list/shop-add/index': { retail_store_id?: number }
    'pages/shop/shop-list/shop-add/offline-store-setup': { store: EditedStore; isNew: boolean; retail_store_id?: number }
    'pages/shop/shop-list/shop-add/delivery-area': ServedArea & {
      usual: number
      latitude: number | ''
      longitude: number | ''
      points: StoreDelivery['geo_points']
    }
    'pages/shop/shop-list/goods/index': { retail_store_id: number; retail_store_name: string }
    'pages/shop/shop-goods/index': {}
    'pages/shop/components/selectGoods': { retail_store_id?: number }
    'pages/shop/shop-admin/index': {}
    'pages/shop/shop-admin/shop-admin-add/index': { retail_manage_id?: number }
    'pages/shop/shop-admin/shop-admin-detail/index': { retail_manage_id: number }
    'pages/shop/shop-admin/components/selectShop': {}
    'pages/shop/order/index': {}
    'pages/shop/order/order-detail/index': { id: number }
    'pages/shop/order/order-detail/shipList': { retail_order_id: number }
    'pages/shop/return-order/index': {}
    'pages/shop/return-order/return-order-detail/index': { id: number }
    'pages/shop/order/order-detail/delivery-steps': { id: number }
    'pages/shop/order/order-detail/delivery-info-map': { id: number }
    'pages/shop/requisition/index': {}
    'pages/shop/requisition/detail/index': { id: number }
    'pages/shop/requisition/detail/editGoods/index': { id: number }
    'pages/shop/requisition/detail/logList/index': { id: number }
    'pages/shop/freight-statistics/index': {}
    'pages/shop/sales-grossProfit/index': {}
    'pages/shop/sales-grossProfit/detail': GoodsProfitQuery | StoreProfitQuery
    'pages/shop/order-statistics/index': {}
    'pages/shop/goods-statistics/index': {}
    'pages/shop/goods-statistics/detail': SoldItemQuery
  }
}

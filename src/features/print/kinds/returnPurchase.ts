import { money, yuan } from '@/common/money'
import { purchaseReturnPrint } from '@/features/purchase/print.api'
import { pictures, withPrefix, type PrintKind } from '../catalogue'
import { total } from '../cells'
import { row } from '../footers'
import { returnPurchaseNetworkPrint } from '../print.api'
import { builtIn } from '../template'
import { asPrinted } from './common'

export const returnPurchase: PrintKind = {
  template: 'returnpurchase',
  async load([id]) {
    const { data } = await purchaseReturnPrint({ purchase_return_id: Number(id) })
    return [asPrinted(data, data.item)]
  },
  print: (request, purchase_return_id) => returnPurchaseNetworkPrint({ ...request, purchase_return_id }),
  elements: withPrefix('returnpurchase', {
    purchase_return_sn: '采购退单号',
    title: '退单名称',
    created: '退单时间',
    accounting_date: '退货日期',
    status_name: '退单状态',
    remark: '退单备注',
    supplier_name: '供应商名称',
    contact_name: '联系人',
    supplier_mobile: '联系电话',
    total_fee: '退货金额',
    rmb: '金额大写',
    return_money: '退款金额',
    total_payed: '已退金额',
    item_info: {
      cells: {},
      footer: (columns, page) => row(columns, { index: '本页合计', total_fee: yuan(money(total(page, (line) => line.total_fee))) }),
    },
    company_mobile: '公司电话',
    company_name: '公司名称',
    company_address: '公司地址',
    date_time: '打印时间',
    agent: '操作人',
    ...pictures('company_logo'),
  }),
  builtIn: builtIn(
    'returnpurchase',
    [
      ['title', 18, 12],
      ['purchase_return_sn', 18, 51, 147],
      ['created', 433.5, 51, 141],
      ['supplier_name', 18, 70.5, 174],
      ['supplier_mobile', 465, 70.5, 109.5],
      ['company_address', 18, 91.5, 360],
      ['item_info', 13.5, 121.5, 550, 59],
      ['remark', 18, 189, 556.5, 13.5],
    ],
    {
      index: ['序号', 41.68],
      barcode: ['商品条码', 43.06],
      sku_sn: ['商品编码', 43.05],
      item_title: ['商品名称', 45.1],
      brand_name: ['商品品牌', 41.1],
      sku_name: ['商品规格', 49.02],
      unit_name: ['单位', 22.05],
      purchase_total: ['采购数量', 26.03],
      return_total: ['退货数量', 21.02],
      purchase_price: ['采购单价', 41.05],
      return_price: ['退货单价', 42.09],
      total_fee: ['小计(元)', 44.06],
      remark: ['备注', 37.06],
      purchase_sn: ['关联采购单', 53.63],
    },
  ),
}

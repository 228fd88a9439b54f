import * as putoutApi from '@/features/stock/putout.api'
import { enteredLines, plan } from '../ledger/stock'
import { Answer, Refusal, serve, withRight, type Handlers, type Route } from '../serve'
import { stockDocuments } from './documents'

const { list, info, edit, editRemark, examine, cancel, remove, vouchers } = stockDocuments('out')

export const putoutHandlers: Handlers<typeof putoutApi> = {
  addStockOut({ basic, image, item_info }, call) {
    const { warehouse_id, intype, buyer_id, remark, user_name = '', user_mobile = '', user_address = '' } = basic
    if (!call.shop.warehouses.some((row) => row.warehouse_id === Number(warehouse_id) && !row.is_disable)) throw new Refusal('请选择出库仓库')
    const why = ({ 3: 'other', 5: 'damage' } as const)[Number(intype)]
    if (!why) throw new Refusal('请选择出库类型')
    const receiver = { user_name, user_mobile, user_address }
    plan(call, 'out', { why, warehouse_id: Number(warehouse_id), buyer_id: Number(buyer_id), receiver, remark, image, lines: enteredLines(call.shop, item_info) })
    return new Answer(null, { msg: '新增成功' })
  },
  stockOutList: list,
  stockoutInfo: info,
  editStockOut: edit,
  editStockOutRemark: editRemark,
  examineStockOut: examine,
  cancelAddStockOut: cancel,
  deleteStockOut: remove,
  stockoutVoucherList: vouchers.list,
  addStockoutVoucher: vouchers.add,
}
const { addStockOut, ...others } = putoutHandlers
export const putoutRoutes: Route[] = serve(putoutApi, {
  ...withRight('stock_putoutstorage', others),
  ...withRight('add_putoutstorage', { addStockOut }),
})

import * as putoutApi from '@/features/stock/putout.api'
import { createRoutes, withRight, type Handlers, type ServerRoute } from '../handlers'
import { PUTOUT } from '../session/rights'
import { stockDocuments } from './documents'

const { add, list, info, edit, editRemark, examine, cancel, remove, vouchers } = stockDocuments('out')

export const putoutHandlers: Handlers<typeof putoutApi> = {
  addStockOut: add,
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
const { addStockOut, stockoutInfo, editStockOutRemark, stockoutVoucherList, addStockoutVoucher, ...others } = putoutHandlers
export const putoutRoutes: ServerRoute[] = createRoutes(putoutApi, {
  ...withRight('stock_putoutstorage', others),
  ...withRight(PUTOUT, { stockoutInfo, editStockOutRemark, stockoutVoucherList, addStockoutVoucher }),
  ...withRight('add_putoutstorage', { addStockOut }),
})

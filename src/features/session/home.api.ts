import { get } from '@/kit/request'
import type { ManageInfo } from './session'

export interface ServerInfo {
  server_user?: { mobile: string; wechat: string; wechat_qrcode: string }
}

export type TodoCount =
  | 'order_check_count'
  | 'order_stock_count'
  | 'order_ship_count'
  | 'order_finance_count'
  | 'return_check_count'
  | 'wholesaler_register_count'
  | 'stock_in_count'
  | 'stock_out_count'
  | 'order_finance_check_count'
  | 'finance_tip_period_count'
  | 'finance_period_count'
  | 'credit_tip_money_count'
  | 'credit_money_count'
  | 'visit_task_count'

export const manageInfo = get('/manage/manageInfo')<{}, ManageInfo>({ shop: { order_split_type: [] } })
export const homeIndex = get('/home/index')<{}, ServerInfo>()
export const homeTodo = get('/home/todo')<{}, Partial<Record<TodoCount, number>>>()

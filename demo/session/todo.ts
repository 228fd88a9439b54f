import type { TodoCount } from '@/features/session/home.api'
import { Answer, Refusal, type Call } from '../handlers'

/** The list behind each to-do tile of the workbench. The tile shows how many rows the list has with this query. */
const LISTS: { [count in TodoCount]?: [path: string, query: object | ((call: Call) => object)] } = {
  order_check_count: ['/order/index', { status: 10 }],
  order_stock_count: ['/order/index', { status: 30 }],
  order_ship_count: ['/order/index', { status: 35 }],
  order_finance_count: ['/order/index', { finance_status: 1 }],
  order_finance_check_count: ['/order/index', { status: 20 }],
  return_check_count: ['/returnOrder/index', { status: 10 }],
  wholesaler_register_count: ['/wholesaler/register', { status: 1 }],
  stock_in_count: ['/stock/stockList', { status: '0' }],
  stock_out_count: ['/stockout/stockOutList', { status: '0' }],
  finance_tip_period_count: ['/wholesaler/index', { finance_period_order: 2 }],
  finance_period_count: ['/wholesaler/index', { finance_period_order: 3 }],
  credit_tip_money_count: ['/wholesaler/index', { credit_money: 2 }],
  credit_money_count: ['/wholesaler/index', { credit_money: 3 }],
  // Salesmen see their own tasks, all others see everybody's.
  visit_task_count: [
    '/visitTask/list',
    ({ now, staff }) => ({
      task_type: 1,
      status: -1,
      task_date: now.slice(0, 10),
      manage_id: staff.is_salesman === 1 ? staff.manage_id : '',
    }),
  ],
}

export async function countTodos(call: Call): Promise<Partial<Record<TodoCount, number>>> {
  const { routes } = await import('../routes')
  const counts = Object.entries(LISTS).map(async ([name, [path, query]]) => {
    const list = routes.find((route) => route.path === path)
    try {
      const answer = await list?.handler({ ...(typeof query === 'function' ? query(call) : query), page: 1, limit: 1 }, call)
      return [name, answer instanceof Answer ? answer.more.count : (answer as { count?: number } | undefined)?.count]
    } catch (error) {
      // Staff who may not see a list have nothing to do in it.
      if (error instanceof Refusal) return [name, 0]
      throw error
    }
  })
  return Object.fromEntries(await Promise.all(counts))
}

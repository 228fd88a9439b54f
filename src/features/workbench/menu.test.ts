import { expect, test } from 'vitest'
import { groups } from './catalogue'
import { hasNothingToDo, menuFor, searchMenu, type Viewer } from './menu'

const viewer = (type: 1 | 2, home_data?: string[], rights: string[] = [], order_split_status = 1) =>
  ({
    info: { type },
    shop: { order_split_status },
    role: home_data && { home_data, todo: [] },
    purview: rights.map((purview_tag) => ({ purview_tag })),
  }) as unknown as Viewer

const titles = (who: Viewer) => menuFor(who).map((group) => group.title)
const entries = (who: Viewer) => menuFor(who).flatMap((group) => group.list.map((app) => app.text))

test('the workbench has 73 entries with unique names', () => {
  const names = groups.flatMap((group) => group.list.map((app) => app.text))
  expect(names).toHaveLength(73)
  expect(new Set(names).size).toBe(73)
})

test.each([
  ['an owner without a role has all but retail', viewer(1), 8, false],
  ['retail needs its tag and its right', viewer(1, ['retail_related'], ['retail']), 9, false],
  ['retail needs more than its tag', viewer(2, ['order_related', 'retail_related'], ['add_order']), 1, false],
  ['staff without a role have nothing', viewer(2), 0, true],
  ['finance alone still says that there is no access', viewer(2, ['finance_related']), 1, true],
])('the workbench menu: %s', (_, who, count, nothing) => {
  expect(titles(who)).toHaveLength(count)
  expect(hasNothingToDo(who)).toBe(nothing)
})

test('one right opens every entry that needs it', () => {
  expect(entries(viewer(2, ['order_related', 'finance_related', 'statement_related'], ['add_order', 'fund_gathering']))).toEqual([
    '新增销售单',
    '草稿箱',
    '订单应收款',
    '财务分析',
  ])
})

test('label printing needs the same right as the goods list, and without any rights nothing is hidden', () => {
  expect(entries(viewer(2, ['goods_related'], ['item_list']))).toEqual(['商品管理', '条码打印'])
  expect(entries(viewer(2, ['goods_related']))).toHaveLength(8)
})

test("a shop that doesn't split orders finds its shipping bills only by search", () => {
  const who = viewer(2, ['order_related'], [], -1)
  expect(entries(who)).not.toContain('发货单')
  expect(searchMenu(who, '发货').map((app) => app.text)).toEqual(['发货单', '发货统计'])
})

test('a search covers only the groups of the role, in a fixed order', () => {
  const who = viewer(2, ['statement_related', 'finance_related', 'customer_related', 'retail_related'], [])
  expect(searchMenu(who, '客户').map((app) => app.text)).toEqual([
    '新增客户',
    '客户管理',
    '客户审核',
    '客户分布',
    '客户资金',
    '客户积分',
    '客户对账单',
    '客户预警',
    '客户分析',
  ])
  expect(searchMenu(who, '门店')).toEqual([])
  expect(searchMenu(viewer(1), '客户')).toEqual([])
})

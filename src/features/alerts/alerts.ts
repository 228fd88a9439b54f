import { yuan } from '@/common/money'
import type { AlertRow, WarningRule } from './customer_alerts.api'

/** The highest value allowed for each threshold. */
export const HIGHEST_THRESHOLDS = {
  no_order_day: 91,
  reg_no_order_day: 31,
  slump_order_money_day: 91,
  slump_order_money_percent: 100,
  low_order_day: 91,
  low_order_money: 999_999_999,
  high_refund_money: 999_999_999,
  slump_order_count_day: 91,
  slump_order_count_percent: 100,
  visit_overdue_day: 61,
  contact_overdue_day: 61,
  debt_money: 999_999_999,
  unpaid_money_day: 91,
  unpaid_money: 999_999_999,
  suspect_peer_day: 31,
  suspect_peer_count: 999_999_999,
  no_login_day: 31,
  need_focus_day: 31,
  need_focus_count: 999_999_999,
}
export type AlertThreshold = keyof typeof HIGHEST_THRESHOLDS
export type AlertThresholds = Record<AlertThreshold, number>

interface Kind {
  label: string
  /** the parts of the rule's sentence; the name of a threshold marks where its value goes */
  rule: string[]
  /** Some names contain a threshold of the rule, which may still be loading. */
  figures: (row: AlertRow, rule: Partial<WarningRule>) => [name: string, figure: string][]
}

const lastOrdered = ({ last_ordered }: AlertRow): [string, string] => ['最后订货时间：', last_ordered]

export const ALERTS = {
  overdue_no_order: {
    label: '到期未订货',
    rule: ['超过订货周期未订货'],
    figures: (row) => [['订货周期：', `${row.order_cycle}天/次`], lastOrdered(row)],
  },
  no_order: {
    label: '久未订货',
    rule: ['距上次订货大于', 'no_order_day', '天'],
    figures: (row) => [['距离上次订货天数：', `${row.last_order_days}天`], lastOrdered(row)],
  },
  reg_no_order: {
    label: '新注册未下单',
    rule: ['注册天数＞', 'reg_no_order_day', '天且有效订单数=0'],
    figures: (row) => [
      ['注册天数：', `${row.reg_days}天`],
      ['注册时间：', row.register_time],
    ],
  },
  slump_order_money: {
    label: '销售额暴跌',
    rule: ['近', 'slump_order_money_day', '天销售额跌超', 'slump_order_money_percent', '%'],
    figures: (row) => [
      ['本月销售额：', `${yuan(row.month_order_money)}元`],
      ['上月销售额：', `${yuan(row.last_month_order_money)}元`],
    ],
  },
  low_order: {
    label: '低销售额',
    rule: ['近', 'low_order_day', '天销售额＜', 'low_order_money', '元'],
    figures: (row) => [
      ['本周销售额：', `${yuan(row.week_order_money)}元`],
      ['上周销售额：', `${yuan(row.last_week_order_money)}元`],
    ],
  },
  high_refund: {
    label: '退款多',
    rule: ['近30天退单退款金额≥', 'high_refund_money', '元'],
    figures: (row) => [['近30天退货金额：', `${yuan(row.refund_money)}元`]],
  },
  slump_order_count: {
    label: '订单下降',
    rule: ['近', 'slump_order_count_day', '天订单笔数下降', 'slump_order_count_percent', '%'],
    figures: (row, rule) => [[`近${rule.slump_order_count_day ?? '--'}天订单笔数：`, String(row.recent_order_count)]],
  },
  visit_overdue: {
    label: '到期未拜访',
    rule: ['距上次拜访超过', 'visit_overdue_day', '天'],
    figures: (row) => cycleFigures('拜访', row.visit_cycle, row.last_visit_days),
  },
  contact_overdue: {
    label: '到期未沟通',
    rule: ['距上次沟通超过', 'contact_overdue_day', '天'],
    figures: (row) => cycleFigures('沟通', row.contact_cycle, row.last_contact_days),
  },
  debt_money: {
    label: '欠款多',
    rule: ['订单欠款超', 'debt_money', '元'],
    figures: (row) => [['订单欠款金额：', `${yuan(row.order_debt)}元`]],
  },
  unpaid_money: {
    label: '应收多且未回款',
    rule: ['近', 'unpaid_money_day', '天新增应收款大于', 'unpaid_money', '元且未回款的'],
    figures: (row, rule) => [[`近${rule.unpaid_money_day ?? '--'}天新增应收款：`, `${yuan(row.unpaid_order_money)}元`]],
  },
  suspect_peer: {
    label: '疑似同行比价',
    rule: ['近', 'suspect_peer_day', '天浏览次数大于', 'suspect_peer_count', '次且未下单'],
    figures: (row, rule) => [[`近${rule.suspect_peer_day ?? '--'}天浏览次数：`, String(row.suspect_peer_view_count)]],
  },
  no_login: { label: '有流失风险', rule: ['近', 'no_login_day', '天未登录'], figures: (row) => [lastOrdered(row)] },
  need_focus: {
    label: '需关注客户',
    rule: ['近', 'need_focus_day', '天浏览次数小于', 'need_focus_count', '次'],
    figures: (row, rule) => [
      [`近${rule.need_focus_day ?? '--'}天浏览次数：`, String(row.view_count)],
      ['最近一次浏览时间：', row.last_view],
    ],
  },
} satisfies Record<string, Kind>
export type AlertKey = keyof typeof ALERTS

/** `days` is '' if it has never happened, `cycle` is '' if it has happened too rarely to calculate one. */
const cycleFigures = (what: string, cycle: number | '', days: number | ''): [string, string][] => [
  [`${what}周期：`, cycle === '' ? '-' : `${cycle}天/次`],
  [`距离上次${what}天数：`, days === '' ? '-' : String(days)],
]

export const isThreshold = (piece: string): piece is AlertThreshold => piece in HIGHEST_THRESHOLDS

export const ruleText = (key: AlertKey, rule: WarningRule) =>
  ALERTS[key].rule.map((piece) => (isThreshold(piece) ? (rule[piece] ?? '') : piece)).join('')

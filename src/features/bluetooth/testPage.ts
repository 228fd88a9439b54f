import type { ReceiptLine } from './commands/lines'

const NOTICE =
  'Varnelo订货是一款移动订货平台，帮助企业随时随地管理客户、商品与库存，处理订单、销售和资金往来，开展各类促销活动，让订货、发货、收款都更加简单、高效。'

/** A receipt for testing whether the printer works and how wide it prints. */
export const testPage = (): ReceiptLine[] => [
  { kind: 'text', text: 'Varnelo订货', align: 'center' },
  { kind: 'rule' },
  { kind: 'text', text: NOTICE, align: 'center' },
  { kind: 'rule' },
  { kind: 'text', text: '' },
]

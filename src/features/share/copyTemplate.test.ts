import { expect, test } from 'vitest'
import type { CopyTemplate } from '@/features/session/base.api'
import { textOf } from './copyTemplate'

const template: CopyTemplate = {
  header: [
    { key: 'customerName', label: '客户' },
    { key: 'salesman', label: '业务员' },
  ],
  goods: [
    { key: 'goodsName', label: '商品', rowId: 1 },
    { key: 'goodsSpec', label: '规格', rowId: 1, include: true },
    { key: 'goodsUnit', label: '单位', rowId: 1, include: true },
    { key: 'goodsNum', label: '数量', rowId: 2 },
    { key: 'goodsMoney', label: '小计', rowId: 2 },
  ],
  footer: [
    { key: 'freight', label: '运费' },
    { key: 'payMoney', label: '应收' },
  ],
  config: { sort: ['header', 'goods', 'footer'], divider: '：', include: ['（', '）'], clearEmpty: true },
}
const rice = { goodsName: '大米', goodsSpec: '25kg', goodsUnit: '袋', goodsNum: 10, goodsMoney: '￥1380' }
const order = {
  header: { customerName: '老张<b>火锅</b>' },
  goods: [rice, { goodsName: '豆油', goodsNum: 1 }],
  footer: { freight: 0, payMoney: '￥1400' },
}

const named = (config: Partial<CopyTemplate['config']>): CopyTemplate => ({ ...template, config: { ...template.config, ...config } })

test.each([
  [
    'rows, brackets and missing values',
    template,
    '客户：老张<b>火锅</b>\n\n商品1：大米 （规格：25kg 单位：袋）\n数量：10 小计：￥1380\n商品2：豆油\n数量：1\n\n应收：￥1400',
  ],
  [
    'empty cells kept in goods rows',
    named({ sort: ['goods'], clearEmpty: false }),
    '商品1：大米 （规格：25kg 单位：袋）\n数量：10 小计：￥1380\n商品2：豆油 （规格： 单位：）\n数量：1 小计：',
  ],
  ["sections in the shop's order", named({ sort: ['footer', 'header'] }), '应收：￥1400\n\n客户：老张<b>火锅</b>'],
  ['nothing chosen', named({ sort: [] }), ''],
  ['a template that comes as text', JSON.stringify(named({ sort: ['footer'] })), '应收：￥1400'],
])('the text of a copied order: %s', (_, given, text) => {
  expect(textOf(given, order)).toBe(text)
})

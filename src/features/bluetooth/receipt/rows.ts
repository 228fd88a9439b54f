import type { Align } from '../commands/lines'
import type { ReceiptType } from './receipts.api'

interface Field {
  /** the configuration's flag that shows it */
  flag: string
  label: string
  /** the name of its value in the record */
  value: string
  isAmount?: boolean
  align?: Align
}

/** A row that a receipt can have. `ROWS` lists them from top to bottom. */
export type Row =
  | 'rule'
  | 'goods'
  | { fields: Field[] }
  | { picture: string; flag: string }
  /** Shown if any of the flags is on, or always if there are none. */
  | { text: string; flags: string[] }

const field = (label: string, value: string, flag = value): Row => ({ fields: [{ label, value, flag: `show_${flag}` }] })
const amount = (label: string, value: string, flag = value): Row => ({ fields: [{ label, value, flag: `show_${flag}`, isAmount: true }] })
const centered = (value: string, label = ''): Row => ({ fields: [{ label, value, flag: `show_${value}`, align: 'center' }] })
const picture = (value: string, flag: string): Row => ({ picture: value, flag: `show_${flag}` })
const text = (shown: string, ...flags: string[]): Row => ({ text: shown, flags: flags.map((flag) => `show_${flag}`) })

const head = [picture('shop_logo', 'shop_logo_top'), centered('title')]
const tail = [centered('custom_text'), text(' ', 'custom_text'), picture('shop_logo', 'shop_logo_bottom')]
const receiver = [
  field('收货人:', 'receiver_name', 'contact'),
  field('收货电话:', 'receiver_mobile', 'mobile'),
  field('收货地址:', 'receiver_address', 'address'),
  field('业务区域:', 'business_area_name', 'business_area'),
]
const company = [field('商家电话:', 'company_mobile', 'shop_mobile'), field('商家地址:', 'company_address', 'shop_address')]
const ordering = [text('扫码订货', 'qrcode', 'mini_qrcode'), picture('qr_code', 'qrcode'), picture('wechat_qr_code', 'mini_qrcode')]
const paying = [
  text('收款二维码', 'wechat_qrcode', 'alipay_qrcode'),
  picture('wechat_pay_qrcode', 'wechat_qrcode'),
  picture('alipay_qrcode', 'alipay_qrcode'),
]
const printed = field('打印时间:', 'date_time', 'print_time')

export const ROWS: Record<ReceiptType, Row[]> = {
  order: [
    ...head,
    centered('order_serial_number', '#'),
    'rule',
    field('订单编号:', 'order_sn'),
    field('下单时间:', 'created'),
    field('客户名称:', 'name'),
    ...receiver,
    amount('期末余额:', 'wholesaler_last_receipt'),
    field('配送方式:', 'ship_style_name', 'ship_style'),
    field('提货人:', 'consignee_name'),
    field('提货人电话:', 'consignee_mobile'),
    field('自提点:', 'carry_name'),
    'rule',
    'goods',
    'rule',
    amount('运费金额:', 'ship_money'),
    amount('已付金额:', 'paid_money'),
    amount('未付金额:', 'unpaid_money'),
    amount('折扣及退货抵扣:', 'settled', 'unpaid_money'),
    'rule',
    {
      fields: [
        { label: '应收:', value: 'order_money', flag: 'show_receivable_money', isAmount: true },
        { label: '件数:', value: 'order_total', flag: 'show_count' },
      ],
    },
    {
      fields: [
        { label: '实收:', value: 'paid_money', flag: 'show_actual_payment', isAmount: true },
        { label: '优惠合计:', value: 'discountTotal', flag: 'show_discounts', isAmount: true },
      ],
    },
    'rule',
    amount('积分抵扣金额:', 'integral_money', 'integral_discount'),
    amount('优惠券优惠金额:', 'coupon_money', 'coupon_discount'),
    amount('订单优惠金额:', 'discount_money', 'discount'),
    amount('满减优惠金额:', 'order_reduction_money', 'reduction_discount'),
    field('备注:', 'receiver_remark', 'remark'),
    field('代下单人:', 'create_manage_name'),
    field('业务员:', 'manage_name'),
    printed,
    'rule',
    ...company,
    text('', 'qrcode', 'mini_qrcode'),
    ...ordering,
    text('', 'mini_share_qrcode', 'wechat_share_qrcode'),
    text('扫码分享', 'mini_share_qrcode', 'wechat_share_qrcode'),
    picture('wechat_share_qrcode', 'wechat_share_qrcode'),
    picture('mini_share_qrcode', 'mini_share_qrcode'),
    text('', 'wechat_qrcode', 'alipay_qrcode'),
    ...paying,
    text('', 'wechat_qrcode', 'alipay_qrcode'),
    ...tail,
  ],
  shipBill: [
    ...head,
    'rule',
    field('订单编号:', 'order_sn'),
    field('发货单号:', 'ship_bill_sn'),
    field('下单时间:', 'created'),
    field('拆单标记:', 'split_value_name', 'split'),
    field('客户名称:', 'wholesaler_name', 'name'),
    ...receiver,
    field('配送方式:', 'ship_style_name', 'ship_style'),
    'rule',
    'goods',
    'rule',
    amount('合计金额:', 'bill_total_fee'),
    field('发货商品数量合计:', 'order_total', 'count'),
    field('备注:', 'receiver_remark', 'remark'),
    field('代下单人:', 'create_manage_name'),
    field('业务员:', 'salesman_name', 'manage_name'),
    printed,
    'rule',
    ...company,
    'rule',
    ...ordering,
    ...paying,
    text(''),
    ...tail,
  ],
  returnOrder: [
    ...head,
    'rule',
    field('退单号:', 'return_order_sn'),
    field('关联单号:', 'order_sn'),
    field('退货时间:', 'created'),
    field('客户名称:', 'name'),
    field('联系人:', 'contact_name', 'contact'),
    field('联系电话:', 'mobile'),
    field('业务区域:', 'business_area_name', 'business_area'),
    'rule',
    'goods',
    'rule',
    amount('退货金额:', 'total_fee', 'return_total_fee'),
    amount('退款金额:', 'return_money'),
    amount('已退金额:', 'total_payed', 'refund_money'),
    amount('待退金额:', 'unpaid_money', 'pending_refund_money'),
    field('退货件数:', 'item_total'),
    'rule',
    field('退货理由:', 'deliver_remark'),
    field('退货备注:', 'remark'),
    'rule',
    field('退货仓库:', 'warehouse_name', 'warehouse'),
    field('发货时间:', 'shiped'),
    field('物流公司:', 'express_name'),
    field('物流单号:', 'express_sn'),
    field('业务员:', 'manage_name'),
    printed,
    text(''),
    ...tail,
  ],
}

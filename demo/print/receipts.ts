import * as receiptApi from '@/features/bluetooth/receipt/receipts.api'
import type { ReceiptConfig, ReceiptType } from '@/features/bluetooth/receipt/receipts.api'
import type { TemplateType } from '@/features/print/print.api'
import { codePicture } from '../pictures'
import { createRoutes, type ServerRoute } from '../handlers'
import { nextId, type World } from '../world'

export interface ReceiptTables {
  receiptConfigs: (ReceiptConfig & { type: ReceiptType })[]
}

export const receiptPrintRoutes: ServerRoute[] = createRoutes(receiptApi, {
  cloudPrintTemplateList: ({ type }, { shop }) => shop.receiptConfigs.filter((row) => row.type === type),
  async getQrBase(_, { shop }) {
    const pay = (way: string) => codePicture(`/pay/${way}?shop_id=${shop.info.shop_id}`)
    return { wechat_pay_qrcode: await pay('wechat'), alipay_qrcode: await pay('alipay') }
  },
})

const GOODS = 'price total_fee'
const SHOWN: Record<ReceiptType, string> = {
  order: `title order_serial_number order_sn created name contact mobile address ship_style ship_money paid_money unpaid_money receivable_money count actual_payment discounts remark manage_name print_time shop_mobile shop_address qrcode wechat_qrcode custom_text ${GOODS}`,
  shipBill: `title order_sn ship_bill_sn created split name contact mobile address bill_total_fee count remark manage_name print_time shop_mobile shop_address custom_text ${GOODS}`,
  returnOrder: `title return_order_sn order_sn created name contact mobile return_total_fee return_money refund_money pending_refund_money item_total deliver_remark remark warehouse print_time custom_text ${GOODS}`,
}
/** Fields that receipts on narrow paper leave out to stay short: pictures, and what the driver doesn't need. */
const SPARED = /order_serial_number|ship_style|manage_name|shop_address|qrcode|discounts|actual_payment|warehouse/

/** An element of a label: its field, then its position and the height of a barcode in points. */
type Element = [field: string, left: number, top: number, height?: number]

const LABELS: Partial<Record<TemplateType, [module: string, elements: Element[]]>> = {
  goods_label: [
    'goodsLabelModule',
    [
      ['title', 6, 6],
      ['sku_name', 6, 20],
      ['unit_name', 6, 34],
      ['purchase_price', 76, 34],
      ['barcode', 6, 52, 32],
    ],
  ],
  order_label: [
    'orderLabelModule',
    [
      ['name', 6, 4],
      ['receiver_address', 6, 17],
      ['item_title', 6, 30],
      ['sku_name', 6, 43],
      ['total', 6, 56],
      ['order_sn', 6, 69],
      ['barcode', 6, 82, 22],
    ],
  ],
  invoice_label: [
    'invoiceLabelModule',
    [
      ['wholesaler_name', 6, 6],
      ['item_title', 6, 20],
      ['sku_name', 6, 34],
      ['total', 6, 48],
      ['split_value_name', 6, 62],
      ['ship_bill_sn', 6, 76],
      ['my_print_time', 6, 90],
    ],
  ],
  purchase_label: [
    'purchaseLabelModule',
    [
      ['item_title', 6, 6],
      ['sku_name', 6, 20],
      ['total', 6, 34],
      ['supplier_name', 6, 48],
      ['purchase_sn', 6, 62],
      ['barcode', 6, 78, 26],
    ],
  ],
  allot_label: [
    'allotLabelModule',
    [
      ['item_title', 6, 4],
      ['sku_name', 6, 17],
      ['total', 6, 30],
      ['out_warehouse_name', 6, 43],
      ['in_warehouse_name', 6, 56],
      ['transfer_sn', 6, 69],
      ['barcode', 6, 82, 22],
    ],
  ],
}

/** Seeds receipts for wide and narrow paper, and each type of label in two sizes. */
export function seedReceipts(world: World): void {
  const config = (type: ReceiptType, template_name: string, shown: string[], more: Partial<ReceiptConfig>) => ({
    template_id: nextId(world),
    template_name,
    type,
    ...Object.fromEntries(shown.map((flag) => [`show_${flag}`, 1])),
    show_title_size: 3,
    ...more,
  })
  for (const shop of world.shops) {
    shop.receiptConfigs = Object.entries(SHOWN).flatMap(([type, flags]) => {
      const shown = flags.split(' ')
      return [
        config(type as ReceiptType, '80mm小票', shown, { custom_text: '货款当面点清，谢谢惠顾！', show_item_code: 2 }),
        config(
          type as ReceiptType,
          '58mm小票',
          shown.filter((flag) => !SPARED.test(flag)),
          { custom_text: '谢谢惠顾！' },
        ),
      ]
    })
    for (const [type, [module, elements]] of Object.entries(LABELS)) {
      const label = (name: string, width: number, height: number, placed: Element[]) => ({
        print_template_id: nextId(world),
        name,
        type: type as TemplateType,
        template: JSON.stringify({
          panels: [
            {
              width,
              height,
              printElements: placed.map(([field, left, top, tall]) => ({
                tid: `${module}.${field}`,
                options: { left, top, width: 150, height: tall ?? 0 },
              })),
            },
          ],
        }),
      })
      shop.printTemplates.push(
        label('60×40标签', 60, 40, elements),
        label(
          '50×30标签',
          50,
          30,
          elements.filter(([, , top]) => top < 60),
        ),
      )
    }
  }
}

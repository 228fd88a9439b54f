import { nextId, type World } from '../world'
import { TEMPLATES } from './templates'

/** One shop has printers of all sorts, the other none. */
export function seedPrinting(world: World): void {
  for (const [index, shop] of world.shops.entries()) {
    shop.printTemplates = index
      ? []
      : TEMPLATES.map(([type, name, panels]) => ({ print_template_id: nextId(world), type, name, template: JSON.stringify({ panels }) }))
    shop.networkPrinters = index
      ? []
      : [
          {
            network_printer_id: nextId(world),
            printer_name: '前台电脑',
            ports: [
              { port: 'USB001', printer_name: 'A4激光打印机' },
              { port: 'LPT1', printer_name: '三联针式打印机' },
            ],
          },
          { network_printer_id: nextId(world), printer_name: '仓库打印盒子', ports: [] },
        ]
    const cloud = (type: 'order' | 'shipBill', printer_name: string) => ({ cloud_printer_template_id: nextId(world), type, printer_name })
    shop.cloudPrinters = index ? [] : [cloud('order', '前台云打印机'), cloud('order', '仓库云打印机'), cloud('shipBill', '仓库云打印机')]
  }
}

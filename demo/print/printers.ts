import type { PrintRequest } from '@/features/print/print.api'
import { addPrintout } from '../devices/printouts'
import { needRow, Refusal, type Call } from '../handlers'
import type { Shop } from '../world'
import type { PrintingTables } from './tables'

export function checkCloudPrinters({ cloudPrinters }: Shop, type: PrintingTables['cloudPrinters'][number]['type'], ids: number[]): void {
  if (!ids.length) throw new Refusal('请选择打印设备')
  if (ids.some((id) => !cloudPrinters.some((row) => row.cloud_printer_template_id === id && row.type === type)))
    throw new Refusal('云打印机已解绑，请重新选择')
}

export const printerOf = ({ networkPrinters }: Shop, id: unknown) => needRow(networkPrinters, 'network_printer_id', id, '打印设备不存在')

/** The demo has no real printers: printed pages are shown on the page of devices. */
export function printPages({ world, shop }: Call, { print_data, network_printer_id, device_port }: PrintRequest): void {
  const { printer_name, ports } = printerOf(shop, network_printer_id)
  const port = needRow(ports, 'port', device_port, '设备端口已断开')
  if (!/<body>[^]*\S[^]*<\/body>/.test(print_data)) throw new Refusal('打印内容为空')
  addPrintout(world, { printer: `${printer_name} ${port.printer_name}`, html: print_data })
}

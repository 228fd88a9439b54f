import type { CloudPrinter, NetworkPrinter, PrinterPort, PrintTemplate, TemplateType } from '@/features/print/print.api'

export interface PrintingTables {
  /** the shop's own templates; without any, documents are printed with the built-in ones */
  printTemplates: (PrintTemplate & { type: TemplateType; template: string })[]
  networkPrinters: (NetworkPrinter & { ports: PrinterPort[] })[]
  cloudPrinters: (CloudPrinter & { type: 'order' | 'shipBill' | 'returnOrder' })[]
}

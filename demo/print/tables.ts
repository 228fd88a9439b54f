import type { CloudPrinter, NetworkPrinter, PrinterPort, PrintTemplate, TemplateType } from '@/features/print/print.api'

export interface PrintingTables {
  /** the shop's own; without any, documents have their built-in look */
  printTemplates: (PrintTemplate & { type: TemplateType; template: string })[]
  networkPrinters: (NetworkPrinter & { ports: PrinterPort[] })[]
  cloudPrinters: (CloudPrinter & { type: 'order' | 'shipBill' | 'returnOrder' })[]
}

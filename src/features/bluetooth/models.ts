import type { Paper } from './commands/lines'

export interface PrinterSettings extends Paper {
  system: 'ESC' | 'CPCL'
  type: 'receipt' | 'label'
}

interface Model extends PrinterSettings {
  /** which of the device's writable Bluetooth characteristics receives the print data */
  characteristics: 'first' | 'last'
}

/** Default settings of the known printer models. The empty name is for all others. */
export const equipmentsConfig: Record<string, Model> = {
  A200: { system: 'ESC', pageSize: 58, type: 'receipt', count: 32, characteristics: 'last' },
  MPT: { system: 'ESC', pageSize: 80, type: 'receipt', count: 48, characteristics: 'last' },
  A300: { system: 'CPCL', pageSize: 80, type: 'receipt', count: 48, characteristics: 'first' },
  A400: { system: 'CPCL', pageSize: 110, type: 'receipt', count: 68, characteristics: 'first' },
  TQ200B: { system: 'CPCL', pageSize: 60, type: 'label', count: 32, characteristics: 'first' },
  '': { system: 'ESC', pageSize: 80, type: 'receipt', count: 48, characteristics: 'first' },
}

/** Parts of Bluetooth device names that identify a model. If several match, the last one wins. */
const NAMES = { 'HM-A3': 'A300', MPT: 'MPT', 'HM-A4': 'A400', A200: 'A200', TQ200B: 'TQ200B' }

export const modelNameOf = (device = ''): string => Object.entries(NAMES).findLast(([part]) => device.includes(part))?.[1] ?? ''

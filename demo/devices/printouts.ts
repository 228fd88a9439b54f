import { localTime, nextId, type World } from '../world'

export interface Printout {
  id: number
  created: string
  printer: string
  /** a network printer's sheet */
  html?: string
  /** data that a Bluetooth printer received, one character per byte */
  bytes?: string
}

export interface DeviceTables {
  /** the newest last */
  printouts: Printout[]
  /** weight on the scale in kilograms, as the text that the scale sends */
  weight: string
}

const KEPT = 50

/** Adds a printout to those that the page of devices shows. Only the last 50 are kept. */
export function addPrintout(world: World, sheet: Pick<Printout, 'printer' | 'html' | 'bytes'>): Printout {
  const printout = { id: nextId(world), created: localTime(), ...sheet }
  world.printouts.push(printout)
  world.printouts.splice(0, world.printouts.length - KEPT)
  return printout
}

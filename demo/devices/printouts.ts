import { localTime, nextId, type World } from '../world'

/** What came out of a printer. */
export interface Printout {
  id: number
  created: string
  printer: string
  /** a network printer's sheet */
  html?: string
  /** what a Bluetooth printer got, one character a byte */
  bytes?: string
}

export interface DeviceTables {
  /** the newest last */
  printouts: Printout[]
  /** what lies on the scale, in kilograms, as it is sent */
  weight: string
}

const KEPT = 50

/** Shows a sheet on the page of devices. */
export function printedOut(world: World, sheet: Pick<Printout, 'printer' | 'html' | 'bytes'>): Printout {
  const printout = { id: nextId(world), created: localTime(), ...sheet }
  world.printouts.push(printout)
  world.printouts.splice(0, world.printouts.length - KEPT)
  return printout
}

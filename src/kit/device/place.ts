import { config } from '../config'
import { encodeQuery } from '../request'

/** A position in GCJ-02, as the server, the maps and the navigation apps take it. */
export interface Point {
  lat: number
  lng: number
}

export interface PlaceRegion {
  name: string
  code: number
}

export interface Place extends Point {
  name: string
  /** The whole address, from the province on. */
  address: string
  province: PlaceRegion
  city: PlaceRegion
  district: PlaceRegion
}

/** Finds places by text, by position (the nearest first), or by both. Rejects if the service doesn't answer. */
export async function findPlaces(wanted: { search?: string; city?: string } & Partial<Point>): Promise<Place[]> {
  const response = await fetch(config.places + encodeQuery(wanted), { signal: AbortSignal.timeout(10_000) })
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const places: unknown = await response.json()
  if (!Array.isArray(places)) throw new Error('no places')
  return places as Place[]
}

/** The position of a typed address. */
export async function geocode(address: string, city?: string): Promise<Point | undefined> {
  const [place] = await findPlaces({ search: address, city }).catch(() => [])
  return place && { lat: place.lat, lng: place.lng }
}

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

/** Where the phone is, or nothing when it doesn't say. */
export function position(): Promise<Point | undefined> {
  return new Promise((resolve) => {
    // A question that the user leaves open never ends by itself.
    setTimeout(resolve, 20_000)
    navigator.geolocation?.getCurrentPosition(
      async ({ coords }) => {
        // Most pages with an address never ask for a position: they come without this.
        const gcoord = (await import('gcoord').catch(() => undefined))?.default
        if (!gcoord) return resolve(undefined)
        const [lng, lat] = gcoord.transform([coords.longitude, coords.latitude], gcoord.WGS84, gcoord.GCJ02)
        resolve({ lat: Number(lat.toFixed(6)), lng: Number(lng.toFixed(6)) })
      },
      () => resolve(undefined),
      { enableHighAccuracy: true, timeout: 10_000, maximumAge: 30_000 },
    )
  })
}

/** Places by a text, by a point (the nearest first), or by both. Rejects when the service doesn't answer. */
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

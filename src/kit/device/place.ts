import gcoord from 'gcoord'
import type { Component } from 'vue'
import { config } from '../config'
import { encodeQuery } from '../request'
import { toast } from '../toast'
import { openOverlay } from './overlay'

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
      ({ coords }) => {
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
  return (await response.json()) as Place[]
}

/** The position of a typed address. */
export async function geocode(address: string, city?: string): Promise<Point | undefined> {
  const [place] = await findPlaces({ search: address, city }).catch(() => [])
  return place && { lat: place.lat, lng: place.lng }
}

/** The screen on which a place is chosen. It is built from controls above the kit, so the app hands it in. */
export const placeScreen = { load: (): Promise<{ default: Component }> => Promise.reject(new Error('no place screen')) }

/** Lets the user choose a place on the map, from `start` or from where he is. Nothing when he goes back, and he is told. */
export async function choosePlace(start?: { lat: number | ''; lng: number | '' }): Promise<Place | undefined> {
  const given = start?.lat && start.lng ? start : undefined
  const screen = await placeScreen.load().catch(() => undefined)
  const place = screen && (await openOverlay<Place>(screen.default, { start: given }).answer)
  if (!place) toast('选择地址失败')
  return place
}

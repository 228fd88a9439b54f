import type { Component } from 'vue'
import { toast } from '../toast'
import { openOverlay } from './overlay'
import type { Place } from './place'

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

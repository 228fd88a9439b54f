import type { Component } from 'vue'
import { toast } from '../toast'
import { openOverlay } from './overlay'
import type { Place } from './place'

/**
 * The screen for choosing a place. It uses controls from `src/ui`, which this folder must not import, so the app sets `load`
 * when it starts.
 */
export const placeScreen = { load: (): Promise<{ default: Component }> => Promise.reject(new Error('no place screen')) }

/**
 * Lets the user choose a place on the map, which opens at `start` or at their position. `undefined`: they went back, or the map
 * couldn't be loaded, and a message has told them.
 */
export async function choosePlace(start?: { lat: number | ''; lng: number | '' }): Promise<Place | undefined> {
  const given = start?.lat && start.lng ? start : undefined
  const screen = await placeScreen.load().catch(() => undefined)
  const place = screen && (await openOverlay<Place>(screen.default, { start: given }).answer)
  if (!place) toast('选择地址失败')
  return place
}

import gcoord from 'gcoord'
import type { Point } from './place'

/**
 * Returns the phone's position. `undefined`: it isn't available. Separate from `place.ts`, so that pages that only search for
 * places don't load `gcoord`.
 */
export function position(): Promise<Point | undefined> {
  return new Promise((resolve) => {
    // The browser waits forever if the user doesn't answer its permission request.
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

import gcoord from 'gcoord'
import type { Point } from './place'

/** Where the phone is, or nothing when it doesn't say. Pages that only look for places come without what converts it. */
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

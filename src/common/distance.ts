interface Position {
  lat: number
  lng: number
}

/** Along the earth's surface, with one decimal. */
export function metresBetween(from: Position, to: Position): number {
  const radians = (degrees: number) => (degrees * Math.PI) / 180
  const haversine = (degrees: number) => Math.sin(radians(degrees) / 2) ** 2
  const a = haversine(to.lat - from.lat) + Math.cos(radians(from.lat)) * Math.cos(radians(to.lat)) * haversine(to.lng - from.lng)
  return Number((2 * 6371000 * Math.asin(Math.sqrt(Math.min(1, a)))).toFixed(1))
}

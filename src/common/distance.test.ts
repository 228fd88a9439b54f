import { expect, test } from 'vitest'
import { metresBetween } from './distance'

test.each([
  [39.9, 116.4, 39.9, 116.4, 0],
  [0, 0, 0, 180, 20015086.8],
  [0, 0, 0, 1, 111194.9],
  [60, 10, 60, 10.001, 55.6],
])('the distance from %s, %s to %s, %s', (lat, lng, toLat, toLng, metres) =>
  expect(metresBetween({ lat, lng }, { lat: toLat, lng: toLng })).toBe(metres),
)

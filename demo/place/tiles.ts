import type { Context } from 'hono'

/** The world's width in blocks. A block is the smallest square between streets; in Changsha, it is 130 metres wide. */
const WORLD = 2 ** 18
/** Where the two lines with the number 0 cross: at the northern end of the Orange Isle in Changsha. */
const ORIGIN = { x: 213_329, y: 109_663 }
/** Every so many lines, a river flows from south to north. */
const RIVERS = 1024
const GREEN = '#d3ecd0'

/** How far lines are bent here. With these waves, rivers pass Changsha, Xiangtan and Wuhan about where the real ones do. */
const bend = (at: number) => 2 * Math.sin(at / 22) - 4 * Math.sin(at / 64) - 49 * Math.sin(at / 397)

/** Returns a number from 0 to 1 that looks random, but is always the same for the same place. */
const chance = (i: number, j: number, salt = 0) => Math.abs(Math.sin(i * 127.1 + j * 311.7 + salt * 74.7) * 43_758) % 1

/**
 * Draws a map tile as SVG: a part of a schematic town that covers the whole world. All streets are lines of one bent grid. Every
 * eighth line is a main road, and the smallest streets have gaps. When the map zooms out, every other line disappears, so that a
 * tile always has about four by four squares.
 */
export function mapTile(c: Context): Response {
  const [z, x, y] = ['z', 'x', 'y'].map((name) => Number(c.req.param(name)))
  /** The tile's width and the distance from one line to the next, in blocks. */
  const size = WORLD / 2 ** z
  const step = Math.max(size / 4, 0.5)
  const scale = 256 / size
  const [left, top] = [x * size - ORIGIN.x, y * size - ORIGIN.y]
  /** Where the lines `i` (from north to south) and `j` (from west to east) cross, in pixels. */
  const at = (i: number, j: number) => `${((i + bend(j) - left) * scale).toFixed(1)} ${((j - bend(i) - top) * scale).toFixed(1)}`

  // Finds the lines that cross in the middle of the tile, closer with each round.
  let [u, v] = [left, top]
  for (let round = 0; round < 8; round++) [u, v] = [left + size / 2 - bend(v), top + size / 2 + bend(u)]
  const linesNear = (middle: number) => Array.from({ length: 10 }, (_, index) => (Math.round(middle / step) + index - 5) * step)
  const river = Math.round(u / RIVERS) * RIVERS

  const paths = { house: '', lane: '', street: '', road: '', park: '' }
  const kindOf = (line: number) => (line % (8 * Math.max(step, 1)) === 0 ? 'road' : line % (2 * step) === 0 ? 'street' : 'lane')
  for (const i of linesNear(u))
    for (const j of linesNear(v)) {
      const [corner, east, south] = [at(i, j), at(i + step, j), at(i, j + step)]
      if (i !== river && (kindOf(i) !== 'lane' || chance(i, j) < 0.6)) paths[kindOf(i)] += `M${corner}L${south}`
      if (kindOf(j) !== 'lane' || chance(j, i) < 0.6) paths[kindOf(j)] += `M${corner}L${east}`
      if (z > 16) paths.house += `M${at(i + step * 0.2, j + step / 2)}L${at(i + step * (0.4 + chance(i, j) * 0.4), j + step / 2)}`
      if ([1, 2, 4, 8].some((side) => side >= step && chance(Math.floor(i / side), Math.floor(j / side), side) < 0.06))
        paths.park += `M${corner}L${east}L${at(i + step, j + step)}L${south}z`
    }

  const along = (line: number, crossings: number[]) => `M${crossings.map((j) => at(line, j)).join('L')}`
  const water = along(river, linesNear(v))
  const isle = along(0, [1, 8, 16, 24, 31])
  const draw = (path: string, colour: string, width: number, more = '') =>
    `<path d="${path}" stroke="${colour}" stroke-width="${width}" ${more}/>`
  const thickness = z < 12 ? 0.5 : 1
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256" fill="none" stroke-linecap="round" stroke-linejoin="round">
    <rect width="256" height="256" fill="#eef1f6"/>
    ${draw(paths.house, '#e3e7ee', step * scale * 0.5, 'stroke-linecap="butt"')}
    ${draw(paths.lane, '#fff', 4 * thickness)}
    ${draw(paths.street, '#fff', 7 * thickness)}
    ${draw(paths.park, GREEN, 1, `fill="${GREEN}"`)}
    ${draw(water, GREEN, 7 * scale + Math.min(1.4 * scale, 24))}
    ${draw(water, '#bfe0f7', 7 * scale)}
    ${draw(isle, GREEN, 1.5 * scale)}
    ${draw(paths.road, '#f3dfae', 12 * thickness)}
    ${draw(paths.road, '#fff3d1', 12 * thickness - 2)}
    ${(x + y) % 3 ? '' : '<text x="128" y="128" fill="#98a2b3" font-size="12" font-family="sans-serif" text-anchor="middle">示意地图</text>'}
  </svg>`
  return c.body(svg, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' })
}

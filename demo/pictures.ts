import type { Context } from 'hono'

/** Pictures of the demo shop, drawn on request: `/v3/pictures/text/<colour>/<text>.svg`. */
export function pictures(c: Context): Response {
  const [, colour = '8a97ab', text = ''] = /text\/(\w+)\/(.*)\.svg$/.exec(decodeURIComponent(c.req.path)) ?? []
  return c.body(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200"><rect width="200" height="200" fill="#${colour}"/><text x="100" y="100" fill="#fff" font-family="sans-serif" font-size="${text.length > 1 ? 56 : 96}" text-anchor="middle" dominant-baseline="central">${text.replace(/[<&]/g, '')}</text></svg>`,
    200,
    { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' },
  )
}

import type { Context } from 'hono'
import type { World } from '../world'

/** Serves a page with the route of a delivery, in place of the courier service's own page. */
export function courierRoute(c: Context, { shops }: World) {
  const order = shops.flatMap((shop) => shop.retailOrders).find((row) => row.retail_order_id === Number(c.req.param('id')))
  if (!order) return c.notFound()
  const way = 'M70 560 L70 430 L190 430 L190 270 L300 270 L300 130'
  const isMoving = order.retail_ship_status === 4
  return c.html(`<!doctype html><html lang="zh"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>配送路线</title>
<style>body{margin:0;font:15px sans-serif;background:#eef1f6}svg{display:block;width:100vw;height:100vh}</style>
<svg viewBox="0 0 390 700" preserveAspectRatio="xMidYMid slice">
<g stroke="#fff" stroke-width="14" fill="none"><path d="M0 430H390M0 270H390M0 130H390M0 560H390M70 0V700M190 0V700M300 0V700"/></g>
<path d="${way}" stroke="#0052ff" stroke-width="6" fill="none" stroke-linejoin="round"/>
<g font-size="15" text-anchor="middle"><circle cx="70" cy="560" r="9" fill="#00a870"/><text x="70" y="592">门店</text><circle cx="300" cy="130" r="9" fill="#f5483b"/><text x="300" y="112">收货地址</text></g>
<circle r="13" fill="#ff7d00" stroke="#fff" stroke-width="3"${isMoving ? '' : order.retail_ship_status > 4 ? ' cx="300" cy="130"' : ' cx="70" cy="560"'}>${isMoving ? `<animateMotion dur="40s" repeatCount="indefinite" path="${way}"/>` : ''}</circle>
</svg></html>`)
}

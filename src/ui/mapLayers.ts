import * as L from 'leaflet'

/**
 * Leaflet's internal API that lets a layer draw itself on the canvas. Markers are drawn, because thousands of DOM elements would
 * slow down every frame.
 */
interface OnCanvas {
  _renderer: { _drawing: boolean; _ctx: CanvasRenderingContext2D }
  _pxBounds: L.Bounds
}

const BLUE = '#0052ff'
const [WIDTH, HEIGHT] = [32, 40]

let pin: HTMLCanvasElement | undefined

/** Returns the marker's picture, which is drawn only once. Its tip is at the centre of the lower edge. */
function pinPicture(): HTMLCanvasElement {
  if (pin) return pin
  pin = document.createElement('canvas')
  // Same resolution as Leaflet's canvas: drawing a picture that has to be scaled takes twice as long on a slow phone.
  const scale = L.Browser.retina ? 2 : 1
  pin.width = WIDTH * scale
  pin.height = HEIGHT * scale
  const ctx = pin.getContext('2d')!
  ctx.scale(scale, scale)
  ctx.fillStyle = BLUE
  ctx.strokeStyle = '#fff'
  ctx.lineWidth = 2
  const outline = new Path2D('M16 38.5C16 38.5 3 24.5 3 15a13 13 0 0 1 26 0C29 24.5 16 38.5 16 38.5z')
  ctx.fill(outline)
  ctx.stroke(outline)
  ctx.fillStyle = '#fff'
  ctx.arc(16, 15, 5, 0, Math.PI * 2)
  ctx.fill()
  return pin
}

export class Pin extends L.CircleMarker {
  declare _point: L.Point
  declare _pxBounds: L.Bounds
  declare _renderer: OnCanvas['_renderer']

  _updateBounds() {
    // The touch area is larger than the visible pin.
    this._pxBounds = L.bounds(this._point.subtract([20, HEIGHT]), this._point.add([20, 4]))
  }
  _updatePath() {
    const { _ctx: ctx, _drawing } = this._renderer
    if (!_drawing) return
    // Drawing a line before may have left the canvas translucent.
    ctx.globalAlpha = 1
    ctx.drawImage(pinPicture(), this._point.x - WIDTH / 2, this._point.y - HEIGHT, WIDTH, HEIGHT)
  }
  _containsPoint(point: L.Point) {
    return this._pxBounds.contains(point)
  }
}

/** A dotted line with arrows. */
export class Way extends L.Polyline {
  declare _parts: L.Point[][]
  declare _renderer: OnCanvas['_renderer'] & { _updatePoly: (layer: Way) => void }

  _updatePath() {
    this._renderer._updatePoly(this)
    if (!this._renderer._drawing) return
    for (const [from, to] of this._parts) drawArrows(this._renderer._ctx, from, to)
  }
}

export const wayStyle: L.PolylineOptions = { color: BLUE, weight: 5, opacity: 0.8, dashArray: '0.1 10', interactive: false }

export const areaStyle: L.PathOptions = { color: BLUE, weight: 2, fillOpacity: 0.15, interactive: false }

function drawArrows(ctx: CanvasRenderingContext2D, from: L.Point, to: L.Point): void {
  const length = from.distanceTo(to)
  const arrows = length < 30 ? 0 : Math.max(1, Math.round(length / 80))
  const { x, y } = to.subtract(from)
  for (let arrow = 0; arrow < arrows; arrow++) {
    const share = (arrow + 0.5) / arrows
    ctx.save()
    ctx.translate(from.x + x * share, from.y + y * share)
    ctx.rotate(Math.atan2(y, x))
    ctx.fillStyle = BLUE
    ctx.fill(new Path2D('M10 0L-7 -8L-3 0L-7 8z'))
    ctx.restore()
  }
}

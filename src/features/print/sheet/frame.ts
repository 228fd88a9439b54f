import type { Panel } from '../template'
import css from './sheet.css?raw'

/** What the paper of a template's further panels goes by; that of the first needs no name. */
export const paperName = (panel: number) => (panel ? `panel${panel}` : '')

/** Names the size of the paper: a browser shrinks to its own what doesn't. */
const paperOf = ({ width, height }: Panel, at: number) => `\n@page ${paperName(at)} { size: ${width}mm ${height}mm }`

/** Pages as a document of their own, which needs nothing but its pictures. */
export const documentOf = (pages: string, panels: Panel[] = []) => `<!DOCTYPE html>
<html lang="en">
<head><meta charset="UTF-8"><meta name="viewport" content="width=device-width, initial-scale=1.0"><title>Document</title><style>${css}${panels.map(paperOf).join('')}</style></head>
<body>${pages}</body>
</html>`

/** Between the pages on screen, in pixels. */
export const GAP = 8

/** How pages look in the app, beside how they print. Those out of sight cost the phone nothing. */
export const onScreen = `
  html { background: #e5e6eb }
  body { width: fit-content; margin: 0; padding: ${GAP}px ${GAP}px 0 }
  .page { margin: 0 auto ${GAP}px; background: #fff; content-visibility: auto }
  .page:last-child { content-visibility: visible }
`

import type { Panel } from '../template'
import css from './sheet.css?raw'

/** Returns the CSS page name of a panel. The first panel uses the unnamed `@page` rule. */
export const paperName = (panel: number) => (panel ? `panel${panel}` : '')

/** Returns the `@page` rule with the paper size of a panel. Without it, browsers shrink the page to their own default size. */
const pageRule = ({ width, height }: Panel, at: number) => `\n@page ${paperName(at)} { size: ${width}mm ${height}mm }`

/** Wraps pages in a complete HTML document. It has to load nothing but its pictures. */
export const htmlDocument = (pages: string, panels: Panel[] = []) => `<!DOCTYPE html>
<html lang="en">
<head><meta charset="UTF-8"><meta name="viewport" content="width=device-width, initial-scale=1.0"><title>Document</title><style>${css}${panels.map(pageRule).join('')}</style></head>
<body>${pages}</body>
</html>`

/** Gap between the pages on screen, in pixels. */
export const GAP = 8

/** Additional styles for showing pages in the app. Pages out of view aren't rendered, which saves time on phones. */
export const screenStyles = `
  html { background: #e5e6eb }
  body { width: fit-content; margin: 0; padding: ${GAP}px ${GAP}px 0 }
  .page { margin: 0 auto ${GAP}px; background: #fff; content-visibility: auto }
  .page:last-child { content-visibility: visible }
`

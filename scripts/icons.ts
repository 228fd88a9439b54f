import { copyFileSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import subsetFont from 'subset-font'
import plugin from 'tailwindcss/plugin'
import type { Plugin } from 'vite'

/**
 * Icons are glyphs of a font, because cheap phones take milliseconds to draw each icon as a separate picture. The class
 * `icon-truck-line` makes an `<i>` show one.
 */
const FONT = 'node_modules/remixicon/fonts/remixicon'
const MADE = 'node_modules/.icons'

const codes = Object.fromEntries(
  [...readFileSync(`${FONT}.css`, 'utf8').matchAll(/\.ri-(.+):before \{ content: "\\(\w+)"/g)].map(([, name, code]) => [name, code]),
)

export default plugin(({ matchComponents }) => {
  // In browsers that support the second form, screen readers don't read the glyph aloud.
  matchComponents({ icon: (code) => ({ '&::before': { content: [`"\\${code}"`, `"\\${code}" / ""`] } }) }, { values: codes })
})

/** Creates the font file: with all icons during development, in a build with those that the app uses. */
export function iconFont(): Plugin {
  return {
    name: 'icon-font',
    async config(_, { command }) {
      mkdirSync(MADE, { recursive: true })
      if (command === 'serve') return copyFileSync(`${FONT}.woff2`, `${MADE}/icons.woff2`)
      const sources = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((name) => /\.(vue|ts|css)$/.test(name))
      const names = sources.flatMap((name) => readFileSync(`src/${name}`, 'utf8').match(/(?<=\bicon-)[a-z0-9-]+/g) ?? [])
      const letters = [...new Set(names)].map((name) => (codes[name] ? String.fromCodePoint(parseInt(codes[name], 16)) : ''))
      writeFileSync(`${MADE}/icons.woff2`, await subsetFont(readFileSync(`${FONT}.ttf`), letters.join(''), { targetFormat: 'woff2' }))
    },
  }
}

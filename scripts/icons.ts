import { copyFileSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import subsetFont from 'subset-font'
import plugin from 'tailwindcss/plugin'
import type { Plugin } from 'vite'

/**
 * Icons are letters of a font: cheap phones take milliseconds for each icon drawn as a picture of its own.
 * The class `icon-truck-line` makes an `<i>` show one.
 */
const FONT = 'node_modules/remixicon/fonts/remixicon'
const MADE = 'node_modules/.icons'

const codes = Object.fromEntries(
  [...readFileSync(`${FONT}.css`, 'utf8').matchAll(/\.ri-(.+):before \{ content: "\\(\w+)"/g)].map(([, name, code]) => [name, code]),
)

export default plugin(({ matchComponents }) => {
  // The second form, where it is known, keeps the letter from being read out.
  matchComponents({ icon: (code) => ({ '&::before': { content: [`"\\${code}"`, `"\\${code}" / ""`] } }) }, { values: codes })
})

/** Prepares the font: whole while the app is developed, else with the icons that it uses. */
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

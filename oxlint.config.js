import { readdirSync } from 'node:fs'

/** The app's layers. A file may import from its own layer and from those before it. Type imports are always allowed. */
const LAYERS = ['kit', 'common', 'ui', 'features', 'pages']

/**
 * The same for the business areas in `src/features`, which prevents circular imports. An area may use all rows above it, but
 * not the other areas in its own row. Requests (`*.api.ts`) may be imported everywhere.
 */
const AREAS = [
  ['alerts', 'media', 'place', 'session', 'shield', 'supplier'],
  ['fields', 'settings', 'split', 'workbench'],
  ['goods'],
  ['document', 'price', 'staff'],
  ['bluetooth', 'customer', 'print', 'scan'],
  ['market', 'share', 'statistics', 'stock', 'visit'],
  ['finance', 'order', 'sorting'],
  ['chargeback', 'purchase', 'shipping'],
  ['retail'],
]

/** Matches what doesn't end in `.api`, because the linter's patterns have no negation. */
const NO_API = '.*([^i]|[^p]i|[^a]pi|[^.]api)$'

const forbid = (files, ...regexes) => ({
  files,
  rules: {
    'typescript/no-restricted-imports': ['error', { patterns: regexes.map((regex) => ({ regex, allowTypeImports: true })) }],
  },
})

const layers = LAYERS.slice(0, -1).map((layer, at) => forbid([`src/${layer}/**`], `^@/(${LAYERS.slice(at + 1).join('|')})/`))

const unplaced = readdirSync(`${import.meta.dirname}/src/features`).filter((area) => !AREAS.flat().includes(area))
if (unplaced.length) throw new Error(`Give src/features/${unplaced[0]} its place in oxlint.config.js`)

const areas = AREAS.flatMap((row, at) =>
  row.map((area) => {
    const others = AREAS.slice(at)
      .flat()
      .filter((other) => other !== area)
    return forbid([`src/features/${area}/**`], '^@/pages/', `^@/features/(${others.join('|')})/${NO_API}`)
  }),
)

export default {
  plugins: ['typescript', 'unicorn', 'import', 'vue'],
  categories: { correctness: 'error' },
  ignorePatterns: ['dist', 'node_modules'],
  rules: { 'import/no-cycle': ['error', { ignoreTypes: true }] },
  overrides: [...layers, ...areas, { files: ['**/*.test.ts'], rules: { 'typescript/no-restricted-imports': 'off' } }],
}

import { expect, test } from 'vitest'

const pages = import.meta.glob<string>('/src/pages/**/*.vue', { query: '?raw', import: 'default', eager: true })

test('every page reads the parameters of its own route', () => {
  for (const [file, source] of Object.entries(pages)) {
    for (const [, route] of source.matchAll(/usePage<'(.*?)'>/g)) expect(`/src/${route}.vue`).toBe(file)
  }
})

import { expect, test } from 'vitest'

const pages = import.meta.glob<string>('/src/pages/**/*.vue', { query: '?raw', import: 'default', eager: true })

test('a page reads what its own line of the page table says', () => {
  for (const [file, source] of Object.entries(pages)) {
    for (const [, route] of source.matchAll(/usePage<'(.*?)'>/g)) expect(`/src/${route}.vue`).toBe(file)
  }
})

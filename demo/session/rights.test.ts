import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { allTags } from './rights'

test('the administrator has every right that the app asks for', () => {
  const asking = /(?:mayDo|hasRight|withRight)\('(\w+)'|\bright(?:: |=)['"]([a-z_]+)['"]|\bapp\('[^']+', '(\w+)'/g
  const asked = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.(ts|vue)$/.test(file))
    .flatMap((file) => [...readFileSync(`src/${file}`, 'utf8').matchAll(asking)].map((found) => found.slice(1).find(Boolean)!))
  expect(asked).toContain('order_list')
  const known = allTags()
  expect([...new Set(asked)].filter((tag) => !known.includes(tag))).toEqual([])
})

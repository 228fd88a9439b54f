import { readdirSync } from 'node:fs'
import type { Request } from '@playwright/test'
import { expect, test, top } from './fixture'

const built = readdirSync('src/pages', { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.vue'))
  .map((file) => `pages/${file.replace(/\.vue$/, '')}`)
  .sort()

const AT_ONCE = 12

for (let first = 0; first < built.length; first += AT_ONCE) {
  const routes = built.slice(first, first + AT_ONCE)
  test(`every page opens by its address, also without a query, from ${routes[0]} on`, async ({ demo, page }) => {
    const open = new Set<Request>()
    page.on('request', (request) => open.add(request))
    for (const end of ['requestfinished', 'requestfailed'] as const) page.on(end as 'requestfinished', (request) => open.delete(request))
    await demo.open()
    await expect(page.getByRole('heading', { name: '工作台' })).toBeVisible()
    for (const route of routes) {
      await test.step(route, async () => {
        await page.goto('about:blank')
        open.clear()
        await page.goto(`${demo.url}/#/${route}`)
        await expect(top(page)).not.toBeEmpty()
        await expect.poll(() => open.size).toBe(0)
      })
    }
  })
}

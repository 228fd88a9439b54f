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
  test(`every page opens by its address, also without a query, from ${routes[0]} on`, async ({ context, demo, page }) => {
    await demo.open()
    await expect(page.getByRole('heading', { name: '工作台' })).toBeVisible()
    for (const route of routes) {
      await test.step(route, async () => {
        // In a window of its own: a page that lacks its query may still be on its way home when the next one opens.
        const tab = await context.newPage()
        const open = new Set<Request>()
        tab.on('request', (request) => open.add(request))
        for (const end of ['requestfinished', 'requestfailed'] as const) tab.on(end as 'requestfinished', (request) => open.delete(request))
        await tab.goto(`${demo.url}/#/${route}`)
        await expect(top(tab)).not.toBeEmpty()
        await expect.poll(() => open.size).toBe(0)
        await tab.close()
      })
    }
  })
}

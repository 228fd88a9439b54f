import { readdirSync } from 'node:fs'
import { expect, test, top } from './fixture'

const built = readdirSync('src/pages', { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.vue'))
  .map((file) => `pages/${file.replace(/\.vue$/, '')}`)
  .sort()

test('every page opens by its address, also without a query', async ({ demo, page }) => {
  test.setTimeout(15_000 + built.length * 2_000)
  await demo.open()
  await expect(page.getByRole('heading', { name: '工作台' })).toBeVisible()
  for (const route of built) {
    await test.step(route, async () => {
      await page.goto('about:blank')
      await page.goto(`${demo.url}/#/${route}`)
      await expect(top(page)).not.toBeEmpty()
      await page.waitForLoadState('networkidle')
    })
  }
})

// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { startPages } from './stack'
import { storage } from './storage'
import { topPage } from './topPage'

test('pressing Back twice after a reload still asks the page whether it may be left', async () => {
  const pages = ['pages/order/order-add/index', 'pages/customer/customer-add/index']
  storage.set('token', 'abcdefgh')
  for (const [depth, route] of pages.entries())
    history[depth ? 'pushState' : 'replaceState']({ key: depth + 1, route, query: {}, depth, session: 'abcdefgh' }, '', `#/${route}`)
  let letLoad = () => {}
  const loading = new Promise<void>((resolve) => (letLoad = resolve))
  await startPages(
    { [`/src/${pages[0]}.vue`]: async () => (await loading, { default: {} }), [`/src/${pages[1]}.vue`]: async () => ({ default: {} }) },
    async () => ({ screens: {}, mayOpen: () => true }),
  )
  const guard = vi.fn(() => false)
  topPage.value!.guards.push(guard)
  const moved = () => new Promise((resolve) => addEventListener('popstate', () => setTimeout(resolve, 50), { once: true }))
  for (const _ of [1, 2]) {
    history.back()
    await moved()
  }
  letLoad()
  await vi.waitFor(() => expect(guard).toHaveBeenCalled())
  expect(topPage.value!.route).toBe(pages[1])
})

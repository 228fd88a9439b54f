import { existsSync } from 'node:fs'
import { defineConfig } from '@playwright/test'

/** Debian's browser, else Playwright's own. */
const debian = (name: string) => (existsSync(`/usr/bin/${name}`) ? { executablePath: `/usr/bin/${name}` } : undefined)
/**
 * The full browser, for tests that need a fake camera or microphone, or push messages. All others run in a headless one, which
 * takes half the time.
 */
export const wholeBrowser = debian('chromium') ?? { channel: 'chromium' }

// The demo supplier uses the phone's time zone. Otherwise, the two would disagree about "today" for hours.
const zone = 'Asia/Shanghai'
process.env.TZ = zone

export default defineConfig({
  testDir: 'tests',
  fullyParallel: true,
  workers: process.env.CI ? 8 : 4,
  // A machine that stalls for a moment shouldn't fail a whole run; what is broken fails twice.
  retries: 1,
  timeout: 60_000,
  expect: { timeout: 15_000 },
  reporter: [['list']],
  use: {
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    timezoneId: zone,
    serviceWorkers: 'block',
    screenshot: 'only-on-failure',
    launchOptions: debian('chromium-headless-shell'),
  },
})

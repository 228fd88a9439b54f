import { existsSync } from 'node:fs'
import { defineConfig } from '@playwright/test'

/** Debian's browser, else Playwright's own. */
const debian = (name: string) => (existsSync(`/usr/bin/${name}`) ? { executablePath: `/usr/bin/${name}` } : undefined)
/** The one without windows takes half the time, but has no pretended camera or microphone and no push messages. */
export const wholeBrowser = debian('chromium') ?? { channel: 'chromium' }

// The demo supplier keeps the phone's time: between two zones "today" would be two days for hours.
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

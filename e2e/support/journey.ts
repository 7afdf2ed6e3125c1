import {
  test as base,
  expect,
  type BrowserContextOptions,
  type Locator,
  type PlaywrightTestArgs,
  type PlaywrightTestOptions,
  type PlaywrightWorkerArgs,
  type PlaywrightWorkerOptions,
  type TestType,
} from '@playwright/test'
import { startSandbox, type Sandbox } from '../../sandbox/server'
import { driveApp, type App } from './app'
import { PHONE } from './phone'

export { expect }

interface Fixtures {
  /** This test's own server, with a fresh world. */
  sandbox: Sandbox
  app: App
  /** The page on top. Covered pages stay in the document, so look for things in here. */
  screen: Locator
}

type BuiltIn = PlaywrightTestArgs & Omit<PlaywrightTestOptions, 'screen'>

// Playwright has an option named `screen` too. Gathering the browser's options here frees the name;
// those that `test.use` may set are the ones listed, and any other goes into `contextOptions`.
const phone = (base as unknown as TestType<BuiltIn, PlaywrightWorkerArgs & PlaywrightWorkerOptions>).extend<{
  _combinedContextOptions: BrowserContextOptions
}>({
  _combinedContextOptions: (
    { contextOptions, baseURL, viewport, userAgent, permissions, reducedMotion },
    use,
  ) => use({ ...PHONE, ...contextOptions, baseURL, viewport, userAgent, permissions, reducedMotion }),
})

export const test = phone.extend<Fixtures>({
  // eslint-disable-next-line no-empty-pattern -- Playwright reads a fixture's needs from this pattern
  sandbox: async ({}, use) => {
    const sandbox = await startSandbox({ appDir: process.env.APP_DIR })
    await use(sandbox)
    await sandbox.close()
    expect.soft(sandbox.unserved, 'calls that the sandbox does not serve').toEqual([])
    expect.soft(sandbox.crashes, 'errors in the sandbox').toEqual([])
  },

  baseURL: ({ sandbox }, use) => use(sandbox.url),

  app: [
    async ({ page, sandbox }, use) => {
      const app = await driveApp(page, sandbox)
      await use(app)
      expect.soft(app.uncaught, 'uncaught errors').toEqual([])
    },
    { auto: true },
  ],

  screen: ({ app }, use) => use(app.screen),
})

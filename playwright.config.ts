import { defineConfig } from '@playwright/test'
import { PHONE } from './e2e/support/phone'
import { findBrowser, oldestBrowser } from './scripts/browser'

// Workers inherit this, so two runs in one checkout keep out of each other's results.
const run = (process.env.E2E_RUN ??= String(process.pid))

const args = [
  // The app starts a thousand times and runs for seconds: keep its frame and its compiled scripts, and do not optimise them.
  '--disable-features=RenderDocument,ScriptStreaming,BackgroundResourceFetch,PaintHolding',
  '--js-flags=--max-opt=1',
  // Else each start of the app would get a new process, in which nothing is compiled yet.
  '--process-per-site',
  '--use-fake-device-for-media-stream=fps=5',
  '--use-fake-ui-for-media-stream',
  '--autoplay-policy=no-user-gesture-required',
  '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1, EXCLUDE localhost',
]

const oldestPath = oldestBrowser()
const oldest = {
  name: 'oldest browser',
  // With a graphics process, it often opens no page; and it has to be told that this is a touch screen.
  use: {
    launchOptions: {
      executablePath: oldestPath,
      args: [...args, '--disable-gpu', '--touch-events=enabled'],
    },
  },
}

export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.e2e.ts',
  outputDir: `test-results/${run}`,
  globalSetup: './e2e/support/setup.ts',
  fullyParallel: true,
  workers: Number(process.env.WORKERS) || 2,
  forbidOnly: !!process.env.CI,
  reporter: 'list',
  timeout: 60_000,
  expect: { timeout: 10_000 },
  use: {
    ...PHONE,
    // A new browser context for every test would cost a third of the run.
    reuseContext: !process.env.FRESH,
    actionTimeout: 15_000,
    screenshot: 'only-on-failure',
    permissions: ['camera', 'microphone', 'clipboard-read', 'clipboard-write'],
    reducedMotion: 'reduce',
    launchOptions: { executablePath: await findBrowser(), args },
  },
  projects: process.env.OLDEST
    ? [oldest]
    : // Its one journey is long, and would run alone at the end.
      [{ ...oldest, testMatch: oldestPath ? 'doctors-day.e2e.ts' : [] }, {}],
})

import { execFileSync, execSync, spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const USUAL_PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
]

const starts = (browser: string) => spawnSync(browser, ['--version']).status === 0

function installedBrowser() {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const onPath = NAMES.flatMap((name) => folders.map((folder) => join(folder, name)))
  return onPath.filter(existsSync).find(starts) ?? USUAL_PLACES.find(existsSync)
}

function installSystemPackages(packages: string) {
  if (process.getuid?.() !== 0) throw new Error(`The test browser needs: sudo apt-get install ${packages}`)
  execSync(`apt-get update -qq && apt-get install -y -qq --no-install-recommends ${packages}`, {
    stdio: 'inherit',
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
}

/** The Chromium that comes inside an npm package; it takes two libraries and its fonts from the machine. */
async function packagedBrowser() {
  if (process.platform !== 'linux') throw new Error('Install Chrome, or name a browser in BROWSER_PATH.')
  const { default: chromium } = await import('@sparticuz/chromium')
  const browser = await chromium.executablePath()
  if (!starts(browser)) installSystemPackages('libnss3 libexpat1 fonts-noto-cjk')
  execFileSync(browser, ['--version'])
  return browser
}

/** The browser named by BROWSER_PATH, else the machine's own, else a packaged one. */
export async function findBrowser() {
  return (process.env.BROWSER_PATH ||= installedBrowser() ?? (await packagedBrowser()))
}

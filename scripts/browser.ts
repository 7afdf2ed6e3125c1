import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { delimiter, join, resolve } from 'node:path'
import { brotliDecompressSync } from 'node:zlib'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const USUAL_PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
]
const SYSTEM_PACKAGES = 'libnss3 libexpat1 fontconfig fonts-noto-cjk'

const hasPackagedBrowsers = process.platform === 'linux' && process.arch === 'x64'
const isRoot = process.getuid?.() === 0
const starts = (browser: string) => spawnSync(browser, ['--version']).status === 0

function installedBrowser() {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const onPath = NAMES.flatMap((name) => folders.map((folder) => join(folder, name)))
  return onPath.filter(existsSync).find(starts) ?? USUAL_PLACES.find(existsSync)
}

const hasChineseFont = () => spawnSync('fc-list', [':lang=zh']).stdout?.length > 0

/** Installs what the packaged browser needs. Without apt this fails, and an installed browser is used. */
function installSystemPackages() {
  const install = `apt-get update -qq && apt-get install -y -qq --no-install-recommends ${SYSTEM_PACKAGES}`
  spawnSync(install, {
    shell: true,
    stdio: 'inherit',
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
}

/** The headless Chromium inside an npm package. It opens a page in less than half a full browser's time. */
async function packagedBrowser() {
  if (!hasPackagedBrowsers) return undefined
  // This variable is for the packaged browser. Its package would set it while other threads read the environment, which
  // crashes now and then.
  process.env.FC_FONTATIONS = '1'
  const { default: chromium } = await import('@sparticuz/chromium')
  return chromium.executablePath()
}

async function chooseBrowser() {
  const packaged = await packagedBrowser()
  if (packaged && isRoot && !(starts(packaged) && hasChineseFont())) installSystemPackages()
  if (packaged && starts(packaged)) return packaged
  const installed = installedBrowser()
  if (installed) return installed
  throw new Error(
    `Install Chrome or name a browser in BROWSER_PATH. On Linux these suffice: ${SYSTEM_PACKAGES}`,
  )
}

/** The browser named by BROWSER_PATH, else the packaged one, else the machine's own. */
export async function findBrowser() {
  return (process.env.BROWSER_PATH ||= await chooseBrowser())
}

/**
 * The oldest Chromium that the app supports, if this machine can run it. It is unpacked here: its own package would
 * take the newer Chromium's file for its own.
 */
export function oldestBrowser() {
  const packed = 'node_modules/chromium-92/bin/chromium.br'
  if (!hasPackagedBrowsers || !existsSync(packed)) return undefined
  const file = resolve('.cache/chromium-92')
  if (!existsSync(file)) {
    mkdirSync('.cache', { recursive: true })
    const unpacked = `${file}-${process.pid}`
    writeFileSync(unpacked, brotliDecompressSync(readFileSync(packed)), { mode: 0o755 })
    renameSync(unpacked, file)
  }
  return file
}

// The icon and splash of a native project, drawn from the app's logo over those of Capacitor's template.
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { chromium } from '@playwright/test'
import { findBrowser } from './browser'

/** Styles for the logo, by purpose. The logo's `rect` is its background. */
const LOOKS = {
  logo: '',
  round: 'rect { rx: 50% }',
  // The icon for iOS, which rounds the corners itself and refuses transparency.
  square: 'rect { rx: 0 }',
  // Android's adaptive icon: the launcher cuts its own shape out of the middle two thirds.
  adaptive: 'svg { scale: calc(2 / 3) } rect { rx: 0; scale: 1.6; transform-origin: center }',
  splash: 'html { background: #fff } svg { scale: 0.12 }',
}

type Picture = [path: string, side: number, look: keyof typeof LOOKS]

async function draw(pictures: Picture[]) {
  const logo = readFileSync('src/static/logo.svg', 'utf8')
  const frame = 'body { margin: 0 } svg { display: block; width: 100vw; height: 100vh; overflow: visible }'
  const browser = await chromium.launch({ executablePath: await findBrowser() })
  try {
    const page = await browser.newPage()
    for (const [path, side, look] of pictures) {
      await page.setViewportSize({ width: side, height: side })
      await page.setContent(`<!doctype html><style>${frame} ${LOOKS[look]}</style>${logo}`)
      await page.screenshot({ path, omitBackground: look === 'logo' || look === 'round' })
    }
  } finally {
    await browser.close()
  }
}

const RES = 'android/app/src/main/res'
const DENSITIES = { mdpi: 1, hdpi: 1.5, xhdpi: 2, xxhdpi: 3, xxxhdpi: 4 }

const ANDROID_SPLASH = `<?xml version="1.0" encoding="utf-8"?>
<layer-list xmlns:android="http://schemas.android.com/apk/res/android">
    <item android:drawable="@android:color/white" />
    <item><bitmap android:gravity="center" android:src="@drawable/splash_logo" /></item>
</layer-list>
`

export async function drawAndroidPictures() {
  await draw(
    Object.entries(DENSITIES).flatMap(([density, scale]): Picture[] => [
      [`${RES}/mipmap-${density}/ic_launcher.png`, 48 * scale, 'logo'],
      [`${RES}/mipmap-${density}/ic_launcher_round.png`, 48 * scale, 'round'],
      [`${RES}/mipmap-${density}/ic_launcher_foreground.png`, 108 * scale, 'adaptive'],
      [`${RES}/drawable-${density}/splash_logo.png`, 96 * scale, 'logo'],
    ]),
  )
  // The template's splash is one picture stretched over the screen, which would distort the logo.
  for (const folder of readdirSync(RES))
    if (folder.startsWith('drawable')) rmSync(`${RES}/${folder}/splash.png`, { force: true })
  writeFileSync(`${RES}/drawable/splash.xml`, ANDROID_SPLASH)
}

const ASSETS = 'ios/App/App/Assets.xcassets'

function imageSet(name: string, side: number, look: Picture[2]) {
  const contents = readFileSync(`${ASSETS}/${name}/Contents.json`, 'utf8')
  const { images } = JSON.parse(contents) as { images: { filename: string }[] }
  return images.map(({ filename }): Picture => [`${ASSETS}/${name}/${filename}`, side, look])
}

export const drawIosPictures = () =>
  draw([...imageSet('AppIcon.appiconset', 1024, 'square'), ...imageSet('Splash.imageset', 2732, 'splash')])

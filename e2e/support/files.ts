import type { Page } from '@playwright/test'
import { fileAt } from '../../sandbox/engine/files'
import type { Sandbox } from '../../sandbox/server'

interface ChosenFile {
  name: string
  mimeType: string
  buffer: Buffer
}

/** The EXIF orientation of a photo that has to be turned to the right by 90°. */
const TURN_RIGHT = Buffer.from(
  'ffe1002245786966' + '00004d4d002a00000008' + '000101120003000000010006' + '000000000000',
  'hex',
)

/** A picture from the phone's album. */
export const photo = async (page: Page): Promise<ChosenFile> => ({
  name: 'photo.png',
  mimeType: 'image/png',
  buffer: await page.screenshot(),
})

/** A photo of a lab sheet as a phone takes it: 12 megapixels, 3 MB, on its side, with an EXIF orientation. */
export async function labPhoto(page: Page): Promise<ChosenFile> {
  const address = await page.evaluate(() => {
    const [grain, sheet] = [
      { width: 500, height: 500 },
      { width: 4000, height: 3000 },
    ].map((size) => Object.assign(document.createElement('canvas'), size).getContext('2d'))
    if (!grain || !sheet) throw new Error('2D drawing is not available')
    for (let at = 0; at < 250_000; at++) {
      grain.fillStyle = `rgb(0 0 0 / ${(at * 7919) % 13}%)`
      grain.fillRect(at % 500, at / 500, 1, 1)
    }
    // Draws the lab sheet lying on its side, with its top on the left, as a phone that was held upright stores it.
    sheet.setTransform(0, -1, 1, 0, 0, 3000)
    sheet.fillStyle = '#f4f1ea'
    sheet.fillRect(0, 0, 3000, 4000)
    sheet.fillStyle = '#222'
    sheet.font = '32px sans-serif'
    for (let row = 0; row < 70; row++)
      sheet.fillText(
        `${row + 1}　中性粒细胞绝对值 NEUT#　1.${row + 10} ↓　10^9/L　1.80–6.30`,
        200,
        200 + row * 52,
      )
    sheet.fillStyle = sheet.createPattern(grain.canvas, 'repeat') ?? ''
    sheet.fillRect(0, 0, 3000, 4000)
    return sheet.canvas.toDataURL('image/jpeg', 0.9)
  })
  const picture = Buffer.from(address.split(',')[1] ?? '', 'base64')
  return {
    name: 'photo.jpg',
    mimeType: 'image/jpeg',
    buffer: Buffer.concat([picture.subarray(0, 2), TURN_RIGHT, picture.subarray(2)]),
  }
}

/** Pictures for the pages of a paper record. The number of the page is added as a last byte, which decoders ignore. */
export async function numbered(page: Page, count: number): Promise<ChosenFile[]> {
  const { buffer, ...picture } = await photo(page)
  return Array.from({ length: count }, (_, index) => ({
    ...picture,
    buffer: Buffer.concat([buffer, Buffer.from([index + 1])]),
  }))
}

/** The page numbers of the pictures at these addresses. */
export const numbersOf = ({ world }: Sandbox, addresses: readonly (string | undefined)[] = []) =>
  addresses.map((address = '') => fileAt(world, address)?.bytes.at(-1))

/** The pictures and recordings that the phone stores until they are uploaded. */
export const heldFiles = (page: Page) =>
  page.evaluate(async () => (await (await caches.open('saved-files')).keys()).map(({ url }) => url))

/**
 * Holds all further uploads until the returned function is called. The route stays: removing it can block a script that
 * a restarted app is just loading.
 */
export async function holdUploads(page: Page) {
  let isHeld = true
  await page.route('**/oss', (route) => (isHeld ? undefined : route.continue()))
  return () => void (isHeld = false)
}

/** Chooses files in the file chooser that `open` brings up: one photo, unless others are given. */
export async function chooseFiles(page: Page, open: () => Promise<unknown>, files?: ChosenFile[]) {
  const chosen = files ?? [await photo(page)]
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), open()])
  await chooser.setFiles(chosen)
}

/** A picture that the sandbox has drawn, such as a QR code. */
export const drawnPicture = async (page: Page, address: string): Promise<ChosenFile> => ({
  name: 'picture.svg',
  mimeType: 'image/svg+xml',
  buffer: await (await page.request.get(address)).body(),
})

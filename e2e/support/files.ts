import type { Page } from '@playwright/test'

interface ChosenFile {
  name: string
  mimeType: string
  buffer: Buffer
}

/** A picture as from the phone's album. */
export const photo = async (page: Page): Promise<ChosenFile> => ({
  name: 'photo.png',
  mimeType: 'image/png',
  buffer: await page.screenshot(),
})

/** Answers the file chooser that `open` brings up; with one photo, unless given other files. */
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

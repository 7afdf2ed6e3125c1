import { createCanvas, exportCanvas } from './canvas'
import { saveFile } from './download'
import { provider, requireProvider } from './providers'
import { isShell } from './system'

export type PictureSource = 'album' | 'camera'

export interface AlbumProvider {
  /** Rejects when the album refuses the picture. */
  save(picture: Blob): Promise<void>
}

declare module '@/platform/providers' {
  interface Providers {
    album: AlbumProvider
  }
}

interface PickOptions {
  /** How many may be picked; 1 by default. A browser knows only one or any number, and may give more. */
  count?: number
  /** Without one, the phone offers both. */
  source?: PictureSource
}

function pickFiles(accept: string, { count = 1, source }: PickOptions): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), {
    type: 'file',
    accept,
    multiple: count > 1,
    hidden: true,
  })
  if (source === 'camera') input.setAttribute('capture', 'environment')
  // iOS drops the choice made for an input that is not in the document.
  document.body.append(input)
  return new Promise((resolve) => {
    input.onchange = input.oncancel = () => {
      resolve([...(input.files ?? [])])
      input.remove()
    }
    input.click()
  })
}

/** Opens the picture picker, from a tap. Empty when it is cancelled. */
export const pickPictures = (options: PickOptions = {}) => pickFiles('image/*', options)

/** Opens the video picker, from a tap. */
export const pickVideo = async (): Promise<File | undefined> => (await pickFiles('video/*', {}))[0]

/** A JPEG copy at a quality of 1 to 100. Rejects when the picture cannot be read. */
export async function compress(picture: Blob, quality: number): Promise<File> {
  const bitmap = await createImageBitmap(picture)
  const context = createCanvas(bitmap.width, bitmap.height)
  // JPEG has no transparency, and would show it as black.
  context.fillStyle = '#fff'
  context.fillRect(0, 0, bitmap.width, bitmap.height)
  context.drawImage(bitmap, 0, 0)
  bitmap.close()
  return exportCanvas(context, 'picture.jpg', quality / 100)
}

/** Saves a picture to the album, or to the downloads in a browser. Rejects when that is refused. */
export async function saveToAlbum(picture: Blob): Promise<void> {
  // A shell's web view ignores download links, which would pass for a success.
  const album = isShell ? requireProvider('album') : provider('album')
  if (album) return album.save(picture)
  const extension = /^image\/(\w+)/.exec(picture.type)?.[1] ?? 'jpg'
  saveFile(picture, `tavio-${Date.now()}.${extension}`)
}

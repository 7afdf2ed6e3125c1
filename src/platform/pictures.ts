import { createCanvas, exportCanvas, loadPicture } from './canvas'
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

const PHOTO = /^image\/(jpeg|heic|heif)$/
const SMALL_BYTES = 400_000
const LONG_SIDE = 2500
/** Keeps the text of a long screenshot or a panorama legible. */
const SHORT_SIDE = 1250
const QUALITY = 0.85

/** By how much a picture of this size is made smaller: 1 leaves it as it is. */
export const shrinkScale = (width: number, height: number) =>
  Math.min(1, Math.max(LONG_SIDE / Math.max(width, height), SHORT_SIDE / Math.min(width, height)))

/** A large photo as a smaller, upright JPEG that can still be read. Anything else comes back as it is. */
export async function shrink(picture: Blob): Promise<Blob> {
  if (!PHOTO.test(picture.type) || picture.size <= SMALL_BYTES) return picture
  const address = URL.createObjectURL(picture)
  try {
    // Unlike an `ImageBitmap`, an image is turned the right way up by every browser.
    const image = await loadPicture(address)
    const { naturalWidth: width, naturalHeight: height } = image
    const scale = shrinkScale(width, height)
    if (scale === 1) return picture
    const context = createCanvas(width, height, scale)
    context.imageSmoothingQuality = 'high'
    context.drawImage(image, 0, 0)
    const smaller = await exportCanvas(context, 'picture.jpg', QUALITY)
    return smaller.size < picture.size ? smaller : picture
  } catch {
    return picture
  } finally {
    URL.revokeObjectURL(address)
  }
}

/** Saves a picture to the album, or to the downloads in a browser. Rejects when that is refused. */
export async function saveToAlbum(picture: Blob): Promise<void> {
  // A shell's web view ignores download links, which would pass for a success.
  const album = isShell ? requireProvider('album') : provider('album')
  if (album) return album.save(picture)
  const extension = /^image\/(\w+)/.exec(picture.type)?.[1] ?? 'jpg'
  saveFile(picture, `tavio-${Date.now()}.${extension}`)
}

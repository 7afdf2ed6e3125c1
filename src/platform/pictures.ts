import { saveFile } from './download'
import { provider, requireProvider } from './providers'
import { isShell, systemInfo } from './system'

export interface AlbumProvider {
  /**
   * Saves a picture to the phone's album. Rejects when the album refuses it. Resolves with false when the doctor chose
   * not to save it.
   */
  save(picture: Blob): Promise<boolean | void>
}

declare module '@/platform/providers' {
  interface Providers {
    album: AlbumProvider
  }
}

function pickFiles(accept: string, { count = 1, fromCamera = false } = {}): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), {
    type: 'file',
    accept,
    multiple: count > 1,
    hidden: true,
  })
  if (fromCamera) input.setAttribute('capture', 'environment')
  // The field must be in the document, or iOS drops the chosen files.
  document.body.append(input)
  return new Promise((resolve) => {
    input.onchange = input.oncancel = () => {
      resolve([...(input.files ?? [])])
      input.remove()
    }
    input.click()
  })
}

/**
 * Opens the picture picker. Must be called from a tap. Empty when it is cancelled. A browser knows only one picture or
 * any number, so more than `count` may come.
 */
export const pickPictures = (count?: number) => pickFiles('image/*', { count })

/** Whether the picture picker doesn't offer the camera: that of Android's web view shows only files. */
export const pickerLacksCamera = () => isShell && systemInfo().platform === 'android'

/** Opens the camera for a photo. Must be called from a tap. Empty when it is cancelled. */
export const takePicture = () => pickFiles('image/*', { fromCamera: true })

/** Opens the video picker. Must be called from a tap. */
export const pickVideo = async (): Promise<File | undefined> => (await pickFiles('video/*'))[0]

/**
 * Saves a picture to the album, or to the downloads in a browser. Rejects when that is refused, and resolves with
 * false when the doctor chose not to.
 */
export async function saveToAlbum(picture: Blob): Promise<boolean> {
  // In a shell only a provider can save the picture. The web view ignores download links, which would pass for a
  // success.
  const album = isShell ? requireProvider('album') : provider('album')
  if (album) return (await album.save(picture)) !== false
  const extension = /^image\/(\w+)/.exec(picture.type)?.[1] ?? 'jpg'
  saveFile(picture, `tavio-${Date.now()}.${extension}`)
  return true
}

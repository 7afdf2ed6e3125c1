import { saveFile } from './download'
import { provider, requireProvider } from './providers'
import { isShell } from './system'

export interface AlbumProvider {
  /** Rejects when the album refuses the picture. */
  save(picture: Blob): Promise<void>
}

declare module '@/platform/providers' {
  interface Providers {
    album: AlbumProvider
  }
}

function pickFiles(accept: string, count = 1): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), {
    type: 'file',
    accept,
    multiple: count > 1,
    hidden: true,
  })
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

/**
 * Opens the picture picker, from a tap. Empty when it is cancelled. A browser knows only one picture or any number,
 * so more than `count` may come.
 */
export const pickPictures = (count?: number) => pickFiles('image/*', count)

/** Opens the video picker, from a tap. */
export const pickVideo = async (): Promise<File | undefined> => (await pickFiles('video/*'))[0]

/** Saves a picture to the album, or to the downloads in a browser. Rejects when that is refused. */
export async function saveToAlbum(picture: Blob): Promise<void> {
  // A shell's web view ignores download links, which would pass for a success.
  const album = isShell ? requireProvider('album') : provider('album')
  if (album) return album.save(picture)
  const extension = /^image\/(\w+)/.exec(picture.type)?.[1] ?? 'jpg'
  saveFile(picture, `tavio-${Date.now()}.${extension}`)
}

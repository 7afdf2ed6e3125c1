// Makes smaller copies of a picture. Runs as a worker, or the screen would freeze for a moment with every photo.
import { shrinkScale, tileScale } from './legibleSize'
import type { Copies } from './pictureCopies'

const PHOTO = /^image\/(jpeg|heic|heif)$/
const JPEG = { type: 'image/jpeg', quality: 0.85 }

function drawn(picture: ImageBitmap | OffscreenCanvas, scale: number) {
  const canvas = new OffscreenCanvas(Math.round(picture.width * scale), Math.round(picture.height * scale))
  const context = canvas.getContext('2d')
  if (!context) throw new Error('2D drawing is not available')
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas
}

/**
 * Makes both copies of a picture: the one to send and the thumbnail. They are upright, since `createImageBitmap` turns
 * a photo as the photo's own data says. Decoding is the slow part, so it is done once.
 */
async function copy(picture: Blob): Promise<Partial<Copies>> {
  const bitmap = await createImageBitmap(picture)
  const scale = PHOTO.test(picture.type) ? shrinkScale(bitmap.width, bitmap.height) : 1
  const smaller = scale < 1 ? drawn(bitmap, scale) : undefined
  const source = smaller ?? bitmap
  const tile = drawn(source, tileScale(source.width, source.height))
  return {
    sent: await smaller?.convertToBlob(JPEG),
    // Only a photo's thumbnail is a JPEG. Other pictures may be transparent in places, which a JPEG can't be.
    tile: await tile.convertToBlob(smaller ? JPEG : undefined),
  }
}

onmessage = ({ data }: MessageEvent<Blob>) => copy(data).then(postMessage, () => postMessage({}))

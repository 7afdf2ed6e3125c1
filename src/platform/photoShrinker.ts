// Runs as a worker: the screen would stand still for a moment with every photo.
import { shrinkScale } from './legibleSize'

const QUALITY = 0.85

/** Upright, since a bitmap is turned as the photo's own data says. Undefined for one that is small enough. */
async function shrink(photo: Blob) {
  const bitmap = await createImageBitmap(photo)
  const scale = shrinkScale(bitmap.width, bitmap.height)
  if (scale === 1) return undefined
  const canvas = new OffscreenCanvas(Math.round(bitmap.width * scale), Math.round(bitmap.height * scale))
  const context = canvas.getContext('2d')
  if (!context) return undefined
  context.imageSmoothingQuality = 'high'
  context.drawImage(bitmap, 0, 0, canvas.width, canvas.height)
  return canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY })
}

onmessage = ({ data }: MessageEvent<Blob>) => shrink(data).then(postMessage, () => postMessage(undefined))

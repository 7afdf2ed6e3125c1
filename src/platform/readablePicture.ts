/** How JPEG, PNG, GIF, WebP, TIFF, and HEIC with its kin begin. Not every browser draws the last two. */
const BEGINNINGS = /^(?:\xff\xd8\xff|\x89PNG|GIF8|RIFF.{4}WEBP|II\*|MM.\*|.{4}ftyp)/s

function isDrawn(file: Blob) {
  const address = URL.createObjectURL(file)
  const picture = new Image()
  return new Promise<boolean>((resolve) => {
    picture.onload = () => resolve(true)
    picture.onerror = () => resolve(false)
    picture.src = address
  }).finally(() => URL.revokeObjectURL(address))
}

/** Whether a chosen file is a picture at all. One that only this browser can't draw is. */
export async function isReadablePicture(file: Blob) {
  const bytes = await file
    .slice(0, 12)
    .arrayBuffer()
    .catch(() => new ArrayBuffer())
  if (!bytes.byteLength) return false
  return BEGINNINGS.test(String.fromCharCode(...new Uint8Array(bytes))) || isDrawn(file)
}

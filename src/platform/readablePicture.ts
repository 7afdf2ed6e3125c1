/** How TIFF, and HEIC with its kin, begin: not every browser draws them. */
const UNDRAWN = /^(?:II\*|MM.\*|.{4}ftyp)/s

function isDrawn(file: Blob) {
  const address = URL.createObjectURL(file)
  const picture = new Image()
  return new Promise<boolean>((resolve) => {
    picture.onload = () => resolve(true)
    picture.onerror = () => resolve(false)
    picture.src = address
  }).finally(() => URL.revokeObjectURL(address))
}

/** A photo's size and first lines can be read many times faster than the whole. */
const START_BYTES = 256 * 1024

/** Whether a chosen file is a picture at all. One that only this browser can't draw is. */
export async function isReadablePicture(file: Blob) {
  const bytes = await file
    .slice(0, 12)
    .arrayBuffer()
    .catch(() => new ArrayBuffer())
  if (!bytes.byteLength) return false
  if (UNDRAWN.test(String.fromCharCode(...new Uint8Array(bytes)))) return true
  return (file.size > START_BYTES && (await isDrawn(file.slice(0, START_BYTES)))) || isDrawn(file)
}

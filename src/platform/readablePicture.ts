/** Matches the first bytes of TIFF and HEIC files, which not every browser can draw. */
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

/**
 * How many bytes of a photo are read to test it. Its size and first lines can be read many times faster than the whole.
 */
const START_BYTES = 256 * 1024

/** Whether a chosen file is a picture. A TIFF or HEIC file counts as one even if this browser can't draw it. */
export async function isReadablePicture(file: Blob) {
  const bytes = await file
    .slice(0, 12)
    .arrayBuffer()
    .catch(() => new ArrayBuffer())
  if (!bytes.byteLength) return false
  if (UNDRAWN.test(String.fromCharCode(...new Uint8Array(bytes)))) return true
  return (file.size > START_BYTES && (await isDrawn(file.slice(0, START_BYTES)))) || isDrawn(file)
}

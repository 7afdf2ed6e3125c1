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

/** Whether a chosen file is a picture at all. One that only this browser can't draw is. */
export async function isReadablePicture(file: Blob) {
  const bytes = await file
    .slice(0, 12)
    .arrayBuffer()
    .catch(() => new ArrayBuffer())
  if (!bytes.byteLength) return false
  return UNDRAWN.test(String.fromCharCode(...new Uint8Array(bytes))) || isDrawn(file)
}

/** The copies of a picture that the doctor has chosen. */
export interface Copies {
  /** The copy that is sent to the server: a large photo smaller and upright, yet legible; anything else as it is. */
  sent: Blob
  /** The copy for the thumbnail. Large photos would make the screen slow. */
  tile: Blob
}

const SMALL_BYTES = 400_000

/**
 * Makes the copies of a picture. For a picture that is small, or can't be read here, both copies are the picture
 * itself.
 */
export async function copyPicture(picture: Blob): Promise<Copies> {
  if (picture.size <= SMALL_BYTES) return { sent: picture, tile: picture }
  const worker = new Worker(new URL('./pictureCopier.ts', import.meta.url), { type: 'module' })
  const copies = await new Promise<Partial<Copies>>((resolve) => {
    worker.onmessage = ({ data }) => resolve(data)
    worker.onerror = () => resolve({})
    worker.postMessage(picture)
  })
  worker.terminate()
  const { sent = picture, tile = picture } = copies
  return { sent: sent.size < picture.size ? sent : picture, tile }
}

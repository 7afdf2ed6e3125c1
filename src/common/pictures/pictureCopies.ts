import { copyPicture, type Copies } from '@/platform/pictureCopies'
import { limitConcurrency } from './concurrency'

// Runs two copying tasks at a time, since a phone has no memory for more large photos.
const copyInTurn = limitConcurrency(2)
const known = new WeakMap<Blob, Promise<Copies>>()

/**
 * The copies of a picture for its thumbnail and its upload, which are made only once. If `signal` aborts while the
 * picture is still waiting, no copies are made.
 */
export function copiesOf(picture: Blob, signal?: AbortSignal): Promise<Copies> {
  const copies =
    known.get(picture) ??
    copyInTurn(async () => (signal?.aborted ? { sent: picture, tile: picture } : copyPicture(picture)))
  known.set(picture, copies)
  return copies
}

/** Frees the memory of a picture's copies. */
export const forgetCopies = (picture: Blob) => known.delete(picture)

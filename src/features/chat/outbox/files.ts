import { getUserId } from '@/common/signIn'
import { storeVoice, uploadPicture, type UploadAuth } from '@/common/upload'
import { logger } from '@/platform/logger'
import { keepFile, readFile, removeFile, savedPath } from '@/platform/savedFiles'

/** Where the device has no room for them, the files last until the app ends. */
const held = new Map<string, Blob>()
const uploads = new Map<string, { ticket: Promise<UploadAuth | undefined>; end: AbortController }>()

const nameOf = (id: string) => `unsent/${getUserId()}/${id}`

/** Keeps a picture or a recording until it is dropped. */
export function holdFile(id: string, file: Blob) {
  held.set(id, file)
  keepFile(nameOf(id), file).catch(logger.errLogger)
}

/** Undefined when the system has cleared it away. */
export const heldFile = async (id: string) =>
  held.get(id) ?? (await readFile(savedPath(nameOf(id))).catch(logger.errLogger)) ?? undefined

async function upload(
  id: string,
  kind: 'Picture' | 'Voice',
  options: { onProgress: (percent: number) => void; signal: AbortSignal },
) {
  const file = await heldFile(id)
  if (!file) return undefined
  return kind === 'Voice'
    ? storeVoice(file, { ...options, showError: false })
    : uploadPicture(file, { ...options, uploadSource: 'Communication' })
}

/** Resolves with undefined if it failed. Whoever asks meanwhile gets the same upload. */
export async function uploadHeld(
  id: string,
  kind: 'Picture' | 'Voice',
  onProgress: (percent: number) => void,
) {
  const end = new AbortController()
  const begun = uploads.get(id) ?? { ticket: upload(id, kind, { onProgress, signal: end.signal }), end }
  uploads.set(id, begun)
  const ticket = await begun.ticket
  if (!ticket) uploads.delete(id)
  return ticket
}

/** Forgets a file, and ends its upload. */
export function dropFile(id: string) {
  held.delete(id)
  uploads.get(id)?.end.abort()
  uploads.delete(id)
  removeFile(savedPath(nameOf(id))).catch(logger.errLogger)
}

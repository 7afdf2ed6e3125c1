import { dropFile, readUnsentFile } from '@/common/pictures/unsentFiles'
import { storeVoice, uploadPicture, type UploadAuth } from '@/common/pictures/upload'

const uploads = new Map<string, { ticket: Promise<UploadAuth | undefined>; end: AbortController }>()

async function upload(
  id: string,
  kind: 'Picture' | 'Voice',
  options: { onProgress: (percent: number) => void; signal: AbortSignal },
) {
  const file = await readUnsentFile(id)
  if (!file) return undefined
  return kind === 'Voice'
    ? storeVoice(file, { ...options, showError: false })
    : uploadPicture(file, { ...options, uploadSource: 'Communication' })
}

/** Uploads the file of a message; undefined after a failure. Further calls for the same message get the same upload. */
export async function uploadMessageFile(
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

/** Deletes a message's file from the phone, and aborts its upload. */
export function dropMessageFile(id: string) {
  uploads.get(id)?.end.abort()
  uploads.delete(id)
  void dropFile(id)
}

import { getUserId } from '@/common/signIn'
import { storeVoice, uploadPicture, type UploadAuth } from '@/common/upload'
import { logger } from '@/platform/logger'
import { keepFile, readFile, removeFile, savedPath } from '@/platform/savedFiles'
import type { Unsent } from './api'

/** Where the device has no room for them, the files last until the app ends. */
const held = new Map<string, Blob>()
const uploads = new Map<string, Promise<UploadAuth | undefined>>()

const nameOf = (messageCode: string) => `unsent/${getUserId()}/${messageCode}`

/** Keeps the picture or the recording of a message until it is uploaded. */
export function holdFile(messageCode: string, file: Blob) {
  held.set(messageCode, file)
  keepFile(nameOf(messageCode), file).catch(logger.errLogger)
}

/** Undefined when the system has cleared it away. */
export const heldFile = async (messageCode: string) =>
  held.get(messageCode) ??
  (await readFile(savedPath(nameOf(messageCode))).catch(logger.errLogger)) ??
  undefined

async function upload({ msgType, messageCode }: Unsent['outgoing'], onProgress: (percent: number) => void) {
  const file = await heldFile(messageCode)
  if (!file) return undefined
  if (msgType === 'Voice') return storeVoice(file, { onProgress, showError: false })
  return uploadPicture(file, { onProgress, uploadSource: 'Communication' })
}

/** Resolves with undefined if it failed. Pictures may begin before it is their turn to be sent. */
export async function uploadHeld(outgoing: Unsent['outgoing'], onProgress: (percent: number) => void) {
  const { messageCode } = outgoing
  const begun = uploads.get(messageCode) ?? upload(outgoing, onProgress)
  uploads.set(messageCode, begun)
  const ticket = await begun
  if (!ticket) uploads.delete(messageCode)
  return ticket
}

export function dropFile(messageCode: string) {
  held.delete(messageCode)
  uploads.delete(messageCode)
  removeFile(savedPath(nameOf(messageCode))).catch(logger.errLogger)
}

import { logger } from '@/platform/logger'
import { keepFile, readFile, removeFile, savedPath } from '@/platform/savedFiles'

/** Where the device has no room for them, the files last until the app ends. */
const held = new Map<string, Blob>()

const nameOf = (messageCode: string) => `unsent/${messageCode}`

/** Keeps the picture or the recording of a message until it is uploaded. */
export function holdFile(messageCode: string, file: Blob) {
  held.set(messageCode, file)
  keepFile(nameOf(messageCode), file).catch(logger.errLogger)
}

export const heldFile = async (messageCode: string) =>
  held.get(messageCode) ??
  (await readFile(savedPath(nameOf(messageCode))).catch(logger.errLogger)) ??
  undefined

export function dropFile(messageCode: string) {
  held.delete(messageCode)
  removeFile(savedPath(nameOf(messageCode))).catch(logger.errLogger)
}

import { logger } from '@/platform/logger'
import { keepFile, readFile, removeFile, removeFiles, savedPath } from '@/platform/savedFiles'
import { getUserId } from '../server/session'
import { storage } from '../storage'

// Pictures and recordings on their way to the server, those of a chat and of a form alike. They outlive the app as long as
// a stored message or draft names them. Where the device has no room for them, they last until the app ends.

const held = new Map<string, { file: Blob; kept: Promise<string | undefined> }>()

const nameOf = (id: string) => `unsent/${getUserId()}/${id}`

/** Keeps a picture or a recording until it is dropped. */
export function saveUnsentFile(id: string, file: Blob) {
  const kept = keepFile(nameOf(id), file).catch((failure: unknown) => void logger.errLogger(failure))
  held.set(id, { file, kept })
}

/** Undefined when the system has cleared it away. */
export const readUnsentFile = async (id: string) =>
  held.get(id)?.file ?? (await readFile(savedPath(nameOf(id))).catch(logger.errLogger)) ?? undefined

export async function dropFile(id: string) {
  const named = savedPath(nameOf(id))
  const kept = held.get(id)?.kept
  held.delete(id)
  // The doctor whose file this is may have signed out by now.
  await removeFile((await kept) ?? named).catch(logger.errLogger)
}

// An ended app may have left some that nothing names any more.
removeFiles('unsent/', storage.holdsText).catch(logger.errLogger)

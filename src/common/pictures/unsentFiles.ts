import { logger } from '@/platform/logger'
import { keepFile, readFile, removeFile, removeFiles, savedPath } from '@/platform/savedFiles'
import { getUserId } from '../server/session'
import { storage } from '../storage'

// Pictures and recordings that are not uploaded yet, of chats and of forms. They stay on the phone after the app has
// ended, as long as a stored message or draft refers to them. If the device has no room, they are lost when the app
// ends.

const filesInMemory = new Map<string, { file: Blob; path: Promise<string | undefined> }>()

const nameOf = (id: string) => `unsent/${getUserId()}/${id}`

/** Keeps a picture or a recording until it is dropped. */
export function saveUnsentFile(id: string, file: Blob) {
  const path = keepFile(nameOf(id), file).catch((failure: unknown) => void logger.errLogger(failure))
  filesInMemory.set(id, { file, path })
}

/** Reads a stored file; undefined if the system has removed it. */
export const readUnsentFile = async (id: string) =>
  filesInMemory.get(id)?.file ?? (await readFile(savedPath(nameOf(id))).catch(logger.errLogger)) ?? undefined

export async function dropFile(id: string) {
  const named = savedPath(nameOf(id))
  const path = filesInMemory.get(id)?.path
  filesInMemory.delete(id)
  // `named` was worked out before this wait, since the doctor whose file it is may sign out meanwhile.
  await removeFile((await path) ?? named).catch(logger.errLogger)
}

/** Removes the files to which no stored message or draft refers any more. */
export const removeIdleFiles = () => void removeFiles('unsent/', storage.holdsText).catch(logger.errLogger)

// Removes those of earlier runs.
removeIdleFiles()

const ROOT = 'https://saved.invalid/'
const shelf = () => caches.open('saved-files')

/** The path of a kept file. */
export const savedPath = (name: string) => ROOT + name

/** Keeps a file across restarts and returns its path. Rejects where the device has no room or no store. */
export async function keepFile(name: string, file: Blob): Promise<string> {
  const path = savedPath(name)
  await (await shelf()).put(path, new Response(file))
  return path
}

/** Reads a kept file; undefined when the system has cleared it away. */
export async function readFile(path: string): Promise<Blob | undefined> {
  return (await (await shelf()).match(path))?.blob()
}

export async function removeFile(path: string) {
  await (await shelf()).delete(path)
}

/** Removes the kept files in a folder, except those whose name `isNeeded`. */
export async function removeFiles(folder: string, isNeeded: (name: string) => boolean) {
  const files = await shelf()
  for (const { url } of await files.keys()) {
    const name = url.slice(url.lastIndexOf('/') + 1)
    if (url.startsWith(savedPath(folder)) && !isNeeded(name)) await files.delete(url)
  }
}

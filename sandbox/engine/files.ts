import { table, type World } from '../world'

export interface StoredFile {
  type: string
  bytes: Buffer
  /** The texts of the QR codes that the picture shows. */
  codes?: string[]
  /** The text of a document that the sandbox has drawn, for the preview service. */
  text?: { title: string; lines: readonly string[] }
}

export const STORE_PATH = '/oss'

/** The object store's content, by key. */
export const filesIn = table(() => new Map<string, StoredFile>())

export const fileAddress = (world: World, key: string) => `${world.origin}${STORE_PATH}/${key}`

/** Puts a file into the object store and returns its public address. */
export function storeFile(world: World, key: string, file: StoredFile): string {
  filesIn(world).set(key, file)
  return fileAddress(world, key)
}

/** The file behind a public address, whatever picture query the address carries. */
export function fileAt(world: World, address: string): StoredFile | undefined {
  if (!URL.canParse(address, world.origin)) return undefined
  return filesIn(world).get(new URL(address, world.origin).pathname.slice(STORE_PATH.length + 1))
}

import { until } from '@vueuse/core'
import { reactive } from 'vue'
import type { Page } from '@/runtime/page'
import { oneAtATime } from '../latest'
import { storage } from '../storage'
import {
  endUploads,
  isPictureLost,
  pendingPictures,
  pictures,
  type OutgoingPicture,
} from './outgoingPictures'
import { copiesOf } from './pictureCopies'
import { dropFile, readUnsentFile, saveUnsentFile } from './unsentFiles'
import { uploadPicture, type UploadSource } from './upload'

/**
 * The end of a picture's address: the id under which its file is stored, and the kind of upload. After a restart the
 * upload goes on with these.
 */
const ADDRESS = /([\da-f-]{36})#?(\w*)$/

function send(address: string, found: Promise<Blob | undefined>, whole?: string) {
  const [, id = '', uploadSource] = ADDRESS.exec(address) ?? []
  const leaving = new AbortController()
  const { signal } = leaving

  async function prepare() {
    const picture = await found
    if (!picture || signal.aborted) return undefined
    state.whole ??= URL.createObjectURL(picture)
    const { sent, tile } = await copiesOf(picture, signal)
    if (signal.aborted) return undefined
    state.tile = tile === picture ? state.whole : URL.createObjectURL(tile)
    // Only a picture's small copy is stored, since the phone has no room for dozens of large photos.
    saveUnsentFile(id, sent)
    return picture
  }

  async function attempt(): Promise<void> {
    Object.assign(state, { percent: 0, failed: false })
    const picture = await prepared
    if (!picture) return state.drop()
    const onProgress = (percent: number) => (state.percent = percent)
    const options = { uploadSource: (uploadSource || undefined) as UploadSource | undefined }
    state.ticket = await uploadPicture(picture, { ...options, onProgress, signal })
    state.failed = !state.ticket
    if (!state.ticket) return
    // Puts the picture's address on the server into the stored drafts: they outlive the app, and the address on the
    // phone doesn't.
    storage.replaceText(address, state.ticket.url)
    void dropFile(id)
  }

  const state = reactive<OutgoingPicture>({
    whole,
    percent: 0,
    failed: false,
    send: oneAtATime(attempt),
    drop() {
      leaving.abort()
      pictures.delete(address)
      for (const own of new Set([state.whole, state.tile])) if (own) URL.revokeObjectURL(own)
      void dropFile(id)
    },
  })
  const prepared = prepare()
  pictures.set(address, state)
  void state.send()
}

/** When a page closes, aborts the uploads of its pictures, except for those in a stored draft. */
function endWith(page: Page, addresses: string[]) {
  void until(() => page.place)
    .toBe('gone', { flush: 'post' })
    .then(() => endUploads(addresses))
}

/**
 * Uploads the pictures that the doctor has chosen. Returns the addresses by which forms and drafts refer to them from
 * now on.
 */
export function sendChosen(chosen: Blob[], uploadSource: UploadSource, page: Page) {
  const addresses = chosen.map((picture) => {
    const whole = URL.createObjectURL(picture)
    const address = `${whole}#${uploadSource}`
    send(address, Promise.resolve(picture), whole)
    return address
  })
  endWith(page, addresses)
  return addresses
}

/** Resumes the uploads of the pictures in a restored draft. */
export function resumeUploads(draft: unknown, page: Page) {
  const addresses = pendingPictures(draft).filter(isPictureLost)
  for (const address of addresses) send(address, readUnsentFile(ADDRESS.exec(address)?.[1] ?? ''))
  if (addresses.length) endWith(page, addresses)
}

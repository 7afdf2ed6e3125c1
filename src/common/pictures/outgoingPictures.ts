import { shallowReactive } from 'vue'
import { runCancellable } from '@/runtime/cancellableSends'
import { topPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { isLogin } from '../server/session'
import { storage } from '../storage'

// A chosen picture has an address on this phone at once. Forms, articles and drafts hold this address like any other. A
// call that contains one waits for the upload, and is sent with the picture's address on the server.

/**
 * The address of a picture on this phone. It counts only at the beginning of a text or after a quotation mark: anywhere
 * else somebody has typed it.
 */
const LOCAL_ADDRESS = /(^|")(blob:[^"\\\s]*?[\da-f-]{36}(?:#\w+)?)/g

/** A picture that the doctor has chosen on this phone, with the state of its upload. */
export interface OutgoingPicture {
  /** The address of the picture's thumbnail, once there is one. */
  tile?: string
  /** The address of the full picture, once that is available. */
  whole?: string
  /** How much of the picture has been uploaded, from 0 to 100. */
  percent: number
  failed: boolean
  /** The picture's address on the server and the check of it (`UploadAuth`), once the upload has ended. */
  ticket?: { url: string; isPassed?: number }
  /** Starts the upload, or retries it after a failure. */
  send(): Promise<void>
  /** Aborts the upload and forgets the picture. */
  drop(): void
}

/** The pictures that the doctor has chosen on this phone, by the address that forms and drafts hold. */
export const pictures = shallowReactive(new Map<string, OutgoingPicture>())

/**
 * A picture that the doctor has chosen on this phone, with the state of its upload. Undefined for any other picture,
 * and for one that the phone has lost.
 */
export const outgoingPicture = (address: string) => pictures.get(address)

/** Whether the phone has lost a picture: the app ended before the upload, and the system has removed the file. */
export const isPictureLost = (address: string) => address.startsWith('blob:') && !pictures.has(address)

/**
 * The address of a picture's thumbnail; large photos would hold up the screen. A picture that was chosen here has none until
 * its small copy is ready.
 */
export const thumbnailOf = (address: string) =>
  address.startsWith('blob:') ? pictures.get(address)?.tile : address

/** The address of the full picture, for the preview. */
export const fullPictureOf = (address: string) => pictures.get(address)?.whole ?? address

/**
 * The pictures in a form, a draft or a request that have not arrived yet: `pendingPictures(form).length` of them are
 * still on their way or have failed.
 */
export function pendingPictures(content: unknown): string[] {
  const found = (JSON.stringify(content) ?? '').matchAll(LOCAL_ADDRESS)
  const addresses = new Set(Array.from(found, ([, , address = '']) => address))
  return [...addresses].filter((address) => !pictures.get(address)?.ticket)
}

/**
 * Says how many pictures are not uploaded yet, such as "2张图片", for the question on leaving; empty if there are none.
 */
export function pendingPicturesText(content: unknown) {
  const { length } = pendingPictures(content)
  return length ? `${length}张图片` : ''
}

/**
 * Waits until all pictures of the content are uploaded, and retries those that fail. A toast says how many are missing.
 * True once all are uploaded. Pictures that are removed from the content meanwhile no longer count.
 */
export async function uploadPendingPictures(
  content: () => unknown,
  page: Page | undefined,
  mayGoOn: () => Promise<boolean>,
) {
  /** Shows a toast about the missing pictures. On another page it also names the form that they belong to. */
  function say(text: string) {
    const about = topPage() === page ? '' : (page?.title ?? '')
    if (isLogin()) msg(`${about}\n${text}`.trim())
  }
  let missing = pendingPictures(content())
  if (missing.some(isPictureLost)) {
    say(`有${missing.filter(isPictureLost).length}张未上传，请重新选择`)
    return false
  }
  if (missing.length) say(`还有${missing.length}张未上传，完成后自动提交`)
  const failedOnce = new Set<string>()
  while (missing.length) {
    await Promise.all(missing.map((address) => pictures.get(address)?.send()))
    if (!(await mayGoOn())) return false
    missing = pendingPictures(content())
    const failed = missing.filter((address) => pictures.get(address)?.failed ?? true)
    if (failed.some((address) => failedOnce.has(address))) {
      say(`还有${missing.length}张未上传，请重试`)
      return false
    }
    failed.forEach((address) => failedOnce.add(address))
  }
  return true
}

/**
 * Waits until all pictures of the content are uploaded. For pictures that are saved or sent without a form. Undefined
 * if the doctor has left the page meanwhile.
 */
export const picturesArrived = (content: () => unknown, page = topPage()) =>
  runCancellable(page, (mayGoOn) => uploadPendingPictures(content, page, mayGoOn))

/** Replaces the phone's address of each uploaded picture in a text by the server's. */
export const withServerAddresses = (text: string) =>
  text.replace(
    LOCAL_ADDRESS,
    (_found, before: string, address: string) => before + (pictures.get(address)?.ticket?.url ?? address),
  )

/** Aborts the uploads of a closed page, except for the pictures in a stored draft. */
export function endUploads(addresses: string[]) {
  for (const address of pendingPictures(addresses))
    if (!storage.holdsText(address)) pictures.get(address)?.drop()
}

/**
 * Retries the failed uploads. Called when the phone is online again or the app returns to the foreground: phones break
 * uploads off in the background.
 */
export const resumePictures = () => pictures.forEach((picture) => picture.failed && void picture.send())

export const forgetPictures = () => pictures.forEach((picture) => picture.drop())

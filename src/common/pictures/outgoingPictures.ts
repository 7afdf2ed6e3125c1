import { shallowReactive } from 'vue'
import { topPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { unlessStopped } from '@/runtime/stoppableSends'
import { isLogin } from '../server/session'
import { storage } from '../storage'
import type { UploadAuth } from './upload'

// A chosen picture has an address on this phone at once. Forms, articles and drafts hold it like any other address, in
// its place among the others. What goes to the server waits for it and names it by the address that it has got there.

/**
 * The address of a picture on this phone. Only at the beginning of a text or behind a quotation mark does it stand for
 * the picture; anywhere else somebody has written it.
 */
const LOCAL_ADDRESS = /(^|")(blob:[^"\\\s]*?[\da-f-]{36}(?:#\w+)?)/g

export interface OutgoingPicture {
  /** The address of the picture's small copy, once there is one. */
  tile?: string
  /** The address of the whole picture, once that is at hand. */
  whole?: string
  /** How much has been sent, from 0 to 100. */
  percent: number
  failed: boolean
  /** The permission to store the picture, once the object store has it. */
  ticket?: UploadAuth
  /** Starts the upload, or starts it anew after a failure. */
  send(): Promise<void>
  drop(): void
}

/** The pictures of `chosenPictures.ts`, by the address that forms and drafts hold. */
export const pictures = shallowReactive(new Map<string, OutgoingPicture>())

/** Undefined for a picture that was not chosen here, or that the phone has lost. */
export const outgoingPicture = (address: string) => pictures.get(address)

/** A picture that the phone has lost: the app ended before it had arrived, and the system has cleared it away. */
export const isPictureLost = (address: string) => address.startsWith('blob:') && !pictures.has(address)

/** The address that a tile draws: the small copy of a picture that was chosen here, once there is one. */
export const thumbnailOf = (address: string) =>
  address.startsWith('blob:') ? pictures.get(address)?.tile : address

/** The address that the preview draws. */
export const fullPictureOf = (address: string) => pictures.get(address)?.whole ?? address

/**
 * The pictures in a form, a draft or a request that have not arrived yet: `missingPictures(form).length` of them are
 * still on their way or have failed.
 */
export function missingPictures(content: unknown): string[] {
  const found = (JSON.stringify(content) ?? '').matchAll(LOCAL_ADDRESS)
  const addresses = new Set(Array.from(found, ([, , address = '']) => address))
  return [...addresses].filter((address) => !pictures.get(address)?.ticket)
}

/** For the question on leaving; empty once all have arrived. */
export function missingPicturesText(content: unknown) {
  const { length } = missingPictures(content)
  return length ? `${length}张图片` : ''
}

/**
 * Says how many pictures of the content are missing, tries again those that have failed or fail meanwhile, and resolves with
 * true when all have arrived. What is taken out of the content meanwhile is no longer waited for.
 */
export async function uploadMissingPictures(
  content: () => unknown,
  page: Page | undefined,
  mayGoOn: () => Promise<boolean>,
) {
  /** A doctor who is on another page by now is told which form this is about. */
  function say(text: string) {
    const about = topPage() === page ? '' : (page?.title ?? '')
    if (isLogin()) msg(`${about}\n${text}`.trim())
  }
  let missing = missingPictures(content())
  if (missing.some(isPictureLost)) {
    say(`有${missing.filter(isPictureLost).length}张未上传，请重新选择`)
    return false
  }
  if (missing.length) say(`还有${missing.length}张未上传，完成后自动提交`)
  const failedOnce = new Set<string>()
  while (missing.length) {
    await Promise.all(missing.map((address) => pictures.get(address)?.send()))
    if (!(await mayGoOn())) return false
    missing = missingPictures(content())
    const failed = missing.filter((address) => pictures.get(address)?.failed ?? true)
    if (failed.some((address) => failedOnce.has(address))) {
      say(`还有${missing.length}张未上传，请重试`)
      return false
    }
    failed.forEach((address) => failedOnce.add(address))
  }
  return true
}

/** To be awaited before pictures are saved or sent without a form. If the doctor goes back, that ends it (undefined). */
export const picturesArrived = (content: () => unknown, page = topPage()) =>
  unlessStopped(page, (mayGoOn) => uploadMissingPictures(content, page, mayGoOn))

/** The text with each picture named by the address at which the server has it. */
export const withServerAddresses = (text: string) =>
  text.replace(
    LOCAL_ADDRESS,
    (_found, before: string, address: string) => before + (pictures.get(address)?.ticket?.url ?? address),
  )

/** Ends the uploads of a closed page, but for the pictures in a stored draft. */
export function endUploads(addresses: string[]) {
  for (const address of missingPictures(addresses))
    if (!storage.holdsText(address)) pictures.get(address)?.drop()
}

/** For a phone that has its network again, or comes back from another app, which breaks uploads off. */
export const resumePictures = () => pictures.forEach((picture) => picture.failed && void picture.send())

export const forgetPictures = () => pictures.forEach((picture) => picture.drop())

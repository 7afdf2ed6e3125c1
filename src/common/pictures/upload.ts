import { watch } from 'vue'
import { logger } from '@/platform/logger'
import { toMp3 } from '@/platform/recorder'
import { settings } from '@/platform/settings'
import { topPage } from '@/runtime/navigation'
import { hideLoading, loadingText, msg, showLoading } from '@/runtime/toast'
import type { Call } from '../server/endpoints'
import { getHost } from '../server/environment'
import { ignoreNetworkError, request } from '../server/httpClient'
import { abortOnSignOut, sameSession } from '../server/session'
import { limitConcurrency } from './concurrency'
import { copiesOf, forgetCopies } from './pictureCopies'

/** What a file is uploaded for, such as a chat or a medical record. */
export type UploadSource = 'Communication' | 'DiseaseRecord' | 'DeathCertificate' | 'PatientEducation'

/** What a call for a ticket (`UploadAuth`) says about the file. */
export interface TicketRequest {
  rawName: string
  savePath: string
  fileType: 'Image' | 'Audio' | 'Video'
  uploadSource?: UploadSource
  compressed?: boolean
}

/** A signed permission to store one file. `url` is where the file will be; callers keep that. */
export interface UploadAuth {
  host: string
  accessKey: string
  policy: string
  signature: string
  fullPath: string
  url: string
  /** A number that rises from ticket to ticket. */
  tick?: number
  /** The check of a medical record's picture: 0 if it is blurred or shows no record. */
  isPassed?: number
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/media/file/upload/auth/get': Call<TicketRequest, { data?: UploadAuth }>
  }
}

type Progress = (percent: number) => void

interface PostResult {
  statusCode: number
  data: string
}

/** How long an upload may make no progress before it is aborted. */
const PATIENCE_MS = 30_000
/**
 * The slowest network on which an upload goes on: 0.2 Mbit/s. The phone reports bytes as sent that are still waiting,
 * so each reported byte adds the time that it takes at this speed.
 */
const SLOWEST_BYTES_PER_MS = 25
const UPLOADING = '正在上传..'

interface PostOptions {
  onProgress?: Progress
  signal?: AbortSignal
}

/**
 * Uploads a file. Resolves with undefined if no answer came. An upload may take as long as it needs, while something
 * moves.
 */
function postForm(
  address: string,
  fields: Record<string, string>,
  file: Blob,
  { onProgress, signal }: PostOptions = {},
) {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  // The file goes last, since the object store ignores fields that follow it.
  form.append('file', file)
  return new Promise<PostResult | undefined>((resolve) => {
    const post = new XMLHttpRequest()
    const giveUp = () => post.abort()
    const hasEnded = abortOnSignOut(post)
    let taken = 0
    let timer = setTimeout(giveUp, PATIENCE_MS)
    post.open('POST', address)
    post.upload.onprogress = ({ loaded, total }) => {
      clearTimeout(timer)
      timer = setTimeout(giveUp, PATIENCE_MS + (loaded - taken) / SLOWEST_BYTES_PER_MS)
      taken = loaded
      if (total) onProgress?.(Math.floor((loaded / total) * 100))
    }
    post.onload = () => resolve({ statusCode: post.status, data: post.responseText })
    post.onerror = post.onabort = () => resolve(undefined)
    post.onloadend = () => {
      hasEnded()
      clearTimeout(timer)
      signal?.removeEventListener('abort', giveUp)
    }
    signal?.addEventListener('abort', giveUp)
    post.send(form)
  })
}

interface StoreOptions extends PostOptions {
  /** Whether a toast tells of a refused ticket; true unless given. */
  showError?: boolean
}

/**
 * Uploads a file to the object store, with a ticket that it asks for first, and resolves with that ticket. Shows no
 * loading layer. Undefined after any failure; never rejects.
 */
export async function storeFile(
  file: Blob,
  wanted: Omit<TicketRequest, 'savePath'>,
  { showError, ...options }: StoreOptions = {},
) {
  // An empty file is not uploaded: the object store would take it, but nobody could open it.
  if (!file.size) return undefined
  const body = { ...wanted, savePath: '/' }
  const reply = await request('/media/file/upload/auth/get', body, { showError }).catch(ignoreNetworkError)
  const ticket = reply?.success ? reply.data : undefined
  if (!ticket?.host || options.signal?.aborted) return undefined
  const { host, fullPath: key, policy, accessKey: OSSAccessKeyId, signature } = ticket
  const result = await postForm(host, { key, policy, OSSAccessKeyId, signature }, file, options)
  return result?.statusCode === 204 ? ticket : undefined
}

const uploadInTurn = limitConcurrency(3)

interface PictureUpload extends PostOptions {
  uploadSource?: UploadSource
}

/**
 * Uploads one picture, and resolves with its ticket once the object store has it: `url` is the picture's address from
 * then on. Resolves with undefined if the upload failed or `signal` aborted it; never rejects.
 *
 * Call this for all pictures at once: they are uploaded in the order of the calls, a few at a time. Large photos are
 * made smaller first. An upload is aborted only when nothing has moved for 30 s. This shows neither a loading layer nor
 * a toast: the caller gets the progress, from 0 to 100, and shows it.
 */
export async function uploadPicture(picture: Blob, { uploadSource, ...options }: PictureUpload = {}) {
  const isSameUser = sameSession()
  const { sent } = await copiesOf(picture, options.signal)
  const ticket = await uploadInTurn(async () => {
    if (options.signal?.aborted || !isSameUser()) return undefined
    const wanted = { rawName: 'ss.jpg', fileType: 'Image', uploadSource } as const
    return storeFile(sent, wanted, { ...options, showError: false })
  })
  if (ticket) forgetCopies(picture)
  return ticket
}

let running = 0

/**
 * Shows the progress of an upload in the loading layer until the last of several has ended, but only on the page where
 * they began.
 */
async function covered<Result>(upload: (onProgress: Progress) => Promise<Result>) {
  const page = topPage()
  const show = (text: string) => topPage() === page && showLoading(text)
  running++
  show(UPLOADING)
  // Shows the loading layer again whenever a reply hides it, such as the ticket's. Without it a form could be saved
  // half uploaded.
  const stopKeeping = watch(loadingText, (text) => text || show(UPLOADING))
  try {
    return await upload((percent) => show(`${UPLOADING} ${percent}%`))
  } finally {
    stopKeeping()
    if (--running === 0) hideLoading()
  }
}

/** Encodes and uploads a voice recording. Shows no loading layer. Undefined after any failure; never rejects. */
export async function storeVoice(recording: Blob, options?: StoreOptions) {
  const isSameUser = sameSession()
  const file = await toMp3(recording).catch(logger.errLogger)
  const wanted = { rawName: 'ss.mp3', fileType: 'Audio', uploadSource: 'Communication' } as const
  return file && isSameUser() ? storeFile(file, wanted, options) : undefined
}

/** Uploads a voice recording. On failure it says so and resolves undefined. */
export async function uploadVoice(recording: Blob) {
  const isSameUser = sameSession()
  const ticket = await covered((onProgress) => storeVoice(recording, { onProgress }))
  if (!ticket && isSameUser()) msg('上传失败')
  return ticket
}

/** @public Sends a video through the server itself. Undefined unless the server answers 2xx. */
export async function uploadFile(video: Blob) {
  const model = { fileName: 'abc.mp4', fileType: 'Video', title: '' }
  const json = JSON.stringify({ model, x_app_id: settings.uploadAppId, x_platform: 'H5' })
  const result = await covered((onProgress) =>
    postForm(`${getHost()}/paas/media/file/upload`, { json }, video, { onProgress }),
  )
  return result && result.statusCode >= 200 && result.statusCode < 300 ? result : undefined
}

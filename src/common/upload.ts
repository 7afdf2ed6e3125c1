import { watch } from 'vue'
import { logger } from '@/platform/logger'
import { compress, pickPictures, type PictureSource } from '@/platform/pictures'
import { toMp3 } from '@/platform/recorder'
import { settings } from '@/platform/settings'
import { systemInfo } from '@/platform/system'
import { topPage } from '@/runtime/navigation'
import { hideLoading, loadingText, msg, showLoading, showSuccess } from '@/runtime/toast'
import type { Call } from './endpoints'
import { getHost } from './environment'
import { ignoreNetworkError, request } from './httpClient'

export type UploadSource = 'Communication' | 'DiseaseRecord' | 'DeathCertificate' | 'PatientEducation'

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
  /** Rises from ticket to ticket. */
  tick?: number
  /** 0 for a picture that is blurred or shows no medical record. */
  isPassed?: number
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/media/file/upload/auth/get': Call<TicketRequest, { data?: UploadAuth }>
  }
}

type Progress = (percent: number) => void

interface PostResult {
  statusCode: number
  data: string
}

const TIMEOUT_MS = 60_000
const SHRINK_FROM_BYTES = 20 * 1024 * 1024
const UPLOADING = '正在上传..'

/** Undefined when no answer came. */
function postForm(address: string, fields: Record<string, string>, file: Blob, onProgress?: Progress) {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  // The object store ignores fields that follow the file.
  form.append('file', file)
  return new Promise<PostResult | undefined>((resolve) => {
    const post = new XMLHttpRequest()
    post.open('POST', address)
    post.timeout = TIMEOUT_MS
    post.upload.onprogress = ({ loaded, total }) => total && onProgress?.(Math.floor((loaded / total) * 100))
    post.onload = () => resolve({ statusCode: post.status, data: post.responseText })
    post.onerror = post.ontimeout = () => resolve(undefined)
    post.send(form)
  })
}

/** Asks for a ticket and posts the file with it. Covers nothing; undefined on any failure, never rejects. */
export async function storeFile(file: Blob, wanted: Omit<TicketRequest, 'savePath'>, onProgress?: Progress) {
  const reply = await request('/media/file/upload/auth/get', { ...wanted, savePath: '/' }).catch(
    ignoreNetworkError,
  )
  const ticket = reply?.success ? reply.data : undefined
  if (!ticket?.host) return undefined
  const { host, fullPath: key, policy, accessKey: OSSAccessKeyId, signature } = ticket
  const result = await postForm(host, { key, policy, OSSAccessKeyId, signature }, file, onProgress)
  return result?.statusCode === 204 ? ticket : undefined
}

let running = 0

/** The loading layer shows the progress until the last of several uploads has ended, but covers no other page. */
async function covered<Result>(upload: (onProgress: Progress) => Promise<Result>) {
  const page = topPage()
  const show = (text: string) => topPage() === page && showLoading(text)
  running++
  show(UPLOADING)
  // Any reply hides the layer, the ticket's too, which would let a form be saved half uploaded.
  const stopKeeping = watch(loadingText, (text) => text || show(UPLOADING))
  try {
    return await upload((percent) => show(`${UPLOADING} ${percent}%`))
  } finally {
    stopKeeping()
    if (--running === 0) hideLoading()
  }
}

/** Uploads a picture that is already at hand, under the loading layer. Undefined on failure. */
export const uploadPicture = (picture: Blob, uploadSource?: UploadSource) =>
  covered((onProgress) =>
    storeFile(picture, { rawName: 'ss.jpg', fileType: 'Image', uploadSource }, onProgress),
  )

async function shrunk(picture: Blob) {
  if (picture.size < SHRINK_FROM_BYTES) return picture
  const quality = Math.max(Math.floor((SHRINK_FROM_BYTES / picture.size) * 100) - 10, 10)
  return compress(picture, quality).catch(() => picture)
}

interface ImageUpload {
  /** How many may be picked; 1 by default. */
  count?: number
  /** Both by default. */
  sourceType?: PictureSource[]
  uploadSource?: UploadSource
  /** Called before the picker opens, on Android only. */
  authOpen?: () => void
  /** Called once for each picture, with a list of one. */
  success?: (list: [UploadAuth]) => void
  /** Called once for each picture that failed. */
  fail?: () => void
  /** Called with how many more were picked than `count`; these are not uploaded. */
  leftOut?: (surplus: number) => void
  /** The picker has closed, also by cancelling. */
  complete?: () => void
}

/** Lets the person pick pictures and uploads them. Resolves, when all have ended, with those that arrived. */
export async function uploadImages(options: ImageUpload = {}): Promise<UploadAuth[]> {
  const count = options.count || 1
  const source = options.sourceType?.length === 1 ? options.sourceType[0] : undefined
  if (systemInfo().platform === 'android') options.authOpen?.()

  const picked = await pickPictures({ count, source })
  if (picked.length > count) options.leftOut?.(picked.length - count)
  const uploads = picked.slice(0, count).map(async (picture) => {
    const ticket = await uploadPicture(count === 1 ? picture : await shrunk(picture), options.uploadSource)
    if (!ticket) return void options.fail?.()
    if (count === 1) showSuccess('上传完成')
    options.success?.([ticket])
    return ticket
  })
  options.complete?.()
  return (await Promise.all(uploads)).filter((ticket) => ticket !== undefined)
}

/** Encodes and stores a voice recording. Covers nothing; undefined on any failure, never rejects. */
export async function storeVoice(recording: Blob, onProgress?: Progress) {
  const file = await toMp3(recording).catch(logger.errLogger)
  const wanted = { rawName: 'ss.mp3', fileType: 'Audio', uploadSource: 'Communication' } as const
  return file ? storeFile(file, wanted, onProgress) : undefined
}

/** Uploads a voice recording. On failure it says so and resolves undefined. */
export async function uploadVoice(recording: Blob) {
  const ticket = await covered((onProgress) => storeVoice(recording, onProgress))
  if (!ticket) msg('上传失败')
  return ticket
}

/** Sends a video through the server itself. Undefined unless the server answers 2xx. */
export async function uploadFile(video: Blob) {
  const model = { fileName: 'abc.mp4', fileType: 'Video', title: '' }
  const json = JSON.stringify({ model, x_app_id: settings.uploadAppId, x_platform: 'H5' })
  const result = await covered((onProgress) =>
    postForm(`${getHost()}/paas/media/file/upload`, { json }, video, onProgress),
  )
  return result && result.statusCode >= 200 && result.statusCode < 300 ? result : undefined
}

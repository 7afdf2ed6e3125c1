import { createHmac, randomBytes } from 'node:crypto'
import { extname } from 'node:path'
import type { Context as Http } from 'hono'
import { getMimeType } from 'hono/utils/mime'
import { faultyAnswer, planFault } from './engine/faults'
import { STORE_PATH, fileAddress, fileAt, storeFile, type StoredFile } from './engine/files'
import { processed } from './engine/pictureQuery'
import { control, serve } from './serve'
import { newId, table, type World } from './world'

const ACCESS_KEY = 'sandbox'
const ticketsIn = table(() => ({ issued: 0 }))
const secretIn = table(() => randomBytes(16))

/** The signed permission to upload a file. It is valid for this key only. */
function permissionFor(world: World, key: string) {
  const policy = Buffer.from(JSON.stringify({ key })).toString('base64')
  return { policy, signature: createHmac('sha1', secretIn(world)).update(policy).digest('base64') }
}

async function keep(world: World, key: string, file: File) {
  const type = file.type || getMimeType(key) || 'application/octet-stream'
  return storeFile(world, key, { type, bytes: Buffer.from(await file.arrayBuffer()) })
}

async function takeUpload(world: World, http: Http) {
  const { key, policy, signature, OSSAccessKeyId, file } = await http.req.parseBody()
  const faulty = await faultyAnswer(world, STORE_PATH, http)
  if (faulty) return faulty
  if (typeof key !== 'string' || !(file instanceof File)) return http.text('InvalidArgument', 400)
  const issued = permissionFor(world, key)
  if (OSSAccessKeyId !== ACCESS_KEY || policy !== issued.policy || signature !== issued.signature) {
    return http.text('SignatureDoesNotMatch', 403)
  }
  await keep(world, key, file)
  return http.body(null, 204)
}

/** File types that a browser may display. It downloads others: an HTML page or an SVG could imitate the sign-in. */
const SHOWN = /^(image\/(?!svg)|audio\/|video\/|application\/pdf$)[^,]*$/

/** Sends a file, or the part that the `Range` header asks for. Players need such parts to seek. */
function send(http: Http, { type, bytes }: StoredFile) {
  const headers = {
    'Content-Type': type,
    'Accept-Ranges': 'bytes',
    // Keeps the file out of the browser's cache: a patient's pictures must not stay on the phone after a sign-out.
    'Cache-Control': 'no-store',
    'Content-Security-Policy': "script-src 'none'",
    'Content-Disposition': SHOWN.test(type) ? 'inline' : 'attachment',
  }
  const range = /^bytes=(\d+)-(\d*)$/.exec(http.req.header('Range') ?? '')
  const start = Number(range?.[1] ?? 0)
  const part = new Uint8Array(bytes.subarray(start, range?.[2] ? Number(range[2]) + 1 : undefined))
  http.header('Content-Length', String(part.length))
  if (range) http.header('Content-Range', `bytes ${start}-${start + part.length - 1}/${bytes.length}`)
  return http.body(part, range ? 206 : 200, headers)
}

export const objectStore = serve(
  {
    '/media/file/upload/auth/get': ({ rawName, uploadSource }, { world }) => {
      const fullPath = `uploads/${newId(world, 'file')}${extname(rawName)}`
      const host = `${world.origin}${STORE_PATH}`
      const url = fileAddress(world, fullPath)
      const tick = ++ticketsIn(world).issued
      // The sandbox checks no pictures. It reports every fourth page of a paper record as blurred.
      const isPassed = uploadSource === 'PatientEducation' && tick % 4 === 0 ? 0 : 1
      return {
        data: {
          host,
          accessKey: ACCESS_KEY,
          ...permissionFor(world, fullPath),
          fullPath,
          url,
          tick,
          isPassed,
        },
      }
    },
    // The QR codes in a picture. The sandbox knows those in its own pictures, and finds none in uploaded ones.
    '/media/file/image/qr': ({ attachment }, { world }) => ({
      data: { codeResults: (fileAt(world, attachment)?.codes ?? []).map((data) => ({ data })) },
    }),
  },
  {
    title: '文件存储',
    controls: {
      refuseUpload: control('拒绝下次上传', { times: 1 }, ({ times }, world) =>
        planFault(world, { path: STORE_PATH, times }, (http) => http.text('AccessDenied', 403)),
      ),
    },
    routes(app, world) {
      app.post(STORE_PATH, (http) => takeUpload(world, http))
      app.get(`${STORE_PATH}/*`, (http) => {
        const file = fileAt(world, http.req.url)
        const query = http.req.query('x-oss-process')
        return file ? send(http, query ? processed(file, query) : file) : http.notFound()
      })
      app.post('/api/tavio/paas/media/file/upload', async (http) => {
        const { file } = await http.req.parseBody()
        if (!(file instanceof File))
          return http.json({ success: false, code: -400, message: '缺少文件' }, 400)
        const url = await keep(world, `uploads/${newId(world, 'file')}.mp4`, file)
        return http.json({ success: true, code: 0, data: { url } })
      })
    },
  },
)

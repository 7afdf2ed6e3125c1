import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { loadingText, toast } from '@/runtime/toast'
import { request } from '../server/httpClient'
import { uploadFile, uploadPicture, uploadVoice } from './upload'

vi.mock('../server/httpClient')
vi.mock('@/platform/recorder', () => ({ toMp3: async (recording: Blob) => recording }))

const ticket = { host: 'https://store', accessKey: 'a', policy: 'p', signature: 's', fullPath: 'k', url: 'u' }
const picture = () => new File(['a'], 'a.jpg')

/** The posts that wait for an answer. */
let posts: FakePost[] = []

class FakePost {
  upload = { onprogress: (_step: { loaded: number; total: number }) => {} }
  status = 0
  onload = () => {}
  onabort = () => {}
  onloadend = () => {}
  open() {}
  send = () => void posts.push(this)
  abort() {
    this.onabort()
    this.end()
  }
  answer(status: number) {
    this.status = status
    this.onload()
    this.end()
  }
  private end() {
    posts = posts.filter((post) => post !== this)
    this.onloadend()
  }
}

const nextPost = () => vi.waitUntil(() => posts[0])

beforeEach(() => {
  vi.resetAllMocks()
  vi.stubGlobal('XMLHttpRequest', FakePost)
  vi.mocked(request).mockResolvedValue({ success: true, data: ticket })
  toast.value = undefined
  posts = []
})
afterEach(() => vi.useRealTimers())

test('three pictures are under way at a time; an aborted one gives its place to the next', async () => {
  const leaving = new AbortController()
  const progress = vi.fn()
  const uploads = [0, 1, 2, 3, 4].map((index) =>
    uploadPicture(picture(), { signal: index === 1 ? leaving.signal : undefined, onProgress: progress }),
  )
  await vi.waitUntil(() => posts.length === 3)
  posts[0]?.upload.onprogress({ loaded: 1, total: 3 })
  expect(progress.mock.calls).toEqual([[33]])

  leaving.abort()
  await vi.waitUntil(() => posts.length === 3)
  expect(request).toHaveBeenCalledTimes(4)
  while (posts.length) {
    posts[0]?.answer(204)
    await new Promise((resolve) => setTimeout(resolve))
  }
  expect(await Promise.all(uploads)).toEqual([ticket, undefined, ticket, ticket, ticket])
  expect(loadingText.value).toBeUndefined()
})

test('an upload may take minutes, but not stand still for 30 s', async () => {
  vi.useFakeTimers()
  const ended = vi.fn()
  void uploadPicture(picture()).then(ended)
  await vi.advanceTimersByTimeAsync(0)
  for (let loaded = 1; loaded <= 5; loaded++) {
    await vi.advanceTimersByTimeAsync(29_000)
    posts[0]?.upload.onprogress({ loaded, total: 9 })
  }
  await vi.advanceTimersByTimeAsync(29_000)
  expect(ended).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(2_000)
  expect(ended).toHaveBeenCalledExactlyOnceWith(undefined)
})

test('the object store must answer 204, and the server 2xx', async () => {
  const answered = async (upload: Promise<unknown>, status: number) => {
    ;(await nextPost())?.answer(status)
    return upload
  }
  expect(await answered(uploadVoice(new Blob(['a'])), 200)).toBeUndefined()
  expect(toast.value).toEqual({ text: '上传失败', success: false })
  expect(await answered(uploadFile(new Blob(['a'])), 200)).toBeDefined()
  expect(await answered(uploadFile(new Blob(['a'])), 500)).toBeUndefined()
  expect(await uploadPicture(new Blob())).toBeUndefined()
  expect(loadingText.value).toBeUndefined()
})

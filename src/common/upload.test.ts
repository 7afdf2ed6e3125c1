import { beforeEach, expect, test, vi } from 'vitest'
import { compress, pickPictures } from '@/platform/pictures'
import { loadingText, toast } from '@/runtime/toast'
import { request } from './httpClient'
import { uploadFile, uploadImages, uploadVoice } from './upload'

vi.mock('./httpClient')
vi.mock('@/platform/pictures')

const ticket = { host: 'https://store', accessKey: 'a', policy: 'p', signature: 's', fullPath: 'k', url: 'u' }
const picture = (mib: number) =>
  Object.defineProperty(new File([], 'a.jpg'), 'size', { value: mib * 2 ** 20 })
let status = 204

class FakePost {
  upload = {}
  status = status
  onload = () => {}
  open() {}
  send = () => this.onload()
}

beforeEach(() => {
  vi.resetAllMocks()
  vi.stubGlobal('XMLHttpRequest', FakePost)
  vi.mocked(request).mockResolvedValue({ success: true, data: ticket })
  vi.mocked(compress).mockRejectedValue(new Error('unreadable'))
  toast.value = undefined
  status = 204
})

test.each([
  [1, [30], [], '上传完成'],
  [0, [30], [], '上传完成'],
  [9, [1, 20, 30, 400], [90, 56, 10], undefined],
  [9, [], [], undefined],
])('count %i, pictures of %j MiB', async (count, sizes, qualities, told) => {
  vi.mocked(pickPictures).mockResolvedValue(sizes.map(picture))
  const handlers = { success: vi.fn(), fail: vi.fn(), complete: vi.fn() }
  await uploadImages({ count, ...handlers })

  expect(vi.mocked(compress).mock.calls.map(([, quality]) => quality)).toEqual(qualities)
  expect(handlers.success.mock.calls).toEqual(sizes.map(() => [[ticket]]))
  expect(handlers.complete).toHaveBeenCalledOnce()
  expect(handlers.fail).not.toHaveBeenCalled()
  expect(toast.value?.text).toBe(told)
})

test('the object store must answer 204, and the server 2xx', async () => {
  status = 200
  expect(await uploadVoice(new Blob())).toBeUndefined()
  expect(toast.value).toEqual({ text: '上传失败', success: false })
  expect(await uploadFile(new Blob())).toBeDefined()
  status = 500
  expect(await uploadFile(new Blob())).toBeUndefined()
  expect(loadingText.value).toBeUndefined()
})

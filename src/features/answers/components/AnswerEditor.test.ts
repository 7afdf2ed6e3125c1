import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { h, ref } from 'vue'
import { uploadPicture, uploadVoice, type UploadAuth } from '@/common/pictures/upload'
import { request } from '@/common/server/httpClient'
import { pickPictures } from '@/platform/pictures'
import { supplyProvider } from '@/platform/providers'
import { startRecording } from '@/platform/recorder'
import { msg } from '@/runtime/toast'
import { answerFrom, storedAnswer, type StoredAnswer } from '../answer'
import AnswerEditor from './AnswerEditor.vue'

vi.mock('@/common/server/httpClient')
vi.mock('@/common/pictures/upload')
vi.mock('@/platform/pictures')
vi.mock('@/platform/recorder', () => ({ startRecording: vi.fn() }))
vi.mock('@/runtime/toast')
enableAutoUnmount(afterEach)

const EARLIER = { contentType: 'Voice', content: 'old.mp3', extData: { voiceLength: 7, text: '旧的话' } }
const stored = (url: string) => ({ url }) as UploadAuth
const cancel = vi.fn()

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers()
  supplyProvider('permissions', { check: async () => true, request: vi.fn(), openSettings: vi.fn() })
  vi.mocked(startRecording).mockResolvedValue({ stop: async () => new File([], 'voice.mp3'), cancel })
  vi.mocked(uploadVoice).mockResolvedValue(stored('new.mp3'))
  return () => vi.useRealTimers()
})

function edit(start: StoredAnswer, props = {}) {
  const answer = ref(answerFrom(start))
  const editor = mount(
    () =>
      h(AnswerEditor, {
        ...props,
        modelValue: answer.value,
        'onUpdate:modelValue': (next) => (answer.value = next),
      }),
    { global: { plugins: [createPinia()] } },
  )
  async function hold(ms: number) {
    await editor.get('.hold').trigger('keydown', { key: ' ' })
    await vi.advanceTimersByTimeAsync(350 + ms)
  }
  async function release() {
    await editor.get('.hold').trigger('keyup', { key: ' ' })
    await flushPromises()
  }
  return { editor, hold, release, saved: () => storedAnswer(answer.value) }
}

it('keeps the earlier recording after a hold that is too short, and a new one while its upload fails', async () => {
  const { editor, hold, release, saved } = edit(EARLIER)
  await hold(800)
  await release()
  expect(msg).toHaveBeenCalledWith('时间太短了')
  expect(uploadVoice).not.toHaveBeenCalled()

  vi.mocked(uploadVoice).mockResolvedValueOnce(undefined)
  await hold(1200)
  await release()
  expect(saved()).toMatchObject(EARLIER)
  await editor.get('[role=dialog] .active').trigger('click')
  await flushPromises()
  const [[lost], [sent]] = vi.mocked(uploadVoice).mock.calls as [[Blob], [Blob]]
  expect(sent).toBe(lost)
  expect(saved()).toMatchObject({ content: 'new.mp3', extData: { voiceLength: 1 } })
})

it('counts down, stops by itself at 60 s and has the recording transcribed', async () => {
  vi.mocked(request).mockResolvedValue({ success: true, data: { content: '新的话' } } as never)
  const { editor, hold, release, saved } = edit(EARLIER, { transcribe: true })
  await hold(50_000)
  expect(editor.text()).toContain('10秒后将停止录音,松开结束录音')
  await vi.advanceTimersByTimeAsync(10_000)
  await release()
  expect(uploadVoice).toHaveBeenCalledOnce()
  expect(msg).not.toHaveBeenCalled()
  expect(saved()).toMatchObject({ content: 'new.mp3', extData: { voiceLength: 60, text: '新的话' } })
})

it('frees the microphone when it is closed during a hold', async () => {
  const { editor, hold } = edit(EARLIER)
  await hold(2000)
  editor.unmount()
  expect(cancel).toHaveBeenCalledOnce()
  expect(vi.getTimerCount()).toBe(0)
})

it('adds pictures at once and up to the limit, lets a failed one go again, and removes them', async () => {
  vi.mocked(pickPictures).mockResolvedValue([1, 2, 3].map((name) => new File(['II*'], `${name}.tiff`)))
  vi.mocked(uploadPicture).mockResolvedValueOnce(undefined).mockResolvedValue(stored('c.jpg'))
  const { editor, saved } = edit({ extData: { pictureUrl: ['a.jpg'] } }, { maxPictures: 3 })
  await editor.get('.add').trigger('click')
  await flushPromises()
  expect(msg).toHaveBeenCalledWith('最多选择2张，其余1张未上传')
  expect(saved().extData.pictureUrl).toHaveLength(3)
  expect(editor.text()).toContain('还有1张未上传')

  await editor.get('.upload-state button').trigger('click')
  await flushPromises()
  expect(editor.text()).not.toContain('未上传')
  await editor.get('[aria-label="删除图片2"]').trigger('click')
  expect(saved().extData.pictureUrl).toHaveLength(2)
})

it('lets a doctor without the right neither type nor record', async () => {
  const { editor } = edit({}, { customReply: false })
  await editor.get('textarea[readonly]').trigger('click')
  expect(msg).toHaveBeenCalledWith('您没有自定义回复权限，请选择模板')
  expect(edit(EARLIER, { customReply: false }).editor.text()).not.toContain('按住后说话')
})

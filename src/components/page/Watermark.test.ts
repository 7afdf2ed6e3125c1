import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { request } from '@/common/server/httpClient'
import NameWatermark from './NameWatermark.vue'

vi.mock('@/common/server/httpClient', () => ({ request: vi.fn(), ignoreNetworkError: vi.fn() }))
vi.mock('@vueuse/core', async (original) => ({
  ...(await original<object>()),
  useElementSize: () => ({ width: ref(375), height: ref(812) }),
}))

it.each([
  [{ success: true, data: { id: 'u', physician: { name: '林知远' } } }, 12],
  [{ success: true, data: { id: 'u' } }, 0],
  [{ success: false }, 0],
])("fills the screen with the doctor's name, if there is one: %j", async (reply, count) => {
  vi.mocked(request).mockResolvedValue(reply as never)
  const watermark = mount(NameWatermark)
  await flushPromises()
  expect(watermark.findAll('[data-text="林知远"]')).toHaveLength(count)
})

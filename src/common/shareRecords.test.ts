import { expect, test, vi } from 'vitest'
import { currentDialog } from '@/runtime/dialog'
import { getCurrentPath } from './currentPath'
import { request } from './server/httpClient'
import { addShare } from './shareRecords'
import { storage } from './storage'
import { wxMessageTemplateId } from './unused/noticeTemplates'
import { sendUserEvent } from './unused/userEvent'

vi.mock('./server/httpClient')

test('a share is recorded under a new key, which shared addresses then carry', async () => {
  vi.mocked(request).mockResolvedValue({ success: true, data: { alreadyPoint: 5 } })
  void addShare()
  const shareKey = storage.get('addShareKey')
  expect(request).toHaveBeenCalledWith('/paas/share/add', {
    model: { shareKey, shareUrl: 'pages/home', shareObjectType: 'Other', shareObject: '' },
  })
  expect(getCurrentPath()).toBe(`/pages/home?shareKey=${shareKey}`)
  await vi.waitFor(() => expect(currentDialog.value?.modal?.content).toBe('您已获得5积分'))
})

test('a failed reply gives no template ids', async () => {
  vi.mocked(request).mockResolvedValue({ success: false })
  expect(await wxMessageTemplateId(['Order'])).toBeUndefined()
})

test('a user event is completed in place', () => {
  const event = { urlQuery: '?from=push' }
  sendUserEvent(event)
  expect(event).toMatchObject({ userId: '', url: 'pages/home?from=push', eventParam: {} })
})

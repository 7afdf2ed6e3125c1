import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { isInMeeting, request } from '@/common/server/httpClient'
import { applyUpdate, type AppVersionInfo } from '@/common/server/update'
import { storage } from '@/common/storage'
import { download } from '@/platform/download'
import { canInstall, installVerified, openStorePage } from '@/platform/installer'
import { restartApp } from '@/platform/lifeCycle'
import { keepFile, readFile, removeFile } from '@/platform/savedFiles'
import { toast } from '@/runtime/toast'
import { checkAppVersion, openOffer } from '@/store/updateOffer'
import AppVersionUpdate from './AppVersionUpdate.vue'

vi.mock('@/common/server/httpClient')
vi.mock('@/platform/download')
vi.mock('@/platform/installer')
vi.mock('@/platform/lifeCycle')
vi.mock('@/platform/savedFiles')

const DAY = 86_400
const offer = { wgtUrl: 'https://files/a.wgt', pkgUrl: 'https://files/a.apk', versionCode: 200 }

/** Runs a check and returns the popup's buttons by their text; none when it ended without the popup. */
async function check(data: AppVersionInfo | undefined, timestamp = DAY) {
  vi.mocked(request).mockResolvedValue({ success: true, data, timestamp })
  let ended = false
  void checkAppVersion().then(() => (ended = true))
  await vi.waitUntil(() => ended || openOffer.value, { interval: 1 })
  if (!openOffer.value) return {}
  const { reply, close } = openOffer.value
  const popup = mount(AppVersionUpdate, { props: { reply, onAppVersionUpdateCB: close } })
  return Object.fromEntries(popup.findAll('button').map((button) => [button.text(), button]))
}

beforeEach(async () => {
  openOffer.value?.close()
  await flushPromises()
  localStorage.clear()
  vi.resetAllMocks()
  vi.mocked(canInstall).mockReturnValue(true)
  vi.mocked(download).mockResolvedValue(new Blob())
  vi.mocked(keepFile).mockResolvedValue('saved')
  vi.mocked(readFile).mockResolvedValue(new Blob())
  vi.mocked(removeFile).mockResolvedValue()
})

test.each<[string, AppVersionInfo | undefined, number, string[]]>([
  ['the same offer', offer, 2 * DAY, []],
  ['the same offer two days on', offer, 3 * DAY, ['取消', '更新']],
  ['a newer version', { ...offer, versionCode: 201 }, DAY, ['取消', '更新']],
  ['the offer, now forced', { ...offer, forceUpdate: true }, DAY, ['更新']],
  ['data without an offer', { versionCode: 201 }, DAY, []],
  ['no data', undefined, DAY, []],
])('after "取消", %s', async (_, data, timestamp, buttons) => {
  await (await check(offer))['取消']?.trigger('click')
  await flushPromises()
  expect(Object.keys(await check(data, timestamp))).toEqual(buttons)
})

test('two taps start one download, and its failure closes the popup', async () => {
  vi.mocked(download).mockRejectedValue(new Error('404'))
  const button = (await check(offer))['更新']
  await Promise.all([button?.trigger('click'), button?.trigger('click')])
  await flushPromises()
  expect(download).toHaveBeenCalledExactlyOnceWith(offer.wgtUrl, expect.anything())
  expect([toast.value?.text, openOffer.value]).toEqual(['下载失败', undefined])
})

test('a package is kept after a failed install, and dropped when it fails verification', async () => {
  vi.mocked(installVerified).mockRejectedValueOnce(new Error('no room')).mockResolvedValueOnce(false)
  await applyUpdate(offer)
  expect(storage.get('app-version-key200')).toBe('saved')
  await applyUpdate(offer)
  expect(download).toHaveBeenCalledOnce()
  expect([toast.value?.text, storage.get('app-version-key200')]).toEqual(['更新失败', undefined])
})

test('an update that ends during a meeting restarts the app after it', async () => {
  const meeting = ref(true)
  vi.mocked(isInMeeting).mockImplementation(() => meeting.value)
  vi.mocked(installVerified).mockResolvedValue(true)
  await applyUpdate(offer)
  vi.useFakeTimers()
  await vi.advanceTimersByTimeAsync(5000)
  expect(restartApp).not.toHaveBeenCalled()
  meeting.value = false
  await vi.advanceTimersByTimeAsync(5000)
  expect(restartApp).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

test('a store page goes before a package, and a package needs a version code', async () => {
  await applyUpdate({ ...offer, appStore: 'https://store' })
  await applyUpdate({ ...offer, versionCode: 0 })
  expect(openStorePage).toHaveBeenCalledExactlyOnceWith('https://store')
  expect(download).not.toHaveBeenCalled()
})

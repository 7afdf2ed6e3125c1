import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { request } from '@/common/server/httpClient'
import { storage } from '@/common/storage'
import { relaunch } from '@/runtime/navigation'
import { useStore } from './central'
import { chooseTeam } from './chosenTeam'
import { adoptServerRanges } from './messageRanges'
import { usePatientListStore } from './patientList'
import { login, logout, refreshUser } from './user'

vi.mock('@/common/server/httpClient')
vi.mock('@/runtime/navigation')

const restart = () => setActivePinia(createPinia())
const answer = (fields: object) => vi.mocked(request).mockResolvedValueOnce({ success: true, ...fields })

function signIn(id: string) {
  answer({ data: { id }, token: `token-${id}` })
  return login({ phoneNo: '13800000001', captcha: '1234' })
}

beforeEach(() => {
  vi.resetAllMocks()
  vi.mocked(request).mockResolvedValue({ success: true })
  localStorage.clear()
  restart()
})

test('a sign-in survives a restart, and a refused one changes nothing', async () => {
  await signIn('a')
  answer({ success: false, code: -99 })
  expect(await login({ phoneNo: '1', captcha: '0' })).toMatchObject({ success: false, code: -99 })
  restart()
  expect(useStore()).toMatchObject({
    token: 'token-a',
    userId: 'a',
    userInfo: { id: 'a' },
    teamId: undefined,
  })
})

test('stored values of the wrong form count as absent', () => {
  storage.set('imListRangeConfig', '{')
  localStorage.setItem('userInfo', '{"id":')
  expect(useStore()).toMatchObject({
    imListRangeConfig: { imRange: 0, patientRange: 1, version: 0 },
    userInfo: undefined,
  })
})

test('sign-out leaves nothing of the patients, even offline, when it waits to be told to the server', async () => {
  await signIn('a')
  chooseTeam('t1')
  usePatientListStore().setFilterState({ type: 'tagIds', list: ['tag'] })

  vi.mocked(request).mockRejectedValueOnce(new Error('offline'))
  await expect(logout()).rejects.toThrow('offline')
  await logout()

  expect(relaunch).toHaveBeenCalledExactlyOnceWith('/pages/login')
  expect(Object.keys(localStorage).sort()).toEqual(['signOuts', 'teamId', 'userId'])
  expect(useStore().userInfo).toEqual({})
  expect(usePatientListStore().tagIds).toEqual([])
})

test.each([
  ['a', { platform: 'DataManage' }, 2],
  ['b', undefined, 0],
])('workspace and choice of chats of user a, as user %s signs in next', async (id, platform, imRange) => {
  await signIn('a')
  useStore().SET_USER_PLATFORM({ platform: 'DataManage' })
  useStore().SET_IM_LIST_RANGE_CONFIG({ imRange: 2, patientRange: 1, version: 0 })
  await logout()
  await signIn(id)
  expect(storage.get('userPlatform')).toEqual(platform)
  expect(useStore().imListRangeConfig).toMatchObject({ imRange })
})

test.each([
  ['Doctor', 1],
  ['Nurse', 0],
] as const)(
  "a %s adopts the platform's new filter of chats with the patient range %i",
  async (role, patientRange) => {
    useStore().SET_USERINFO({ id: 'a', physician: { role } })
    const imListRangeConfig = { imRange: 0, patientRange: 1, version: 3 }
    answer({ list: [{ dataValues: JSON.stringify({ imListRangeConfig }) }] })
    expect(await adoptServerRanges()).toBe(true)
    expect(useStore().imListRangeConfig).toEqual({ ...imListRangeConfig, patientRange })
  },
)

test('a reload merges the platform role', async () => {
  await signIn('a')
  useStore().SET_USER_PLATFORM({ dataManageTeamId: 't9' })
  answer({ data: { id: 'a' }, currentPlatformRole: 'DataManage' })
  await refreshUser()
  expect(useStore().userPlatform).toEqual({ dataManageTeamId: 't9', platform: 'DataManage' })
})

test.each([
  [[true], true],
  [[false], false],
  [[true, false], undefined],
  [[], undefined],
])('choosing %j filters by death: %s', (values, isDeath) => {
  usePatientListStore().setFilterState({ type: 'isDeath', list: values.map((value) => ({ value })) })
  expect(usePatientListStore().isDeath).toBe(isDeath)
})

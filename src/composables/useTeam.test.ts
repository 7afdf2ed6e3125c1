import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, ref } from 'vue'
import { forgetRoles, NO_PERMISSION } from '@/common/permissions'
import { request } from '@/common/server/httpClient'
import type { TeamUser } from '@/common/team'
import { createPage, PAGE, type Page } from '@/runtime/page'
import { toast } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { useTeam } from './useTeam'

vi.mock('@/common/server/httpClient')
vi.mock('@/runtime/navigation')

beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  useStore().SETTEAMID('chosen')
  forgetRoles()
})

const pageOf = (opener?: Page, teamId?: string, settings = {}) =>
  Object.assign(createPage({ route: '', query: { teamId }, address: '/' }, settings), {
    opener,
    place: 'top' as const,
    visible: true,
  })

const teamOn = (page: Page, ofRecord?: () => string | undefined) =>
  createApp({})
    .provide(PAGE, page)
    .runWithContext(() => useTeam(ofRecord))

const answer = (reply: object | undefined) =>
  vi.mocked(request).mockResolvedValueOnce(reply as Awaited<ReturnType<typeof request>>)
const member = (permissions: string[]): Partial<TeamUser> => ({ role: ['Doctor'], permissions })

test('a page is in the team that it names, else in that of its opener, else in the one chosen as it opened', () => {
  const tab = pageOf(undefined, undefined, { tab: true })
  const list = pageOf(tab)
  const patient = pageOf(list, 'patients')
  const teams = [tab, list, pageOf(list), patient, pageOf(pageOf(patient)), pageOf(patient, 'own')].map(
    (page) => teamOn(page),
  )
  const ids = () => teams.map(({ id }) => id)
  expect(ids()).toEqual(['chosen', 'chosen', 'chosen', 'patients', 'patients', 'own'])

  useStore().SETTEAMID('other')
  expect(ids()).toEqual(['other', 'chosen', 'chosen', 'patients', 'patients', 'own'])
})

test('until the record has come, neither its page nor one opened from there takes another team', () => {
  const found = ref<string>()
  const page = pageOf(pageOf(undefined, 'opener'))
  const teams = [teamOn(page, () => found.value), teamOn(pageOf(page))]
  expect(teams.map(({ id }) => id)).toEqual(['', ''])

  found.value = 'records'
  expect(teams.map(({ id }) => id)).toEqual(['records', 'records'])
  // The record is loading again.
  found.value = undefined
  expect(teams.map(({ id }) => id)).toEqual(['records', 'records'])
})

test('a role that did not come is asked for again, and is never "no right"', async () => {
  const page = pageOf(undefined, 't')
  const team = teamOn(page)
  answer({ success: false })
  expect(team.may('updateTeam')).toBeUndefined()
  expect(await team.require('updateTeam')).toBe(false)
  expect(toast.value?.text).toBe('未能确认您的操作权限，请重试')

  answer({ success: true, data: member(['updateTeam']) })
  expect(await team.require('updateTeam')).toBe(true)
  expect([team.may('updateTeam'), team.may('IntoTask')]).toEqual([true, false])
})

test('a right is refused only after a fresh look at the team in question', async () => {
  const [here, there] = [teamOn(pageOf(undefined, 'here')), teamOn(pageOf(undefined, 'there'))]
  answer({ success: true, data: member(['IntoTask']) })
  expect(await here.require('IntoTask')).toBe(true)

  answer({ success: true })
  expect(await there.require('IntoTask')).toBe(false)
  expect(toast.value?.text).toBe(NO_PERMISSION)
  answer({ success: true, data: member(['IntoTask']) })
  expect(await there.require('IntoTask')).toBe(true)
})

test('an action whose right comes late waits for its page, and goes with it', async () => {
  const page: Page = pageOf(undefined, 't')
  const team = teamOn(page)
  answer({ success: true, data: member(['IntoTask']) })
  const allowed = vi.fn()
  page.place = 'covered'
  const asked = team.require('IntoTask').then(allowed)
  await vi.waitFor(() => expect(team.may('IntoTask')).toBe(true))
  expect(allowed).not.toHaveBeenCalled()
  page.place = 'top'
  await asked
  expect(allowed).toHaveBeenCalledWith(true)

  page.place = 'gone'
  forgetRoles()
  answer({ success: true, data: member([]) })
  toast.value = undefined
  expect(await team.require('IntoTask')).toBe(false)
  expect(toast.value).toBeUndefined()
})

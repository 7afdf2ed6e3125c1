import { expect, test } from 'vitest'
import type { Physician } from '@/common/user'
import { detourFor, firstScreen, type PageChange, type Visitor } from './guard'

const doctor = (physician?: Physician): Visitor => ({ userInfo: { id: '1', physician } })
const certified = doctor({ isAudited: true })
const pharmacist: Visitor = { userInfo: { id: '5', role: 'Pharmacist' } }
const toPatients = { to: '/pages/patient/list', from: '/pages/user' }
const toWorkspace = { to: '/pages/dataManage/detail', from: '/pages/home' }
const certification = { open: '/pages/user/identified?redirect=%2Fpages%2Fuser' }

// prettier-ignore
test.each<[string, PageChange, Visitor, object | undefined]>([
  ['no certification record', toPatients, doctor(), certification],
  ['never submitted', { ...toPatients, to: '/pages/message/index' }, doctor({ isAudited: false }), certification],
  ['waiting for the audit', toPatients, doctor({ isAudited: false, tempStatus: 'Wait' }), undefined],
  ['refused', toPatients, doctor({ isAudited: false, tempStatus: 'Refused' }), undefined],
  ['uncertified, not from a tab', { ...toPatients, from: '/pages/team/list' }, doctor(), undefined],
  ['pharmacist leaving sign-in', { to: '/pages/home', from: '/pages/login' }, pharmacist, { relaunch: '/pages/inquiry/prescription' }],
  ['pharmacist reaching the list', { to: '/pages/inquiry/prescription', from: '/pages/login' }, pharmacist, undefined],
  ['doctor platform, workspace route', toWorkspace, { userPlatform: { platform: 'PatientManage' } }, { open: '/pages/home' }],
  ['no platform record', toWorkspace, certified, undefined],
  ['developer settings, mode off', { to: '/pages/dev-config' }, certified, {}],
  ['developer settings, mode on', { to: '/pages/dev-config', from: '/pages/login' }, { ...pharmacist, devMode: true }, undefined],
])('%s', (_, change, visitor, detour) => {
  expect(detourFor(change, visitor)).toEqual(detour)
})

test('each role starts on its own screen', () => {
  expect([{}, pharmacist, { userPlatform: { platform: 'DataManage' as const } }].map(firstScreen)).toEqual([
    '/pages/home',
    '/pages/inquiry/prescription',
    '/pages/dataManage/patient',
  ])
})

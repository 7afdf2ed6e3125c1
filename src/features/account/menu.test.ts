import { expect, test } from 'vitest'
import type { Physician, UserInfo } from '@/common/user'
import { mayUseOrvena, menuGate, type GatedEntry } from './menu'

const certified: Physician = { isAudited: true }
const nurse: Physician = { isAudited: true, role: 'Nurse' }

test.each<[GatedEntry, Physician | undefined, hasTeam: boolean, string | undefined]>([
  ['wdtd', undefined, true, '/pages/user/identified'],
  ['bltl', { isAudited: false }, true, '/pages/user/identified'],
  ['wdtd', { tempStatus: 'Wait' }, false, undefined],
  ['gljh', { tempStatus: 'Wait' }, false, '认证信息审核中，请耐心等待'],
  ['jzsz', { tempStatus: 'Refused' }, true, '您的认证信息已驳回，要重新提交认证信息吗？'],
  ['gljh', { ...certified, tempStatus: 'Refused' }, true, undefined],
  ['gljh', certified, false, '您还没有团队，创建后即可添加患者'],
  ['zxjz', certified, false, undefined],
  ['gljh', nurse, false, '您暂未加入任何团队，可联系领衔医生邀您加入'],
  ['zxjz', { role: 'Nurse', tempStatus: 'Wait' }, true, '接诊和订单仅对医生开放'],
  ['jzsz', nurse, true, '接诊和订单仅对医生开放'],
  ['jzsz', { ...nurse, isRecorded: true }, true, undefined],
])('the gate of %s for %j (team: %s)', (id, physician, hasTeam, expected) => {
  const verdict = menuGate(id, physician, hasTeam)
  expect(typeof verdict === 'object' ? verdict.text : verdict).toBe(expected)
})

test.each<[Partial<UserInfo>, boolean]>([
  [{ extData: '{"trial_modules":["orvena"]}' }, true],
  [{ extData: { trial_modules: ['orvena'] } }, true],
  [{ extData: { trial_modules: ['orvena'] }, role: undefined }, true],
  [{ extData: '{broken' }, false],
  [{ extData: { trial_modules: ['orvena'] }, role: 'Nurse' }, false],
  [{ extData: { trial_modules: ['orvena'] }, physician: {} }, false],
])('the user %j may use Orvena: %s (%#)', (user, expected) => {
  expect(mayUseOrvena({ role: 'Doctor', physician: certified, ...user })).toBe(expected)
})

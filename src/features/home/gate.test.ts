import { expect, it } from 'vitest'
import type { Physician } from '@/common/user'
import { certificationNotice, gateVerdict, type MenuCode } from './gate'

const AUDITED: Physician = { isAudited: true, tempStatus: 'Approval' }
const FILED: Physician = { ...AUDITED, isRecorded: true }

it.each<[Physician | undefined, number, string | undefined]>([
  [undefined, 0, undefined],
  [{ ...AUDITED, tempStatus: 'Refused' }, 0, undefined],
  [{ tempStatus: 'Approval' }, 0, undefined],
  [{}, 0, '您还未提交认证信息，去认证？'],
  [{}, 2, '您有2个病例讨论会议日程，请完成身份认证后参会'],
  [{ tempStatus: 'Wait' }, 2, '认证信息审核中，请耐心等待'],
])('%o with %i meetings is told %s', (physician, meetings, text) => {
  expect(certificationNotice(physician, meetings)?.text).toBe(text)
})

it.each<[Physician, boolean, MenuCode | undefined, RegExp]>([
  [{}, true, 'mdt', /^{"address":"\/pages\/user\/identified/],
  [{ role: 'Nurse', tempStatus: 'Wait' }, true, 'follow', /仅对医生开放/],
  [{ ...AUDITED, role: 'Nurse' }, false, undefined, /您暂未加入任何团队/],
  [AUDITED, true, 'grwz', /"filing":"grwz"/],
  [{ tempStatus: 'Wait' }, false, undefined, /审核中/],
  [{ tempStatus: 'Wait' }, false, 'tdgl', /您还没有团队.*team\/add/],
  [{ tempStatus: 'Refused' }, false, 'tdgl', /已驳回.*from=Submit/],
  [FILED, false, 'grwz', /立即开通.*onlineReceive\?current=0/],
  [FILED, false, 'bltl', /^{}$/],
  [FILED, true, 'follow', /^{}$/],
])('%o, with a team: %s, at the entry %s', (physician, hasTeam, code, verdict) => {
  expect(JSON.stringify(gateVerdict(physician, hasTeam, code))).toMatch(verdict)
})

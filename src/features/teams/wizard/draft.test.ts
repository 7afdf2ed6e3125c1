import { describe, expect, it } from 'vitest'
import { merge } from '@/common/edits/merge'
import type { ReceptionRule } from '@/common/team'
import type { FullTeam } from '../api'
import { assistantRecord } from '../assistant'
import { applyEdit, ruleCheckBody, ruleKey, ruleText } from '../reception/rules'
import { careGroupFault, clinicFault, type CheckContext } from './checks'
import {
  addPicks,
  assistantName,
  careGroupBody,
  careGroupDraft,
  clinicBody,
  editableTeam,
  removeMember,
  supervisorsOf,
} from './draft'

const team: FullTeam = {
  teamId: 't',
  teamName: '随访组',
  chargeType: 'Charge',
  followupServicePrice: 99,
  replyTime: 24,
  assistantDoctor: { id: 'm0', assistantDoctorType: 'Platform', assistantTitleType: 'Assistant' },
  supervisorUserIds: ['a'],
  teamUserList: [{ id: 'm1', userId: 'a', name: '甲', title: '主治医生', permissions: [] }],
}

const single: ReceptionRule = { receptionTimeType: 'StartTime', startDate: '2030-03-05', startTime: '14:30' }
const weekly: ReceptionRule = {
  receptionTimeType: 'RepeatTimePeriod',
  startDate: '2030-03-01 00:00:00',
  endDate: '2030-04-01',
  repeatConfig: [3, 1],
  startTime: '08:00',
  endTime: '09:00',
}

describe('the draft', () => {
  it('takes a pick once, with the default rights and without the doctor record’s id', () => {
    const picks = ['a', 'b'].map((userId) => ({ id: `doctor-${userId}`, userId, name: '乙' }))
    expect(careGroupBody({ ...team, ...addPicks(team, picks, ['InvitePatient']) }).teamUserList).toEqual([
      { id: 'm1', userId: 'a', title: '主治医生', permissions: [] },
      { id: '', userId: 'b', title: '', permissions: ['InvitePatient'] },
    ])
  })

  it.each([[['a']], [[]]])('gives back who was removed by a slip, with %j as supervisors', (ids) => {
    const stored = [{ ...team.teamUserList?.[0], isSupervisor: true }]
    const before = { ...team, teamUserList: stored, supervisorUserIds: ids }
    const draft = { ...before, ...removeMember(before, { userId: 'a' }) }
    const back = addPicks(draft, [{ id: 'doctor-a', userId: 'a' }], ['InvitePatient'], stored)
    expect(back).toEqual({ teamUserList: stored })
    expect(careGroupBody({ ...draft, ...back }).supervisorUserIds).toEqual(ids)
  })

  it.each([
    [undefined, true],
    [[], false],
  ])('has a marked member as a supervisor unless its own list, %j, says otherwise', (ids, isSupervisor) => {
    const teamUserList = [{ userId: 'a', isSupervisor: true }]
    const { supervisorUserList } = supervisorsOf({ ...team, teamUserList, supervisorUserIds: ids })
    expect(supervisorUserList).toMatchObject([{ isSupervisor }])
  })

  it('sends back a price that is older than the limits', () => {
    expect(careGroupBody({ ...team, followupServicePrice: 299.9 })).toMatchObject({
      followupServicePrice: 299.9,
    })
  })

  it('saves a trial that was only begun as none, and no hidden price that is no number', () => {
    const free = { ...team, chargeType: 'Free' as const, isLimitFree: true, followupServicePrice: '1/2' }
    expect(careGroupBody(free)).toMatchObject({
      isLimitFree: false,
      followupServicePrice: undefined,
      replyTime: 24,
    })
  })

  it('forgets a removed member as supervisor too', () => {
    const draft = { ...team, ...removeMember(team, { userId: 'a' }) }
    expect(careGroupBody(draft)).toMatchObject({ teamUserList: [], supervisorUserIds: [] })
  })

  it('does not give all patients the default supervisors again because an earlier change did', () => {
    const { isUpdatePrevious } = careGroupBody(editableTeam({ ...team, isUpdatePrevious: true }))
    expect(isUpdatePrevious).toBeUndefined()
  })

  it('does not send back the price that was typed in an earlier edit', () => {
    const loaded = { ...team, receptionAmount: 50_000, receptionAmountYuan: 300 }
    const { receptionAmount, receptionAmountYuan } = clinicBody(editableTeam(loaded))
    expect([receptionAmount, receptionAmountYuan]).toEqual([50_000, undefined])
  })

  it('holds "no reminder" as a choice and sends it as an empty list', () => {
    const draft = careGroupDraft(team)
    expect(draft.remindTypeObj).toEqual(['None'])
    expect(careGroupBody(draft).remindTypeObj).toEqual([])
  })

  it('sends a clinic with its members’ names, full dates and a bare assistant', () => {
    const body = clinicBody({ ...team, serviceProduct: { receptionTimeSetting: [single, weekly] } })
    expect(body.teamUserList[0]?.name).toBe('甲')
    expect(body.assistantDoctor).not.toHaveProperty('id')
    expect(body.serviceProduct?.receptionTimeSetting).toMatchObject([
      { startDate: '2030-03-05 00:00:00' },
      { startDate: '2030-03-01 00:00:00', endDate: '2030-04-01 00:00:00' },
    ])
  })
})

describe('the checks of a step', () => {
  const saving: CheckContext = { step: 3, mayManage: true, limits: {} }
  const RANGE = '服务包价格设置区间20-3000元/月'

  it.each<[Partial<FullTeam>, Partial<CheckContext>, string | undefined]>([
    [{ chargeType: undefined }, {}, '请选择收费类型'],
    [{ followupServicePrice: '0' }, {}, '请输入收费价格'],
    [{ followupServicePrice: '1e2' }, {}, '收费价格请只填一个数字'],
    [{ followupServicePrice: '19' }, {}, RANGE],
    [{ followupServicePrice: '3001' }, { step: 1 }, RANGE],
    [{ followupServicePrice: '3000' }, {}, undefined],
    [{ followupServicePrice: '299.9' }, {}, '收费价格请输入整数'],
    [{ followupServicePrice: 299.9, replyTime: 24 }, {}, undefined],
    [{ replyTime: '24' }, { step: 2 }, '回复时效请设置1～10小时内'],
    [{ isLimitFree: true }, {}, '请选择限免类型'],
    [{ chargeType: 'Free', isLimitFree: true }, {}, undefined],
    [
      { isLimitFree: true, limitFreeSettingObj: { limitFreeType: 'Time', limitFreeCount: 3 } },
      {},
      '请选择限免天数或限免条数',
    ],
    [{ teamName: '  ' }, { step: 2 }, '请输入团队名称'],
    [{ replyTime: '' }, {}, '请输入最长回复时间'],
    [{ replyTime: '1-2' }, { step: 2 }, '回复时效请只填一个数字'],
    [{ replyTime: '' }, { step: 2, mayManage: false }, undefined],
    [{ assistantDoctor: undefined }, {}, '请选择医助'],
    [{ isAllMemberSupervisor: false, supervisorUserIds: ['a', 'gone'] }, {}, undefined],
    [{ isAllMemberSupervisor: false, supervisorUserIds: ['gone'] }, {}, '请设置主管医生'],
    [{ isAllMemberSupervisor: false, supervisorUserIds: [] }, {}, undefined],
    [{ isAllMemberSupervisor: false, supervisorUserIds: [], isUpdatePrevious: false }, {}, '请设置主管医生'],
  ])('of a care group with %j, %j: %s', (change, context, fault) => {
    expect(careGroupFault({ ...team, ...change }, { ...saving, ...context })?.text).toBe(fault)
  })

  it.each<[Partial<FullTeam>, string | undefined]>([
    [{ receptionAmountYuan: 2000 }, undefined],
    [{ receptionAmountYuan: 2001 }, '接诊金额不能超过2000元'],
    [{ receptionAmountYuan: '29.9' }, '我的接诊金额请输入整数'],
    [{ receptionAmount: 500_000 }, undefined],
  ])('of a clinic with %j: %s', (change, fault) => {
    expect(clinicFault({ ...team, ...change }, saving)?.text).toBe(fault)
  })
})

describe('reception rules', () => {
  const rules = [single, weekly, single]

  it('names the weekdays in the order of the rule', () => {
    expect(ruleText(weekly)).toBe('2030-03-01~2030-04-01\n每周三、周一 08:00-09:00')
  })

  it('are in conflict where one was deleted elsewhere, and has other weekdays here', () => {
    const friday = { ...weekly, repeatConfig: [5] }
    const versions = [{ rules: [single, weekly] }, { rules: [single, friday] }, { rules: [single] }] as const
    expect(merge<object>(...versions, { keyOf: ruleKey }).conflicts).toEqual(['rules'])
  })

  it.each([
    ['Add', ['时间1', '时间2', '时间3'], [single, weekly, single, single]],
    ['Update', ['时间1', '时间3'], [single, single, single]],
    ['Delete', ['时间1', '时间2', '时间3'], [single, single]],
  ] as const)('%s is checked against %j', (type, codes, after) => {
    const edit = { type, index: 1, rule: single }
    const check = ruleCheckBody(rules, edit)
    expect(check.savedReceptionTimeSetting.map(({ code }) => code)).toEqual(codes)
    expect(check.operationReceptionTimeSetting).toMatchObject({
      startDate: '2030-03-05 00:00:00',
      endDate: null,
    })
    expect(applyEdit(rules, edit)).toEqual(after)
  })
})

it('a platform assistant bears the name that the server gives, if any', () => {
  const named = { ...team.assistantDoctor, assistantDoctorTypeDesc: '专科医助' }
  const names = [team, { ...team, assistantDoctor: named }].map(editableTeam).map(assistantName)
  expect(names).toEqual(['平台医助', '专科医助'])
})

it('a platform assistant who replaces a member has no user, and as expert talks in the lead’s name', () => {
  const choice = { kind: 'Platform' as const, title: 'Expert' as const, permissions: ['CustomReply'] }
  expect(
    assistantRecord({ assistantDoctorType: 'Team', userId: 'a' }, choice, { userId: 'lead', name: '林' }),
  ).toMatchObject({
    userId: null,
    permissions: ['CustomReply'],
    extData: { handleUserId: 'lead', handleUserName: '林' },
  })
})

import { mount } from '@vue/test-utils'
import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import type { FollowOrder, ReportState } from './api'
import ConfirmCountdown from './follow/ConfirmCountdown.vue'
import { followCardRows, followOrderRows } from './follow/follow'
import { durationText } from './inquiry/inquiry'
import { emptyListNotices } from './list/notices'
import { meetingRow, reportActions, reportTip } from './mdt/mdt'
import { draftOf, firstMissingText } from './mdt/report'
import { ORDER_KIND } from './routing'

const confirmDate = '2025-03-09 10:00:00'

test.each([
  [30, '--'],
  [0, '0分钟'],
  [-90, '0分钟'],
  [3600, '1小时0分钟'],
  [86_400 + 330, '1天5分钟'],
])('an inquiry of %i seconds lasts %s', (seconds, text) => {
  const end = dayjs(confirmDate).add(seconds, 'second')
  const updateTime = end.format('YYYY-MM-DD HH:mm:ss')
  expect(durationText({ id: '1', status: 'Confirm', confirmDate }, end.unix())).toBe(text)
  expect(durationText({ id: '1', status: 'DoctorComplete', confirmDate, updateTime }, 0)).toBe(text)
  expect(durationText({ id: '1', status: 'Confirm' }, end.unix())).toBe('0分钟')
})

test.each<[ReportState[], string | undefined, string[]]>([
  [[], undefined, []],
  [['OpinionToBeFilled'], '请于今日23:59前填写会诊意见', ['填写会诊意见']],
  [['ReportToBeFilled', 'OpinionOtherToBeFilled'], '请于今日23:59前填写会诊报告', ['(填写会诊报告)']],
  [['OpinionAlreadyFilled'], '等待所有医生填写后生成会诊报告', ['(会诊报告生成中)']],
  [['ReportToBeSigned'], '请耐心等待团队其他医生签字确认', ['签署会诊报告']],
  [['ReportCompleted'], undefined, ['查看会诊报告']],
])('the report states %j give their tip and buttons', (reportOperate, tip, buttons) => {
  const actions = reportActions({ tradeId: '1', receptionInfo: { reportOperate } })
  expect(reportTip(reportOperate)).toBe(tip)
  expect(actions.map(({ text, disabled }) => (disabled ? `(${text})` : text))).toEqual(buttons)
})

test.each([
  [false, true, '#腾讯会议'],
  [true, true, '腾讯会议'],
  [true, false, '#腾讯会议：123'],
])('the way to a meeting: own links %s, open %s', (isTencentMeeting, isSHowEnterMeetingButton, text) => {
  const receptionInfo = { isSHowEnterMeetingButton, attendingMeetingCode: '123' }
  expect(
    meetingRow({ tradeId: '1', tradeStatus: 'InServer', receptionInfo }, { isTencentMeeting }).value,
  ).toBe(text)
})

test('a package shows the lines of its status', () => {
  const labels = (rowsOf: typeof followCardRows, status: FollowOrder['status']) =>
    rowsOf({ tradeId: '1', status })
      .map(({ label }) => label)
      .join(' ')
  expect(labels(followCardRows, 'Init')).toBe('订单编号： 订单金额：')
  expect(labels(followOrderRows, 'Cancel')).toBe('订单编号 付款时间 取消时间 取消原因')
  expect(labels(followOrderRows, 'CompletedAndCustomCancelled')).toBe(
    '订单编号 付款时间 完成时间 取消时间 取消原因 费用状态',
  )
})

test('a report needs its seven texts, whatever else is filled in', () => {
  const texts = {
    presentIllness: '1',
    treatmentProcess: '2',
    inspection: '3',
    diagnosis: '4',
    treatmentPlan: '5',
  }
  const full = draftOf({ ...texts, consultationDiagnosis: '6', consultationTreatmentPlan: '7' }, 'order')
  expect(firstMissingText(full)).toBeUndefined()
  expect(firstMissingText({ ...full, inspection: '  ', patientIsJoin: true, consultationOpinion: '8' })).toBe(
    'inspection',
  )
})

test.each([
  [ORDER_KIND.personal, {}, ['尚未开通个人问诊']],
  [
    ORDER_KIND.mdt,
    { physician: { mdtServiced: false } },
    ['暂无MDT团队，您可联系平台管理员', '尚未完成MDT接诊设置'],
  ],
  [ORDER_KIND.follow, { isPatientManagerAdminUser: false }, ['创建管理小组后即可开通']],
  [ORDER_KIND.follow, {}, ['尚未开通随访服务包']],
  [ORDER_KIND.follow, { isEnabledFollowup: true }, ['您还没有相关订单']],
])('an empty list of kind %i tells %j what is missing', (kind, user, lines) => {
  expect(
    emptyListNotices(kind, { user: { id: '', ...user }, created: [] }).map(({ text }) => text.split('\n')[0]),
  ).toEqual(lines)
})

test.each([
  [-5, 0],
  [0, 0],
  [5, 1],
])('a countdown from %i seconds ends %i times', async (notConfirmedExpireSeconds, times) => {
  vi.useFakeTimers()
  const countdown = mount(ConfirmCountdown, { props: { order: { tradeId: 't', notConfirmedExpireSeconds } } })
  await vi.advanceTimersByTimeAsync(6000)
  expect(countdown.emitted('end') ?? []).toHaveLength(times)
  vi.useRealTimers()
})

import { expect, test } from 'vitest'
import { priceLimitsOf } from '@/features/teams/priceLimits'
import {
  fenOf,
  followupBody,
  followupFault,
  followupFormOf,
  mdtFault,
  mdtRowOf,
  OUT_OF_RANGE,
  roomFault,
  roomFormOf,
  type FollowupForm,
} from './forms'
import { periodText, publishedTime, readHours } from './hours'

const limits = priceLimitsOf({ limitAmount: 500, followServiceAmount: 0 })

test.each([
  ['0', '[{"name":"周一","val":0},{"name":"周五","val":4}]', '自定义（周一、五）', '每周一、五 09:00~18:00'],
  [2, '{broken', '每个工作日', '每个工作日 09:00~18:00'],
  ['', '[]', '', ''],
])('period %j', (receptionPeriodType, receptionPeriodDate, shown, published) => {
  const hours = readHours({
    receptionPeriodType,
    receptionPeriodDate,
    receptionPeriodTime: '{"showTime":"09:00~18:00"}',
  })
  expect([periodText(hours), publishedTime(hours).showAllTime]).toEqual([shown, published])
})

test.each([
  [{ teamName: '' }, '请输入诊室名称'],
  [{ receiptInquiryAmountYuan: '' }, { text: '请输入问诊价格', field: '问诊价格0' }],
  [{ receiptInquiryAmountYuan: '0' }, OUT_OF_RANGE],
  [{ receiptInquiryAmountYuan: '501' }, OUT_OF_RANGE],
  [{ receiptInquiryAmountYuan: '1/2' }, { text: '问诊价格请只填一个数字', field: '问诊价格0' }],
  [{ receptionPeriodType: 0 }, '请选择自定义日期'],
  [{}, undefined],
])('room with %j', (change, fault) => {
  // The stored price is older than the limits.
  const room = roomFormOf({ id: 'a', teamName: '诊室', receiptInquiryAmountYuan: 600 })
  expect(roomFault({ ...room, ...change }, limits.personal, room)).toEqual(fault)
})

test.each([
  ['', { text: '请设置团队金额', field: '接诊金额1' }],
  ['2001', OUT_OF_RANGE],
  ['2000', undefined],
])('MDT amount %j beside one that is older than the limit', (receptionAmountYuan, fault) => {
  const rows = [mdtRowOf({ receptionAmount: 300_050 }), { receptionAmountYuan }]
  expect(mdtFault(rows, limits.mdtMax)).toEqual(fault)
})

test('an MDT amount that nobody touched keeps its fen', () => {
  const row = mdtRowOf({ receptionAmount: 30050 })
  expect([fenOf(row), fenOf({ ...row, receptionAmountYuan: '300' })]).toEqual([30050, 30000])
})

test.each([
  ['none of its own', {}],
  ["a copy of the doctor's under the same names", { intro: '从医二十年', specialty: '肺癌' }],
])('a room with %s has the expertise under 擅长疾病 and the biography under 个人介绍', (_, texts) => {
  const physician = { intro: '从医二十年', specialty: '肺癌' }
  const room = roomFormOf({
    id: 'a',
    teamName: '诊室',
    isManualUpdateTeamInfo: 'intro' in texts,
    ...texts,
    physician,
  })
  expect(room).toMatchObject({ intro: '肺癌', specialty: '从医二十年' })
})

const stored = followupFormOf({ amount: 20, replyTime: 10, remindType: '[]' })

test.each<[Partial<FollowupForm>, ReturnType<typeof followupFault>]>([
  [
    { amount: '', replyTime: '' },
    { text: '请输入金额', field: '价格设置0' },
  ],
  [{ enableRenewal: true, replyTime: '' }, '请选择续费订单确认方式'],
  [{ replyTime: '' }, { text: '请输入回复时效', field: '回复时效0' }],
  [{ remindType: followupFormOf().remindType }, '请选择提醒方式'],
  [{ amount: '19' }, OUT_OF_RANGE],
  [{ replyTime: '0' }, OUT_OF_RANGE],
  [{ replyTime: '1.5' }, { text: '回复时效请输入整数', field: '回复时效0' }],
  [{ enableRenewal: true, enableRenewalAutoConfirm: false }, undefined],
])('package with %j', (change, fault) => {
  expect(followupFault({ ...stored, ...change }, limits.followup, stored)).toEqual(fault)
})

test('a package that is older than the limits can be switched off', () => {
  const older = { ...stored, amount: '299.9', replyTime: '24' }
  expect(followupFault({ ...older, isEnable: false }, limits.followup, older)).toBeUndefined()
})

test('"不提醒" goes back as the empty list, and so do weekdays while no period is chosen', () => {
  const body = { amount: 20, replyTime: 10, remindType: '[]', receptionPeriodDate: [] }
  expect(followupBody(stored)).toMatchObject(body)
})

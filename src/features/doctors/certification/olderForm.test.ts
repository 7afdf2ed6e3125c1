import { expect, it } from 'vitest'
import type { OlderRecord } from '../api'
import { miniProgramCard } from '../card/miniProgramCard'
import { olderFormOf, olderFormProblem, olderRecordOf } from './olderForm'

const record: OlderRecord = {
  id: 'p1',
  role: 'Pharmacist',
  name: '林晓',
  phoneNo: '138****0009',
  phoneNoOrg: '13800000009',
  careSiteName: '云川医院',
  departmentId: 'd1',
  headImg: 'head',
  idCardImg: ['front'],
}

it.each<[OlderRecord, string | undefined]>([
  [{}, undefined],
  [{ role: undefined, name: '' }, '请选择您的角色'],
  [{ headImg: '' }, '请上传头像'],
  [{ idCardImg: undefined }, '请上传身份证图片'],
])('a record without a title and with %j: %s', (change, problem) => {
  expect(olderFormProblem(olderFormOf({ ...record, ...change }))?.text).toBe(problem)
})

it('sends the full number and the loaded role, and hands in only a refused record again', () => {
  const form = olderFormOf(record)
  expect(olderRecordOf(form, { auditStatus: 'Rejected' })).toMatchObject({
    role: 'Pharmacist',
    phoneNo: '13800000009',
    auditStatus: 'Submit',
  })
  expect(olderRecordOf(form, { auditStatus: 'Approved' })).not.toHaveProperty('auditStatus')
})

it.each(Object.entries({ LOCAL: 1, DEV: 1, UAT: 2, DEV_2: 0, PROD: 0 }))(
  'shares from %s as build %i',
  (env, type) => {
    const path = '/pages/home?redirect=%2Fpages%2Fdoctor%3FdoctorId%3Dp1%26teamId%3Dt1'
    expect(miniProgramCard(record, 't1', env)).toMatchObject({
      miniProgram: { path, webUrl: `/#/${path}`, type },
    })
  },
)

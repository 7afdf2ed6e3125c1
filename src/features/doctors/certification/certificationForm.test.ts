import { expect, it } from 'vitest'
import type { Physician } from '@/common/user'
import type { Identity } from '../api'
import {
  certificationFormOf,
  certificationProblem,
  identityOf,
  looksComplete,
  submissionOf,
  withSlot,
} from './certificationForm'
import { departmentChoices, pathTo } from './choices'

const complete: Physician = {
  name: '林晓',
  careSiteId: 'site-1',
  careSiteName: '云川医院',
  departmentId: 'd1',
  departmentName: '肿瘤内科',
  positionId: '3',
  positionName: '住院医师',
  headImg: 'head',
  idCardImg: ['front', 'back'],
  licenseImg: ['one', 'two'],
}
const nurse = { positionId: '100', licenseImg: [] }

it.each<[Identity, Physician, string | undefined, boolean]>([
  ['Doctor', {}, undefined, true],
  ['Doctor', { name: '', careSiteName: '' }, '名字不能为空', false],
  ['Doctor', { careSiteName: '', headImg: '' }, '请选择医院', false],
  ['Doctor', { departmentId: '' }, '请选择科室', false],
  ['Nurse', {}, '请选择职称', false],
  ['Doctor', { headImg: '' }, '请上传备案证件照', false],
  ['Doctor', { idCardImg: ['front'] }, '请完善身份证图片', false],
  ['Doctor', { idCardImg: ['', 'back'] }, '请完善身份证图片', true],
  ['Doctor', { licenseImg: ['one'], qualificationImg: ['', 'two'] }, '请至少上传一个资料', false],
  ['Doctor', { licenseImg: [], titleCertificateImg: ['one'] }, undefined, true],
  ['Nurse', { ...nurse, qualificationImg: ['one'] }, undefined, true],
  ['Nurse', { ...nurse, titleCertificateImg: ['one'] }, '请至少上传一个资料', false],
])('%s with %j: %s, looks complete %s', (identity, change, problem, enabled) => {
  const form = certificationFormOf({ ...complete, ...change }, identity)
  expect(certificationProblem(form, identity)?.text).toBe(problem)
  expect(looksComplete(form, identity)).toBe(enabled)
})

it.each<[Physician, Identity | undefined, Identity, string]>([
  [{}, 'Nurse', 'Nurse', 'Nurse'],
  [{ role: 'Doctor', tempStatus: 'Refused' }, 'Nurse', 'Nurse', 'Nurse'],
  [{ role: 'Nurse', tempStatus: 'Refused' }, 'Doctor', 'Doctor', 'Doctor'],
  [{ role: 'Doctor', isAudited: true }, 'Nurse', 'Doctor', 'Doctor'],
  [{ role: 'Pharmacist', isAudited: true }, undefined, 'Nurse', 'Pharmacist'],
])('%j choosing %s gets the form of a %s and is sent as %s', (record, userType, identity, role) => {
  expect(identityOf(record, userType)).toBe(identity)
  expect(submissionOf(record, certificationFormOf(record, identity), userType).role).toBe(role)
})

it('sends a hospital typed by hand without an id', () => {
  const record = { ...complete, careSiteId: complete.careSiteName }
  expect(submissionOf(record, certificationFormOf(record, 'Doctor')).careSiteId).toBe('')
})

it('keeps pictures at the position of their slot', () => {
  expect(withSlot([], 1, 'back')).toEqual(['', 'back'])
  expect(withSlot(['front', 'back'], 0, '')).toEqual(['', 'back'])
})

it('finds a department by name, also one without children', () => {
  const tree = departmentChoices([
    { id: '1', code: 'a', name: '内科', children: [{ id: '2', code: 'a1', name: '血液科' }] },
    { id: '3', code: 'b', name: '营养科' },
  ])
  expect(['血液科', '营养科', '内科'].map((name) => pathTo(tree, name))).toEqual([
    ['a', 'a1'],
    ['b', 'b'],
    [],
  ])
})

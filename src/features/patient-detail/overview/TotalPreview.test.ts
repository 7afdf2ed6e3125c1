import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import type { PatientOverviewItem } from '../api'
import { dataManagerView, doctorView, type PatientView } from '../view'
import TotalPreview from './TotalPreview.vue'

setActivePinia(createPinia())

const previewList = Object.entries({
  Scale: 2,
  Gene: 9,
  BioMarker: 0,
  Evaluation: 0,
  DeathCertificate: 1,
}).map(([type, recordCount]): PatientOverviewItem => ({
  patientGeneralType: type,
  patientGeneralTypeDesc: type,
  recordCount,
  status: recordCount ? 'Done' : 'NoUpload',
}))

const textFor = (view: PatientView, showGuide = false) =>
  mount(TotalPreview, {
    props: { view, previewList, showGuide, host: { role: view.role, patientId: 'p' }, patient: { id: 'p' } },
  }).text()

test('the ring counts every module but "Gene", the uploads only those of the grid', () => {
  expect(textFor(doctorView({}, 'team'))).toMatch(
    /2\/4.*展示病历模块：4.*已上传病历数：2.*基因检测.*提醒患者上传.*立即添加/s,
  )
})

test('a data manager is offered neither a reminder nor adding', () => {
  expect(textFor(dataManagerView({}))).not.toMatch(/提醒患者上传|立即添加/)
})

test('a guide sees a sample in place of the grid', () => {
  expect(textFor(doctorView({}, 'team'), true)).toMatch(
    /诊断\s*患者已上传5份\s*检查\s*患者已上传0份\s*提醒患者上传/,
  )
})

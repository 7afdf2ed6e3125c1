import { expect, test } from 'vitest'
import type { CaseModuleType } from './api'
import { caseModuleList, countsAsAlive, fileEntries } from './caseFile'

const chosen = (lists: Partial<Record<CaseModuleType, string[]>>) =>
  caseModuleList().map((module) => ({
    ...module,
    check: module.type in lists,
    idList: lists[module.type] ?? ['x'],
  }))

test('lab sheets get entries of their own; inspections and genes always get one, empty modules none', () => {
  const modules = chosen({ Diagnose: ['d1', 'd2'], Inspect: ['b1', 'c1'], BioMarker: [], Treatment: [] })
  const entries = fileEntries(
    modules,
    {
      血常规: { idList: ['b1', 'b2'], genDataType: 'Chart' },
      血生化: { idList: ['unticked'], genDataType: 'Data' },
    },
    true,
  )
  expect(entries).toEqual([
    { medicalType: 'Diagnose', idList: ['d1', 'd2'] },
    { medicalType: 'Inspect', idList: ['b1'], genDataType: 'Chart', parseTemplateName: '血常规' },
    { medicalType: 'Inspect', idList: ['c1'] },
    { medicalType: 'BioMarker', idList: [], genDataType: 'ChartAndData', parseTemplateName: '生物标志物' },
  ])
})

test('"alive" goes in only when ticked, and never over a survival record that may not be used', () => {
  const modules = chosen({ DeathCertificate: [] })
  expect(fileEntries(modules, {}, true)).toEqual([{ medicalType: 'DeathCertificate', idList: [] }])
  expect(fileEntries(modules, {}, false)).toEqual([])

  const death = {
    id: '1',
    patientId: 'p',
    patientMedicalType: 'DeathCertificate',
    isExportForMeeting: false,
  } as const
  expect(countsAsAlive({ records: [], counts: {} })).toBe(true)
  expect(countsAsAlive({ records: [death], counts: {} })).toBe(false)
  expect(countsAsAlive({ records: [], counts: { deathCertificateCount: 1 } })).toBe(false)
})

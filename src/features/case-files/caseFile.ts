import { groupBy } from '@/common/grouping'
import type { PatientMedicalRecord, LabSheetChoice } from '@/features/records/api'
import { selectableIds } from '@/features/records/caseSelection'
import { LAB_SHEETS } from '@/features/records/readers/inspections'
import type { CaseModule, CaseModuleType, FileEntry, AvailableRecords, SeenRecords } from './api'

const MODULES = [
  ['Diagnose', '诊断', 'diagnoseCount'],
  ['Inspect', '检查', 'inspectCount'],
  ['BioMarker', '基因检测', 'bioMarkerCount'],
  ['Treatment', '治疗', 'treatmentCount'],
  ['PatientReport', '患者报告', 'patientReportCount'],
  ['Evaluation', '疗效评价', 'evaluationCount'],
  ['DeathCertificate', '生存状态', 'deathCertificateCount'],
] as const

/**
 * The kinds of record that a case-discussion file can hold, as a new file starts with them. Their order is that of the
 * screen and of the file.
 */
export const caseModuleList = (): CaseModule[] =>
  MODULES.map(([type, name, label]) => ({
    type,
    name,
    nameOrg: name,
    label,
    check: type === 'Diagnose',
    idList: [],
    ...(type === 'BioMarker' && { genDataType: 'ChartAndData' }),
  }))

export const chosenModules = (modules: readonly CaseModule[]) => modules.filter(({ check }) => check)

type Sheets = Record<string, LabSheetChoice>

/**
 * The ids of the lab records that the file can hold, by lab sheet. `genDataType` is the form in which the file shows a
 * sheet, such as charts.
 */
export function allSheets(records: readonly PatientMedicalRecord[], chosen: Sheets = {}): Sheets {
  const usable = records.filter(
    (record) => record.patientMedicalType === 'Inspect' && record.isExportForMeeting,
  )
  return Object.fromEntries(
    groupBy(usable, (record) => record.parseTemplateName ?? '')
      .filter(({ key }) => LAB_SHEETS.includes(key))
      .map(({ key, items }) => [
        key,
        { idList: selectableIds(items), genDataType: chosen[key]?.genDataType ?? 'ChartAndData' },
      ]),
  )
}

/**
 * Whether the patient can go into the file as alive. Any survival record prevents that, even one that may not be used
 * in the file, since it may be a death certificate.
 */
export const countsAsAlive = ({ records, counts }: Pick<AvailableRecords, 'records' | 'counts'>) =>
  !counts.deathCertificateCount && records.every((record) => record.patientMedicalType !== 'DeathCertificate')

export const usableRecordIds = (type: CaseModuleType, { reports, records }: AvailableRecords) =>
  selectableIds(
    type === 'PatientReport' ? reports : records.filter((each) => each.patientMedicalType === type),
  )

/**
 * The ids of the chosen records of one kind after the records have loaded again. Deleted records are left out, and new
 * ones are added.
 */
export const chosenRecordIds = (
  { type, idList }: CaseModule,
  offered: SeenRecords,
  offer: AvailableRecords,
) => usableRecordIds(type, offer).filter((id) => idList.includes(id) || !offered[type]?.includes(id))

/**
 * The examination records that go into the file: one entry for each lab sheet with chosen records, then always one for
 * the rest.
 */
function inspectEntries(chosen: string[], sheets: Sheets): FileEntry[] {
  const rest = new Set(chosen)
  const entries = Object.entries(sheets).flatMap(([parseTemplateName, sheet]): FileEntry[] => {
    const idList = sheet.idList.filter((id) => rest.delete(id))
    return idList.length
      ? [{ medicalType: 'Inspect', idList, genDataType: sheet.genDataType, parseTemplateName }]
      : []
  })
  return [...entries, { medicalType: 'Inspect', idList: [...rest] }]
}

export const fileEntries = (modules: readonly CaseModule[], sheets: Sheets, isAlive: boolean) =>
  chosenModules(modules).flatMap(({ type: medicalType, idList, genDataType }): FileEntry[] => {
    if (medicalType === 'Inspect') return inspectEntries(idList, sheets)
    if (medicalType === 'BioMarker')
      return [{ medicalType, idList, genDataType, parseTemplateName: '生物标志物' }]
    // A survival entry without records means "alive".
    return idList.length || (medicalType === 'DeathCertificate' && isAlive) ? [{ medicalType, idList }] : []
  })

import { parseJson } from '@/common/json'
import type { TagGroupFilter } from '@/store/patientList'
import type { WeeklySummary } from '../api'

/** The chart of new patients by week: its points and its scale. */
export function growthOf({ growthGraphic }: WeeklySummary) {
  const parsed = parseJson<{ endDate?: string; value?: number }[]>(growthGraphic)
  const points = Array.isArray(parsed) ? parsed : []
  const values = points.map(({ value }) => Number(value) || 0)
  const top = Math.ceil(Math.max(0, ...values) / 10) * 10
  return {
    categories: points.map(({ endDate = '' }) => endDate),
    values,
    max: top || 5,
    divisions: top / 5 || 1,
  }
}

/** The text about the change in new patients against the week before, if both weeks had any. */
export function weekOnWeek(values: number[], growthRate = 0) {
  if (!values.at(-1) || !values.at(-2)) return undefined
  if (!growthRate) return '与上周持平'
  return `比上周环比${growthRate > 0 ? '增长' : '减少'}${Math.abs(growthRate)}%`
}

const BARS = [
  ['管理中的患者', 'managePatientNum'],
  ['沟通过的患者', 'comucPatientNum'],
  ['上传过病历的患者', 'medicalRecordPatientNum'],
  ['做过疗效评价的患者', 'evalPatientNum'],
] as const

/** The bars of a doctor's weekly summary: how many patients were reached in which way. */
export const barsOf = (summary: WeeklySummary) =>
  BARS.map(([title, field]) => {
    const [count = 0, all] = [summary[field], summary.managePatientNum]
    return { title, count, percent: all ? Math.ceil((count * 100) / all) : 0 }
  })

/** The filter with which the patients tab shows the patients behind a figure. */
export interface PatientsBehind {
  criterion: TagGroupFilter
  skipSource: string
}

interface TeamLine {
  before: string
  figure: number | string
  after?: string
  patients?: PatientsBehind
}

const inactive = (tagId: string, skipSource: string): PatientsBehind => ({
  criterion: { startTime: null, endTime: null, tagGroupId: 'patientActivity', tagIds: [tagId] },
  skipSource,
})

/** The lines of a team's weekly summary: each a figure with the words around it. */
export function teamLines(summary: WeeklySummary, { startTime, endTime }: WeeklySummary): TeamLine[] {
  const line = (
    before: string,
    figure: TeamLine['figure'] = 0,
    after?: string,
    patients?: PatientsBehind,
  ) => ({
    before,
    figure,
    after,
    patients: figure ? patients : undefined,
  })
  const criterion = { startTime, endTime, tagGroupId: 'patientBindTime', tagIds: null }
  return [
    line('本周团队新增了', summary.newPatientNum, '个患者', { criterion, skipSource: 'NewPatients' }),
    line('团队管理中总患者数', summary.totalPatient),
    line(
      '有',
      summary.noMsgPatientNum,
      '个患者从未跟团队沟通',
      inactive('noImMessae', 'UncommunicatedPatients'),
    ),
    line(
      '有',
      summary.noMedicalRecordPatientNum,
      '个患者从未上传过病历',
      inactive('noMedical', 'UnuploadedCasePatients'),
    ),
    line('本周团队对', summary.curWeekEvalPatientNum, '个患者进行了疗效评价'),
    ...(summary.curWeekEvalPatientNum
      ? [line('团队有疗效评价的患者占比', `${summary.evalPatientRate ?? 0}%`)]
      : []),
    line('本周团队处理了', summary.handleWarnningNum, '个患者的预警提醒'),
    line('本周团队处理了', summary.handleScaleNum, '个患者的症状反馈'),
  ]
}

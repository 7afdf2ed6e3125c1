import type { RecordCounts } from '@/features/records/api'
import type { PatientView } from './view'

const MODULES = {
  ManagementPlan: ['管理计划'],
  TotalPreview: ['概览', 'totalPreview'],
  Diagnose: ['诊断', 'diagnoseCount'],
  Inspect: ['检查', 'inspectCount'],
  Gene: ['基因检测', 'bioMarkerCount'],
  Treatment: ['治疗', 'treatmentCount'],
  PatientReport: ['患者报告', 'patientReportCount'],
  Ae: ['AE记录', 'aeRecordCount'],
  Scale: ['量表', 'scaleCount'],
  Evaluation: ['疗效评价', 'evaluationCount'],
  DeathCertificate: ['生存状态', 'deathCertificateCount'],
} satisfies Record<string, [name: string, countKey?: keyof RecordCounts]>

export type TabType = keyof typeof MODULES

export interface Tab {
  value: TabType
  /** The tab's name with its count. */
  name: string
}

const DOCTOR_TABS = Object.keys(MODULES) as TabType[]
// prettier-ignore
const DATA_MANAGER_TABS: TabType[] = ['TotalPreview', 'Diagnose', 'Inspect', 'Gene', 'Treatment', 'Evaluation', 'Scale']
const DATA_MANAGER_NAMES: Partial<Record<TabType, string>> = { TotalPreview: '病程轴', Scale: '原始病历图片' }

export const moduleName = (type: TabType) => MODULES[type][0]

export function tabsOf(view: PatientView, counts: RecordCounts = {}): Tab[] {
  const [types, names] = view.role === 'doctor' ? [DOCTOR_TABS] : [DATA_MANAGER_TABS, DATA_MANAGER_NAMES]
  return types
    .filter(
      (type) =>
        (type !== 'ManagementPlan' || view.hasPlans) && (type !== 'Evaluation' || view.hasEvaluations),
    )
    .map((value) => {
      const [name, countKey] = MODULES[value]
      const count = countKey && counts[countKey]
      return { value, name: (names?.[value] ?? name) + (count ? `(${count})` : '') }
    })
}

/**
 * The tab with which the patient's page opens. `current` in its address is a position in the doctor's full list of
 * tabs.
 */
export function startingTab(view: PatientView): TabType {
  const asked = DOCTOR_TABS[Number(view.query.current || NaN)]
  return tabsOf(view).find(({ value }) => value === asked)?.value ?? 'TotalPreview'
}

/** Whether there is anything to put into a case-discussion file. */
export const hasCaseData = (counts: RecordCounts) =>
  Object.entries(counts).some(
    ([key, count]) =>
      count > 0 && !['deathCertificateCount', 'scaleCount', 'managementPlanCount'].includes(key),
  )

import type { PatientOverviewItem } from '../api'

export type OverviewTitle = '病程轴' | '病历概览'

/** The modules that a team can show, in the order in which they are saved. */
export const OVERVIEW_MODULES = {
  Diagnose: '诊断',
  Inspect: '检查',
  BioMarker: '基因检测',
  Treatment: '治疗',
  PatientReport: '患者报告',
  Scale: '量表',
  Evaluation: '疗效评价',
  Ae: 'AE记录',
  DeathCertificate: '生存状态',
}

export const hasRecords = (module: PatientOverviewItem) => module.status === 'Done'

/** Splits the modules into those of the grid and those with a card of their own, and counts them. */
export function summarise(previewList: PatientOverviewItem[], role: 'doctor' | 'dataManager') {
  const ownCards = ['Evaluation', 'DeathCertificate', ...(role === 'doctor' ? ['Ae'] : [])]
  const modules = previewList.filter((module) => module.patientGeneralType !== 'Gene')
  const caseInfoList = modules.filter((module) => !ownCards.includes(module.patientGeneralType))
  return {
    caseInfoList,
    otherInfoList: modules.filter((module) => !caseInfoList.includes(module)),
    /** Whether the patient can be reminded to upload something. Reports and scales are filled in, not uploaded. */
    isRemind: caseInfoList.some((module) => !['PatientReport', 'Scale'].includes(module.patientGeneralType)),
    progressBarParams: { show: modules.filter(hasRecords).length, all: modules.length },
    hasUploadNums: caseInfoList.reduce((sum, module) => sum + (module.recordCount ?? 0), 0),
  }
}

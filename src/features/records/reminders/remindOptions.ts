import { request } from '@/common/server/httpClient'
import type { PatientInTeam, RemindModuleOption } from './api'

/**
 * What a patient can be reminded to upload: all record modules for "TotalPreview", else the templates of that module.
 * Undefined when the server refuses.
 */
export async function loadRemindOptions(type: string, patient: PatientInTeam) {
  const reply = await (type === 'TotalPreview'
    ? request('/patientMedicalRemindRecord/getGeneralTypeList', { ...patient, generalType: '' })
    : request('/patientMedicalRemindRecord/getParseTemplateNameList', { ...patient, generalType: type }))
  if (!reply.success) return undefined
  return (reply.list ?? []).map((option) =>
    option.name === 'BioMarker' ? { ...option, nameDesc: '基因检测' } : option,
  )
}

export const labelOf = (option: RemindModuleOption) => option.nameDesc || option.name

export const alreadySentText = (option: RemindModuleOption) =>
  `您已经发送过${labelOf(option)}病历上传提醒，请勿频繁操作`

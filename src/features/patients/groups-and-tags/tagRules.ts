import { hasId } from '@/common/lists'
import type { Screen } from '@/composables/useScreen'
import type { PatientProfile, PatientTag } from '../api'
import type { PatientGroup, PatientTagsChange } from './api'
import { isProjectTag } from './groups'

const recordOf = ({ id, name, tagType }: PatientGroup): PatientTag => ({ id, name, type: tagType })

/**
 * Whether the patient is enrolled in the tag's project. Then only the project's research database can remove the tag.
 */
export const isEnrolled = (tag: PatientGroup, patient?: Pick<PatientProfile, 'patientTag'>) =>
  isProjectTag(tag) && hasId(patient?.patientTag, tag.id)

/** Whether the tag can't be removed from several patients at once, because its research project is running. */
export const isKeptOn = (tag: PatientGroup, type?: string) =>
  isProjectTag(tag) && type === 'remove' && tag.projectStatus === 'Doing'

export const explainEnrolment = (screen: Screen) =>
  screen.ask({
    title: '温馨提示',
    content: '该患者已通过项目纳排，请移至项目科研库剔除患者，删除标签',
    confirmText: '我知道了',
    showCancel: false,
  })

type Changes = Pick<PatientTagsChange, 'addPatientGroupIds' | 'removePatientGroupIds'>

/** The changes that put the chosen tags on several patients, or take them off. */
export function batchChanges(chosen: PatientGroup[], type?: string): Changes {
  const tags = chosen.map(recordOf)
  return type === 'remove'
    ? { addPatientGroupIds: [], removePatientGroupIds: tags }
    : { addPatientGroupIds: tags, removePatientGroupIds: [] }
}

/**
 * The changes that give one patient exactly the chosen tags. A tag that was not offered can't have been unticked, so it
 * stays.
 */
export function patientChanges(
  chosen: PatientGroup[],
  offered: PatientGroup[],
  current: PatientTag[] = [],
): Changes {
  return {
    addPatientGroupIds: chosen.filter(({ id }) => !hasId(current, id)).map(recordOf),
    removePatientGroupIds: current.filter(({ id }) => hasId(offered, id) && !hasId(chosen, id)),
  }
}

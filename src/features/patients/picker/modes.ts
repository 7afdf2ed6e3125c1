import type { ListFilter, PatientFilter } from '@/store/patientList'
import type { TeamPatientQuery } from '../api'
import { ALL_STATUSES } from '../status'

export interface PickerMode {
  /** The buttons below the list. Without any, the picker only finds patients, and a tap opens one. */
  buttons: string[]
  /** Whether the doctor chooses the management states to list. Otherwise only managed patients are listed. */
  anyStatus?: boolean
  livingOnly?: boolean
  /** Whether the team can't be changed, since the next step belongs to the team in which the picker opens. */
  fixedTeam?: boolean
}

const operationMap = {
  plan: { buttons: ['下一步'], livingOnly: true },
  group: { buttons: ['添加分组', '添加标签'], anyStatus: true },
  warning: { buttons: ['确定'], livingOnly: true, fixedTeam: true },
  team: { buttons: ['下一步'] },
  search: { buttons: [], anyStatus: true },
  teampatientadd: { buttons: ['确认'], livingOnly: true, fixedTeam: true },
  batch: { buttons: ['确认'], livingOnly: true },
} satisfies Record<string, PickerMode>

export type ModeName = keyof typeof operationMap

/** The name of the picker's mode that a page's query gives; `otherwise` if it gives none. */
export const modeNameOf = (name: string | undefined, otherwise: ModeName) =>
  name && Object.hasOwn(operationMap, name) ? (name as ModeName) : otherwise

export const modeOf = (name: ModeName): PickerMode => operationMap[name]

/**
 * The filter that a picker starts with, without conditions that the mode applies to every list, such as "alive". They
 * would be shown as filters that the doctor can remove.
 */
export const filterFor = ({ livingOnly, anyStatus }: PickerMode, filter: ListFilter): ListFilter => ({
  ...filter,
  isDeath: livingOnly && !filter.isDeath ? undefined : filter.isDeath,
  statusList: !anyStatus && filter.statusList.includes('Bind') ? ['Bind'] : filter.statusList,
})

/**
 * The query fields for death and management state in this mode. False if the filter contradicts the mode, so that
 * nobody can be found.
 */
export function modeQuery(
  { livingOnly, anyStatus }: PickerMode,
  keyWords: string,
  { isDeath, statusList }: Pick<PatientFilter, 'isDeath' | 'statusList'>,
): TeamPatientQuery | false {
  // A text search finds patients in every management state.
  const statuses = keyWords ? ALL_STATUSES : statusList
  if ((livingOnly && isDeath) || (!anyStatus && !statuses.includes('Bind'))) return false
  return { isDeath: livingOnly ? false : (isDeath ?? null), statusList: anyStatus ? statuses : ['Bind'] }
}

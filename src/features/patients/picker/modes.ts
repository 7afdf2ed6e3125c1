import { storage } from '@/common/storage'
import type { TeamPatientQuery } from '../api'
import { ALL_STATUSES } from '../listQuery'

export interface PickerMode {
  /** None: the picker only finds patients, and a tap opens one. */
  buttons: string[]
  /** The doctor chooses the management states; otherwise only managed patients are listed. */
  anyStatus?: boolean
  livingOnly?: boolean
  /** The ids of the patients that are not offered. */
  excluded?: () => string[]
  /** Starts with the rows of `batchPatientList` ticked. */
  preselects?: boolean
  /** What follows works on the current team, so no other can be chosen. */
  fixedTeam?: boolean
  /** The most that "全选" ticks. */
  limit?: number
}

const operationMap = {
  plan: { buttons: ['下一步'], livingOnly: true },
  group: { buttons: ['添加分组', '添加标签'], anyStatus: true },
  warning: {
    buttons: ['确定'],
    livingOnly: true,
    preselects: true,
    excluded: () => storage.get('excludePatients') ?? [],
  },
  team: { buttons: ['下一步'] },
  search: { buttons: [], anyStatus: true },
  teampatientadd: {
    buttons: ['确认'],
    livingOnly: true,
    fixedTeam: true,
    excluded: () => storage.get('selectManagePlanPatientList')?.flatMap((row) => row.patientId ?? []) ?? [],
  },
  batch: { buttons: ['确认'], livingOnly: true, preselects: true, limit: 200 },
} satisfies Record<string, PickerMode>

export type Handler = keyof typeof operationMap

export const handlerOf = (name: string | undefined, otherwise: Handler) =>
  name && Object.hasOwn(operationMap, name) ? (name as Handler) : otherwise

/** The rows with which the opening page starts a picker. */
export const preselected = () => storage.get('batchPatientList') ?? []

export const modeOf = (handler: Handler): PickerMode => operationMap[handler]

/** Whom a mode lists, given the search text and the states chosen in the screening drawer. */
export function modeQuery(mode: PickerMode, keyWords: string, statuses: string[]): TeamPatientQuery {
  const wanted = keyWords ? ALL_STATUSES : statuses
  return {
    keyWords,
    isDeath: mode.livingOnly ? false : null,
    statusList: mode.anyStatus ? wanted : ['Bind'],
    excludePatientIds: mode.excluded?.(),
  }
}

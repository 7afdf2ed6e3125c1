import type { TeamPatientQuery } from '../api'
import { ALL_STATUSES } from '../listQuery'

export interface PickerMode {
  /** None: the picker only finds patients, and a tap opens one. */
  buttons: string[]
  /** The doctor chooses the management states; otherwise only managed patients are listed. */
  anyStatus?: boolean
  livingOnly?: boolean
  /** What follows belongs to the team in which the picker opens, so no other can be chosen. */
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

export type Handler = keyof typeof operationMap

export const handlerOf = (name: string | undefined, otherwise: Handler) =>
  name && Object.hasOwn(operationMap, name) ? (name as Handler) : otherwise

export const modeOf = (handler: Handler): PickerMode => operationMap[handler]

/** Whom a mode lists, given the search text and the states chosen in the screening drawer. */
export const modeQuery = (mode: PickerMode, keyWords: string, statuses: string[]): TeamPatientQuery => ({
  isDeath: mode.livingOnly ? false : null,
  statusList: !mode.anyStatus ? ['Bind'] : keyWords ? ALL_STATUSES : statuses,
})

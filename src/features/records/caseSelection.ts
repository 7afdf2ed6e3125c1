/**
 * The records of one module, such as the diagnoses, that the user has ticked for a case-discussion file. The page that
 * builds the file keeps the list.
 */
export interface CaseSelection {
  readonly idList: readonly string[]
  /** Replaces the ticked records by those in `idList`. */
  choose(idList: string[]): void
}

export interface SelectableRecord {
  id: string
  isExportForMeeting?: boolean
}

/** The ids of the records that may go into a case-discussion file. */
export const selectableIds = (records: readonly SelectableRecord[]) => [
  ...new Set(records.filter((record) => record.isExportForMeeting).map((record) => record.id)),
]

/**
 * The ticked records after a tap on a tick that stands for several: all of those are added, or removed if they were all
 * ticked.
 */
export function toggledTogether(idList: readonly string[], ids: readonly string[]): string[] {
  const allChosen = ids.every((id) => idList.includes(id))
  return allChosen ? idList.filter((id) => !ids.includes(id)) : [...new Set([...idList, ...ids])]
}

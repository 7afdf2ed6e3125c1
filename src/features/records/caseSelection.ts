/** The records of one module that go into a case-discussion file. The builder owns the list. */
export interface CaseSelection {
  readonly idList: readonly string[]
  /** Receives the whole new list. */
  choose(idList: string[]): void
}

export interface Selectable {
  id: string
  isExportForMeeting?: boolean
}

export const usableIds = (records: readonly Selectable[]) => [
  ...new Set(records.filter((record) => record.isExportForMeeting).map((record) => record.id)),
]

/** Adds the records of one tick to the selection. If all of them are in it already, removes them. */
export function toggledTogether(idList: readonly string[], ids: readonly string[]): string[] {
  const allChosen = ids.every((id) => idList.includes(id))
  return allChosen ? idList.filter((id) => !ids.includes(id)) : [...new Set([...idList, ...ids])]
}

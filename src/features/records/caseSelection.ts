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

/** The records under one tick go in and out together: out when all are in, else in. */
export function toggledTogether(idList: readonly string[], ids: readonly string[]): string[] {
  const allChosen = ids.every((id) => idList.includes(id))
  return allChosen ? idList.filter((id) => !ids.includes(id)) : [...new Set([...idList, ...ids])]
}

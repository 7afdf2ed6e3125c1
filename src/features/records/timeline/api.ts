import type { Call } from '@/common/server/endpoints'

/** The record behind an event of the patient's course, or one of the event's findings, drug cycles or drugs. */
export interface AxisItem {
  /** The id of the record; empty for an event that gathers several records. */
  dataId?: string
  /** The texts and numbers of the record's fields, by label. */
  values?: Partial<Record<string, string | number>>
  children?: AxisItem[]
}

/** One event of a patient's course. */
export interface AxisNode {
  /** The kind of event in the patient's course, such as "化疗". */
  title?: string
  startTime?: string
  endTime?: string
  /** The id of the event's record. Only operations may have it here; others have it in `dataItem`. */
  dataId?: string
  dataItem?: AxisItem
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/patient/medical-record/axis': Call<
      { patientId: string; teamId?: string; sortType: 'ASC' },
      { list?: { children?: AxisNode[] }[] }
    >
  }
}

import type { Call } from '@/common/server/endpoints'

/** The record behind an event, or one of its findings, courses or drugs. */
export interface AxisItem {
  /** Empty for an event that gathers several records. */
  dataId?: string
  /** Field label to text. */
  values?: Partial<Record<string, string | number>>
  children?: AxisItem[]
}

/** One event of a patient's course. */
export interface AxisNode {
  /** The kind of event, such as "化疗". */
  title?: string
  startTime?: string
  endTime?: string
  /** An operation may name its record here. */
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

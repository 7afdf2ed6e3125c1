import { rowsOf } from '@/common/lists'
import type { Paging } from '@/common/server/endpoints'
import { request } from '@/common/server/httpClient'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { useLoader, type Loadable } from '@/composables/useLoader'
import type { FormRecordQuery } from '@/features/forms/api'
import type { RecordKind } from './api'
import type { RecordHost } from './host'

/** The page number and size for lists of records, which the app does not load page by page. */
const WHOLE_LIST = { page: 1, size: 400 }
const NEWEST_FIRST = { ...WHOLE_LIST, sort: { diagnosisTime: 'DESC', createTime: 'DESC' } } as const

/** The newest rows of a list. `older` counts the rows that the server has beyond them. */
type NewestRows<Row> = Row[] & { older?: number }

function newestOf<Row>(reply: {
  success: boolean
  list?: Row[]
  total?: Paging
}): NewestRows<Row> | undefined {
  const rows = rowsOf(reply)
  return rows && Object.assign(rows, { older: Math.max(0, (reply.total?.total ?? 0) - rows.length) })
}

/**
 * The server's path for a call about records, under `/patient/medical-record/`. A page opened from an order gets the
 * `mdt/` form.
 */
export function recordPath<Name extends string>({ mdt }: Pick<RecordHost, 'mdt'>, name: Name) {
  return mdt ? (`/patient/medical-record/mdt/${name}` as const) : (`/patient/medical-record/${name}` as const)
}

/** A patient's records of one kind, each saying whether it may go into a case-discussion file. */
export async function loadMeetingRecords(patientId: string, kind: RecordKind) {
  const query = { patientId, patientMedicalTypeList: [kind] }
  return newestOf(await request('/patient/medical-record/listForMeeting', { ...NEWEST_FIRST, query }))
}

/** A patient's records of one kind, newest first; undefined when the server refuses. */
export async function loadRecords(host: RecordHost, kind: RecordKind) {
  if (host.role === 'caseFile') return loadMeetingRecords(host.patientId, kind)
  const query = { patientId: host.patientId, patientMedicalType: kind }
  return newestOf(await request(recordPath(host, 'list'), { ...NEWEST_FIRST, query }))
}

/** The forms of some kinds that a patient has filled in. */
export async function loadFormRecords(
  { patientId }: Pick<RecordHost, 'patientId'>,
  kinds: Pick<FormRecordQuery, 'formType' | 'formTypes'>,
) {
  const query = { patientId, ...kinds, filterInit: true }
  return newestOf(await request('/form/record/list', { ...WHOLE_LIST, query }))
}

/**
 * Loads the data of a tab: when the tab appears, and again whenever a patient page returns. When the patient changes,
 * the former patient's data goes at once.
 */
export function useTabData<Data extends Loadable>(
  host: () => RecordHost,
  load: (host: RecordHost) => Promise<Data | undefined>,
) {
  const loader = useLoader(async () => (host().patientId ? load(host()) : undefined), {
    query: () => host().patientId,
  })
  // In a case file the records are not loaded again. Its selection was made from the first list, so a record added
  // later would not be in it.
  useAutoRefresh(() => host().role === 'caseFile' || loader.reload())
  return loader
}

export const useRecords = (host: () => RecordHost, kind: RecordKind) =>
  useTabData(host, (current) => loadRecords(current, kind))

import type { Write } from '@/common/server/endpoints'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { getUserId, isLogin } from '@/common/server/session'
import { write } from '@/common/server/write'
import { storage } from '@/common/storage'

interface ExaminedPrescription {
  prescriptionId: string
  tradeId: string
}

interface ReportLock {
  tradeId: string
  userId?: string
  takenAt: number
}

declare module '@/common/storage' {
  interface StorageKeys {
    /**
     * The MDT reports that were saved on this phone. Until their locks are released, nobody can edit them on a
     * computer.
     */
    reportLocks: ReportLock[]
  }
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/tradeDiagnosisReport/mdt/clear': Write<{ tradeId: string }, object>
    '/prescription/clearLock': Write<ExaminedPrescription, object>
  }
}

/** Releases the examining lock of a prescription. */
export const clearInquiryExaminingStatus = ({ prescriptionId, tradeId }: ExaminedPrescription) =>
  write('/prescription/clearLock', { prescriptionId, tradeId })

const RETRY_MS = 15_000

const locks = () => storage.get('reportLocks') ?? []
const store = (list: ReportLock[]) => storage.set('reportLocks', list.length ? list : undefined)

/** The ids of the reports that are on the screen or being saved. A report that is both is listed twice. */
const inUse: string[] = []

/** Releases the editing lock of an MDT consultation report. */
const clearTradeDiagnosisReportEditStatus = ({ tradeId }: { tradeId: string }) =>
  write('/tradeDiagnosisReport/mdt/clear', { tradeId }, { showError: false })

async function giveBack({ tradeId, takenAt }: ReportLock) {
  const reply = await clearTradeDiagnosisReportEditStatus({ tradeId }).catch(ignoreNetworkError)
  // If a save has locked the report again since then, the new lock stays.
  if (reply?.success) store(locks().filter((lock) => lock.tradeId !== tradeId || lock.takenAt !== takenAt))
}

let timer: ReturnType<typeof setTimeout> | undefined

/** Releases the locks of reports that are no longer in use on this phone, and retries until the server has done so. */
export async function giveReportsBack() {
  const idle = () =>
    locks().filter(({ tradeId, userId }) => userId === getUserId() && !inUse.includes(tradeId))
  if (isLogin()) await Promise.all(idle().map(giveBack))
  clearTimeout(timer)
  if (isLogin() && idle().length) timer = setTimeout(giveReportsBack, RETRY_MS)
}

/** Keeps a report locked while it is in use. Call the result when the use ends. */
export function keepReportLocked(tradeId: string) {
  inUse.push(tradeId)
  return function end() {
    inUse.splice(inUse.indexOf(tradeId), 1)
    void giveReportsBack()
  }
}

/**
 * Notes that a save locks the report on the server, and keeps the lock during the save. Call the result when the save
 * has ended.
 */
export function lockReport(tradeId: string) {
  const others = locks().filter((lock) => lock.tradeId !== tradeId)
  store([...others, { tradeId, userId: getUserId(), takenAt: Date.now() }])
  return keepReportLocked(tradeId)
}

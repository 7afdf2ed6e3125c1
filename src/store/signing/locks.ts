import type { Write } from '@/common/server/endpoints'
import { ignoreNetworkError, write } from '@/common/server/httpClient'
import { getUserId, isLogin } from '@/common/server/session'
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
    /** The consultation reports that were saved here. Nobody can edit them on a computer until they are given back. */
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

/** The reports that are on the screen or being saved. Each stands here once for each of these. */
const inUse: string[] = []

/** Releases the editing lock of an MDT consultation report. */
const clearTradeDiagnosisReportEditStatus = ({ tradeId }: { tradeId: string }) =>
  write('/tradeDiagnosisReport/mdt/clear', { tradeId }, { showError: false })

async function giveBack({ tradeId, takenAt }: ReportLock) {
  const reply = await clearTradeDiagnosisReportEditStatus({ tradeId }).catch(ignoreNetworkError)
  // A save since then has locked the report again.
  if (reply?.success) store(locks().filter((lock) => lock.tradeId !== tradeId || lock.takenAt !== takenAt))
}

let timer: ReturnType<typeof setTimeout> | undefined

/** Gives back the reports that nobody edits here any more, and tries again until the server has said yes. */
export async function giveReportsBack() {
  const idle = () =>
    locks().filter(({ tradeId, userId }) => userId === getUserId() && !inUse.includes(tradeId))
  if (isLogin()) await Promise.all(idle().map(giveBack))
  clearTimeout(timer)
  if (isLogin() && idle().length) timer = setTimeout(giveReportsBack, RETRY_MS)
}

/** Call the result once the report is out of use. */
export function keepReportLocked(tradeId: string) {
  inUse.push(tradeId)
  return function end() {
    inUse.splice(inUse.indexOf(tradeId), 1)
    void giveReportsBack()
  }
}

/** Locks a report for as long as it is being saved, as the server does with the save. */
export function lockReport(tradeId: string) {
  const others = locks().filter((lock) => lock.tradeId !== tradeId)
  store([...others, { tradeId, userId: getUserId(), takenAt: Date.now() }])
  return keepReportLocked(tradeId)
}

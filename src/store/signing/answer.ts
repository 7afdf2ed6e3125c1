import type { Call } from '@/common/endpoints'
import { globalEvents } from '@/common/events'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { storage } from '@/common/storage'

/** What the signing or face-verification web page sends back. */
export interface FaceVerificationAnswer {
  code?: number | string
  /** Set by a face verification. */
  h5faceId?: string
  /** A command (below), or how many pages to go back. */
  navigateBackDelta?: number | string
  tradeId?: string
  prescriptionId?: string
  orderNo?: string
  sendType?: string
  source?: string
  /** The page to return to, such as "/pages/inquiry/index". */
  redirectUrl?: string
}

export const END_INQUIRY = 8888
export const PHARMACIST_AUDIT = 7777
/** Both reopen the page that asked for the signature. */
export const REOPEN = 5555
export const REOPEN_ALSO_FROM_ORDER = 6666

export const VERIFICATION_FAILED = '刷脸失败，请重试'

declare module '@/common/endpoints' {
  interface Endpoints {
    '/trade/inquiry/end': Call<{ tradeId?: string; tradeStatus: string; sendType?: string }, object>
    '/prescription/submit': Call<{ prescriptionId: string; tradeId?: string; orderNo?: string }, object>
  }
}

// Raised once the server has been told and any failure shown: a screen that listens only reloads.
declare module '@/common/events' {
  interface GlobalEvents {
    backFaceData: FaceVerificationAnswer & { status?: false; msg?: string }
    auditBackFaceData: FaceVerificationAnswer
    inquiryEnd: { source?: string }
  }
}

/** A diagnosis picked for the outpatient record. */
export interface PickedDiagnosis {
  id: string
  name: string
}

declare module '@/common/storage' {
  interface StorageKeys {
    selectDiagnose: PickedDiagnosis[]
  }
}

export const isSigned = ({ code }: FaceVerificationAnswer) => code === 0 || code === '0'

export const commandOf = (answer: FaceVerificationAnswer) => Number(answer.navigateBackDelta) || 0

const COVERED = { showLoading: true }

async function endInquiry({ tradeId, sendType }: FaceVerificationAnswer, ended: { source?: string }) {
  const body = { tradeId, tradeStatus: 'DoctorComplete', sendType: sendType || 'medicalInput' }
  const reply = await request('/trade/inquiry/end', body, COVERED).catch(ignoreNetworkError)
  if (!reply?.success) return false
  storage.remove('selectDiagnose')
  if (sendType === 'imInput') globalEvents.emit('inquiryEnd', ended)
  return true
}

async function submitPrescription(answer: FaceVerificationAnswer) {
  const { prescriptionId, tradeId, orderNo } = answer
  // A failure has shown its message, and the screen's reload shows where the prescription stands.
  if (prescriptionId)
    await request('/prescription/submit', { prescriptionId, tradeId, orderNo }, COVERED).catch(
      ignoreNetworkError,
    )
  globalEvents.emit(commandOf(answer) === PHARMACIST_AUDIT ? 'auditBackFaceData' : 'backFaceData', answer)
  return true
}

const settled = new Set<string>()

/**
 * Ends the inquiry or submits the prescription that a signed answer names, once however often the
 * answer is posted. Resolves true when the flow is over and the way back may be taken.
 */
export async function settleSigning(answer: FaceVerificationAnswer, ended: { source?: string } = {}) {
  const key = JSON.stringify(answer)
  if (!isSigned(answer) || settled.has(key)) return false
  settled.add(key)
  const isOver = await (commandOf(answer) === END_INQUIRY
    ? endInquiry(answer, ended)
    : submitPrescription(answer))
  // Remembered while its page is closing; a later signing of the same document is a new one.
  if (isOver) setTimeout(() => settled.delete(key), 1000)
  else settled.delete(key)
  return isOver
}

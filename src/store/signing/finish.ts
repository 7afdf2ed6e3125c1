import { ignoreNetworkError } from '@/common/server/httpClient'
import { worksInPharmacy } from '@/common/user'
import { closePage, currentPages, refreshTopPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { useStore } from '../central'
import { documentIdOf, effectOf, isSigned, type FaceVerificationAnswer } from './answer'
import { sendSignature } from './sending'

export const VERIFICATION_FAILED = '刷脸失败，请重试'

/** Why an answer counts for nothing. `opened` is what lay before the user to be signed. */
export function signingFault(answer: FaceVerificationAnswer, opened: FaceVerificationAnswer) {
  // Without a face verification, the user has refused to sign.
  if (answer.code != null && !isSigned(answer)) return answer.h5faceId ? VERIFICATION_FAILED : undefined
  const { navigateBackDelta } = answer
  const signed = documentIdOf(answer)
  const isOther = signed && String(signed) !== String(documentIdOf({ ...opened, navigateBackDelta }))
  return isOther ? '签署的不是当前文件，请重新签署' : undefined
}

/**
 * Everything that follows a signature. It goes out by the tap that signed it, or by another one on the page that shows what
 * was signed: until the server has it, that page says 已签名，未提交, and every way leads there. Record and prescription are
 * signed together, so what is unsaved in either is saved first, and what was written anew is signed again.
 *
 * `last` is the topmost of the pages that led to the signature, and `opened` what lay before the user to be signed. The answer
 * may not name the inquiry that it ends, and never its prescription, which the doctor has seen.
 */
export async function finishSigning(
  answer: FaceVerificationAnswer,
  last: Page | undefined,
  opened: Pick<FaceVerificationAnswer, 'tradeId' | 'prescriptionId'> = answer,
) {
  const signed = { ...answer, tradeId: answer.tradeId || opened.tradeId }
  const prescriptionId = opened.prescriptionId ?? answer.prescriptionId
  if (effectOf(signed) !== 'nothing' && documentIdOf(signed))
    await sendSignature({ ...signed, prescriptionId }, last).catch(ignoreNetworkError)
  returnToStart(last)
}

/** On these pages a doctor writes what is then signed. A reviewer begins on the prescription itself. */
const WRITING = ['pages/inquiry/finish-inquiry', 'pages/inquiry/add-prescription']

/** Closes the pages that led to a signature, down to the one where all began, which loads anew. */
export function returnToStart(last: Page | undefined) {
  const steps = ['pages/signView', ...(worksInPharmacy(useStore().userInfo) ? [] : WRITING)]
  const pages = currentPages().slice(0, currentPages().findIndex((page) => page === last) + 1)
  const isStep = (page?: Page) => !!page && steps.includes(page.route)
  // Opened by a link, the first one stays if nothing lies below, or what is being written for somebody else.
  const start = pages.findLastIndex((page, at) => !isStep(page) || (page.isLinked && isStep(pages[at - 1])))
  const count = pages.length - 1 - Math.max(0, start)
  if (count > 0) closePage(last, count)
  refreshTopPage()
}

import { ignoreNetworkError } from '@/common/server/httpClient'
import { worksInPharmacy } from '@/common/user'
import { closePage, currentPages, refreshTopPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { useStore } from '../central'
import { documentIdOf, effectOf, isSigned, type FaceVerificationAnswer } from './answer'
import { sendSignature } from './sending'

/** The toast after a failed face verification. */
export const VERIFICATION_FAILED = '刷脸失败，请重试'

/**
 * The text of the toast for a signature that is not accepted; undefined if it needs none. `opened` is the document that
 * the user was asked to sign.
 */
export function signingFault(answer: FaceVerificationAnswer, opened: FaceVerificationAnswer) {
  // Without `h5faceId` there was no face verification: the user has refused to sign, and needs no toast.
  if (answer.code != null && !isSigned(answer)) return answer.h5faceId ? VERIFICATION_FAILED : undefined
  const { navigateBackDelta } = answer
  const signed = documentIdOf(answer)
  const isOther = signed && String(signed) !== String(documentIdOf({ ...opened, navigateBackDelta }))
  return isOther ? '签署的不是当前文件，请重新签署' : undefined
}

/**
 * Sends a signature to the server, and returns to the page where the signing began. If the signature can't be sent, the
 * phone keeps it: the page of the signed document then says 已签名，未提交, and the doctor can send the signature from there.
 *
 * `last` is the topmost of the pages that led to the signature, `opened` the document that the user was asked to sign.
 * An answer that ends an inquiry may lack the inquiry's id, and never has the id of its prescription: both come from
 * `opened`.
 */
export async function finishSigning(
  answer: FaceVerificationAnswer,
  last: Page | undefined,
  opened: Pick<FaceVerificationAnswer, 'tradeId' | 'prescriptionId'> = answer,
) {
  const signed = { ...answer, tradeId: opened.tradeId || answer.tradeId }
  const prescriptionId = opened.prescriptionId ?? answer.prescriptionId
  if (effectOf(signed) !== 'nothing' && documentIdOf(signed))
    await sendSignature({ ...signed, prescriptionId }, last).catch(ignoreNetworkError)
  returnToStart(last)
}

/**
 * The pages on which a doctor writes the record or prescription before signing it. A reviewer starts signing on the
 * prescription's page, which stays open.
 */
const WRITING = ['pages/inquiry/finish-inquiry', 'pages/inquiry/add-prescription']

/** Closes the pages that led to a signature, and reloads the page where the signing began. */
export function returnToStart(last: Page | undefined) {
  const steps = ['pages/signView', ...(worksInPharmacy(useStore().userInfo) ? [] : WRITING)]
  const pages = currentPages().slice(0, currentPages().findIndex((page) => page === last) + 1)
  const isStep = (page?: Page) => !!page && steps.includes(page.route)
  // A page that a link has opened above another document's pages is a start of its own. The lowest page always stays.
  const start = pages.findLastIndex((page, at) => !isStep(page) || (page.isLinked && isStep(pages[at - 1])))
  const count = pages.length - 1 - Math.max(0, start)
  if (count > 0) closePage(last, count)
  refreshTopPage()
}

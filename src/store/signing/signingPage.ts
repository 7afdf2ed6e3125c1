import { globalEvents } from '@/common/events'
import { isOnHosts, isOwnPage } from '@/common/webAddress'
import { logger } from '@/platform/logger'
import { settings } from '@/platform/settings'
import { parseAddress, withQuery } from '@/runtime/address'
import { goBack, replacePage } from '@/runtime/navigation'
import { msg } from '@/runtime/toast'
import {
  commandOf,
  END_INQUIRY,
  isSigned,
  REOPEN,
  REOPEN_ALSO_FROM_ORDER,
  settleSigning,
  VERIFICATION_FAILED,
  type FaceVerificationAnswer,
} from './answer'
import { afterPause, CHAT, findPage, FINISH_INQUIRY, PRESCRIPTION, returnAfterSigning } from './navigation'

declare module '@/common/events' {
  interface GlobalEvents {
    /** A page was reopened after signing: its older copy, further down, closes. */
    closePage: { delta: number; type: 'add' | 'finish' | 'isPharmacist'; source: string }
  }
}

/** Whether a page may stand in the signing screen and report a signature there. */
export const mayReportSignature = (address: string) =>
  isOwnPage(address) || isOnHosts(address, settings.signingHosts)

const isRefused = (result: FaceVerificationAnswer) => result.code != null && !isSigned(result)

/** For an agreement or a report: the server keeps the signature, and `goBack` leads to the page that asked. */
export function handleDocumentResult(result: FaceVerificationAnswer, goBack: () => void) {
  if (isRefused(result)) reportFailure(result)
  afterPause(goBack)
}

/**
 * All that the signing page does with the result that its web page posts. `source` is from its own query, and
 * `onTop` is that of `useScreen`: covered meanwhile, it takes the way back once it shows again.
 */
export async function handleSigningResult(
  result: FaceVerificationAnswer,
  onTop: (step: () => void) => Promise<unknown>,
  source = '',
) {
  const command = commandOf(result)
  if (isRefused(result) || (command === END_INQUIRY && !isSigned(result))) {
    reportFailure(result)
    // Back to what was to be signed, for another try.
    return afterPause(() => goBack())
  }
  if (command === REOPEN || command === REOPEN_ALSO_FROM_ORDER) return leave(result, { source })
  if (isSigned(result) && !(await settleSigning(result, { source }))) return
  await onTop(() => leave(result))
}

function reportFailure(result: FaceVerificationAnswer) {
  logger.track('faceSwipingFail-TX', result)
  globalEvents.emit('backFaceData', { status: false, msg: VERIFICATION_FAILED })
  // By then the page that asked for the signature is back on screen.
  setTimeout(() => msg(VERIFICATION_FAILED), 600)
}

function leave(result: FaceVerificationAnswer, reopening?: { source: string }) {
  const command = commandOf(result)
  const { source, redirectUrl } = result
  if (source === 'orderDetail' && command !== REOPEN_ALSO_FROM_ORDER && redirectUrl !== PRESCRIPTION)
    return void goBack(command === END_INQUIRY ? 2 : 3)
  if (!redirectUrl) return returnAfterSigning({ navigateBackDelta: command })

  const target = findPage(PRESCRIPTION) || command === END_INQUIRY ? redirectUrl : FINISH_INQUIRY
  if (reopening) reopen(target, reopening.source)
  else returnAfterSigning({ redirectUrl: target })
}

function reopen(target: string, source: string) {
  const page = findPage(target)
  if (!page) return returnAfterSigning({ redirectUrl: target })
  const hasChat = !!findPage(CHAT)
  const hasPrescription = !!findPage(PRESCRIPTION)
  const doctorsPage = hasPrescription ? 'add' : 'finish'
  const type = hasChat || source === 'orderDetail' ? doctorsPage : 'isPharmacist'
  const query = { ...parseAddress(page.address).query, isCheck: 2, hasAdd: hasPrescription ? 1 : 2 }
  afterPause(async () => {
    await replacePage(withQuery(target, query))
    globalEvents.emit('closePage', { delta: hasChat ? 2 : 1, type, source })
  })
}

import { parseJson } from '@/common/json'
import type { Write } from '@/common/server/endpoints'
import { getEnv, getHost } from '@/common/server/environment'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { faceVerification, type FaceVerificationProvider } from '@/platform/faceVerification'
import { logger } from '@/platform/logger'
import { settings } from '@/platform/settings'
import { parseAddress, withQuery } from '@/runtime/address'
import { openPage, topPage } from '@/runtime/navigation'
import { msg } from '@/runtime/toast'
import { isSigned, type FaceVerificationAnswer } from './answer'
import { finishSigning, signingFault, VERIFICATION_FAILED } from './finish'

export interface FaceRecognitionRequest {
  /** 1 opens the signing page at once, without the phone's own face verification. */
  type?: number | string
  shortUrl?: string
  prescriptionId?: string
  tradeId?: string
  /** Where the signing began, for the server: "imInput" stands for the chat. */
  sendType?: string
  /** The screen on which the signing began, such as "orderDetail". */
  source?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/kyc/web/login': Write<object, { data?: string }>
  }
}

/**
 * Takes the user through face verification and signing. Resolves with false if that could not be started. `onTop` comes
 * from the `useScreen` of the asking page: a user who has left that page is not asked to sign.
 */
export async function openFaceRecognition(
  signing: FaceRecognitionRequest,
  onTop: (step: () => boolean) => Promise<boolean | undefined>,
): Promise<boolean> {
  const { type, shortUrl, prescriptionId = '', tradeId = '', sendType = '', source = '' } = signing
  const url = shortUrl || (await askForAddress())
  if (!url) return false

  const query = { url, prescriptionId, tradeId, sendType, ...(shortUrl && { source }) }
  const plugin = shortUrl && Number(type) === 1 ? undefined : faceVerification()
  const start = () =>
    plugin ? verifyNatively(plugin, url, signing) : openPage(withQuery('/pages/signView', query))
  return !!(await onTop(start))
}

async function askForAddress() {
  const reply = await write('/kyc/web/login', {}).catch(ignoreNetworkError)
  return reply?.success ? reply.data : undefined
}

/**
 * The web page to which the face verification returns. An environment without a web site of its own has that page on
 * its server.
 */
function ownReturnPage() {
  const site = settings.webSites[getEnv()] || new URL(getHost(), location.href).origin
  return `${site}/view/jsbridge.html`
}

function verifyNatively(
  plugin: FaceVerificationProvider,
  h5faceurl: string,
  signing: FaceRecognitionRequest,
) {
  const isShortUrl = !!signing.shortUrl
  const asking = topPage()
  const close = () => plugin.destroyH5Activity()
  const h5thirdurl = isShortUrl ? (parseAddress(h5faceurl).query.url ?? '') : ownReturnPage()

  async function onAnswer(text: string) {
    const answer = parseJson<FaceVerificationAnswer>(text)
    if (!answer) return
    const fault = isSigned(answer) ? signingFault(answer, signing) : VERIFICATION_FAILED
    if (fault) {
      if (!isShortUrl) logger.track('faceSwipingFail', answer)
      msg(fault, 2000)
    } else void finishSigning(answer, asking, signing)
    // Closes the page of the face verification, since it would cover a question that comes with the submission.
    setTimeout(close, 300)
  }

  plugin.startH5FaceVerify({ h5faceurl, h5thirdurl }, () => isShortUrl || close(), onAnswer)
  return true
}

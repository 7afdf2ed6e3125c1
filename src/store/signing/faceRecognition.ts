import type { Call } from '@/common/endpoints'
import { getEnv, getHost } from '@/common/environment'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { parseJson } from '@/common/json'
import { faceVerification, type FaceVerificationProvider } from '@/platform/faceVerification'
import { logger } from '@/platform/logger'
import { settings } from '@/platform/settings'
import { parseAddress, withQuery } from '@/runtime/address'
import { openPage } from '@/runtime/navigation'
import { msg } from '@/runtime/toast'
import {
  commandOf,
  END_INQUIRY,
  isSigned,
  PHARMACIST_AUDIT,
  settleSigning,
  VERIFICATION_FAILED,
  type FaceVerificationAnswer,
} from './answer'
import { returnAfterSigning } from './navigation'

export interface FaceRecognitionRequest {
  /** 1: the signing page at once, without the native verification. */
  type?: number | string
  shortUrl?: string
  prescriptionId?: string
  tradeId?: string
  /** "imInput" when the chat started the signing. */
  sendType?: string
  /** The screen that started it, such as "orderDetail". */
  source?: string
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/kyc/web/login': Call<object, { data?: string }>
  }
}

/**
 * Leads the user through verification and signing. Resolves false when it could not be started. `onTop` is that of
 * the page which asks (`useScreen`): whoever has gone on meanwhile is not made to sign.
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
    plugin ? verifyNatively(plugin, url, !!shortUrl) : openPage(withQuery('/pages/signView', query))
  return !!(await onTop(start))
}

async function askForAddress() {
  const reply = await request('/kyc/web/login', {}).catch(ignoreNetworkError)
  return reply?.success ? reply.data : undefined
}

/** An environment without a web site of its own has the page on its server. */
function ownReturnPage() {
  const site = settings.webSites[getEnv()] || new URL(getHost(), location.href).origin
  return `${site}/view/jsbridge.html`
}

function verifyNatively(plugin: FaceVerificationProvider, h5faceurl: string, isShortUrl: boolean) {
  const close = () => plugin.destroyH5Activity()
  const h5thirdurl = isShortUrl ? (parseAddress(h5faceurl).query.url ?? '') : ownReturnPage()

  async function onAnswer(text: string) {
    const answer = parseJson<FaceVerificationAnswer>(text)
    if (!answer) return
    if (!isSigned(answer)) {
      if (!isShortUrl) logger.track('faceSwipingFail', answer)
      msg(VERIFICATION_FAILED, 2000)
      return void setTimeout(close, 300)
    }
    if (!(await settleSigning(answer))) return
    const command = commandOf(answer)
    const staysOnPage =
      command === PHARMACIST_AUDIT || (command === END_INQUIRY && answer.sendType === 'imInput')
    if (!staysOnPage) returnAfterSigning(answer)
    setTimeout(close, command === PHARMACIST_AUDIT || command === END_INQUIRY ? 500 : 300)
  }

  plugin.startH5FaceVerify({ h5faceurl, h5thirdurl }, () => isShortUrl || close(), onAnswer)
  return true
}

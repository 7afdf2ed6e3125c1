import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import type { Screen } from '@/composables/useScreen'
import { linkTo } from '@/urls/links'

/** Whether the doctor has accepted the latest agreements; undefined when the server does not say. */
export async function agreementsAreLatest() {
  const reply = await request('/userProtocol/check', { userType: 'Doctor' }, { showError: false }).catch(
    ignoreNetworkError,
  )
  return reply?.success ? reply.data?.isLatest : undefined
}

export const sendConsent = (consent: boolean) =>
  write('/userProtocol/consent', { userType: 'Doctor', consent })

/** Opens the signing of the online reception agreement, which comes back to this page at `redirectUrl`. False if it can't. */
export async function signReceptionAgreement(screen: Screen, redirectUrl: string, query?: { state: string }) {
  const reply = await request('/physician/signature/getSignUrl', {}, { query, showLoading: true })
  const url = reply.success && reply.data?.shortUrl
  return !!url && screen.open(linkTo('pages/signView', { url, redirectUrl }))
}

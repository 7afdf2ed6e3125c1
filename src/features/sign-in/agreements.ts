import { ignoreNetworkError, request } from '@/common/httpClient'

/** Whether the doctor has accepted the latest agreements; undefined when the server does not say. */
export async function agreementsAreLatest() {
  const reply = await request('/userProtocol/check', { userType: 'Doctor' }, { showError: false }).catch(
    ignoreNetworkError,
  )
  return reply?.data?.isLatest
}

export const sendConsent = (consent: boolean) =>
  request('/userProtocol/consent', { userType: 'Doctor', consent })

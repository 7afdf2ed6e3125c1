import { reactive, ref, shallowRef } from 'vue'
import { latestOnly } from '@/common/latest'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import type { InquiryStatus, Trade } from '@/features/orders/api'
import { isClosed } from '@/features/orders/stage'
import { reconcileOrder } from '@/store/signing/sending'
import type { ImMessage } from '../api'
import { kindOf } from '../kinds'
import { LIVE, QUIET, type Room } from './useRoom'

const UNTIL_COMPLETE: InquiryStatus[] = ['Init', 'Confirm', 'DoctorComplete']

export type CurrentInquiry = ReturnType<typeof useCurrentInquiry>

/** The patient's current inquiry. Once it is closed, nothing more can be written. */
export function useCurrentInquiry(room: Room, startsClosed: boolean) {
  const trade = shallowRef<Trade>()
  const hideFooter = ref(startsClosed)
  const begin = latestOnly()
  /** Makes the latest request again; undefined unless it has failed. */
  let repeat: (() => Promise<void>) | undefined

  async function reload(statusList?: InquiryStatus[]) {
    if (!room.patientChat) return
    const isLatest = begin()
    const { teamId, patientId } = room
    const asked = request('/trade/get-by-patient', { teamId, patientId, statusList }, QUIET)
    const reply = await reconcileOrder(asked).catch(ignoreNetworkError)
    if (!isLatest()) return
    repeat = reply?.success ? undefined : () => reload(statusList)
    if (!reply?.success || !reply.data) return
    // If the reply is a closed inquiry other than the one on the screen, the latter stays.
    if (trade.value && trade.value.id !== reply.data.id && isClosed(reply.data)) return
    trade.value = reply.data
    hideFooter.value = isClosed(reply.data)
  }

  /** Hides or shows the input bar by the state that the order had when the newest message was written. */
  function followNewest(message: ImMessage) {
    hideFooter.value = isClosed(message.trade)
  }

  function hear(message: ImMessage) {
    const { msgType, beginInquiry, reachFiveRounds } = message
    const hasEnded = msgType === 'InquiryEnd' || msgType === 'InquiryCancel'
    if (hasEnded && trade.value) trade.value = { ...trade.value, status: 'InquiryEnd' }
    if (msgType === 'DoctorComplete') return reload(UNTIL_COMPLETE)
    if (msgType === 'InquiryMpCancel') return reload([...UNTIL_COMPLETE, 'Cancel'])
    const isAboutOrder = ['inquiry', 'prescription'].includes(kindOf(message).card)
    if (beginInquiry || reachFiveRounds || hasEnded || isAboutOrder) return reload()
  }

  // The inquiry is reloaded when the page shows again, since it may have ended meanwhile. A request that has failed is
  // repeated as long as the chat is open.
  useAutoRefresh((hasCome) => (hasCome ? reload(trade.value && UNTIL_COMPLETE) : repeat?.()), {
    ...LIVE,
    immediate: true,
  })

  return reactive({ trade, hideFooter, reload, followNewest, hear })
}

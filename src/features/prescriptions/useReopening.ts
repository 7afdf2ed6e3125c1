import { useGlobalEvent } from '@/composables/useEvent'
import { currentPages, goBack } from '@/runtime/navigation'
import { useStore } from '@/store/central'
import { CHAT, findPage } from '@/store/signing/wayBack'

/** After some signatures the signing page opens a page anew. This makes the older copy lead the way back. */
export function useReopening(page: 'add' | 'finish', isNewCopy: boolean) {
  if (isNewCopy) return
  const store = useStore()

  useGlobalEvent('closePage', ({ type, source, delta }) => {
    const size = currentPages().length
    const [toOrder, withoutChat] = page === 'add' ? [size - 3, size] : [2, 2]
    if (type === page)
      return goBack((source === 'orderDetail' ? toOrder : (findPage(CHAT)?.above ?? withoutChat)) || 2)
    if (type !== 'isPharmacist' || page !== 'add' || store.isBackAddPrescription) return
    store.setIsBackAddPrescription(true)
    return goBack(delta || 1)
  })
}

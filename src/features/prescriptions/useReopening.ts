import { useGlobalEvent } from '@/composables/useEvent'
import { usePage } from '@/runtime/page'
import { useStore } from '@/store/central'
import { closeCopyOf } from '@/store/signing/navigation'

/** After some signatures the signing page opens a page anew. This makes the older copy lead the way back. */
export function useReopening(page: 'add' | 'finish', isNewCopy: boolean) {
  if (isNewCopy) return
  const store = useStore()
  const olderCopy = usePage()

  useGlobalEvent('closePage', ({ type, delta }) => {
    if (type === page) return closeCopyOf(olderCopy)
    if (type !== 'isPharmacist' || page !== 'add' || store.isBackAddPrescription) return
    store.setIsBackAddPrescription(true)
    return closeCopyOf(olderCopy, delta || 1)
  })
}

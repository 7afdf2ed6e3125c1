import { watch } from 'vue'
import { isLogin } from '@/common/signIn'
import { usePage } from '@/runtime/page'
import { setDoubt, type Doubt } from '@/store/signing/signatures'

/**
 * While the user changes on this page what is signed and not submitted yet, or is about to refuse it, nothing sends the
 * signature by itself, not even the next start. Whoever gives that up here has changed nothing.
 */
export function useDoubt(doubt: Doubt, tradeId: () => string | undefined, isOpen: () => boolean) {
  const page = usePage()
  const set = (value: boolean) => setDoubt(tradeId(), doubt, value)
  watch(isOpen, set)
  // An ended sign-in takes the page away without asking.
  watch(
    () => page.place === 'gone',
    (gone) => gone && isOpen() && isLogin() && set(false),
    { flush: 'sync' },
  )
}

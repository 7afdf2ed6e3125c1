import { showActionSheet } from '@/runtime/dialog'
import { goBack } from '@/runtime/navigation'
import { onBack } from '@/runtime/page'

type Guard =
  /** Asks "保存并离开" or "暂不保存". `save` leaves by itself once it has succeeded. */
  | { save: () => unknown; leave?: () => unknown }
  /** Asks in the page's own way; true leaves. */
  | { confirm: () => boolean | Promise<boolean>; leave?: () => unknown }

/** Holds the arrow, the back key and the swipe while there are unsaved edits. `goBack()` is never held. */
export function useLeaveGuard(isDirty: () => boolean, guard: Guard) {
  const leave = guard.leave ?? goBack

  async function ask() {
    if ('confirm' in guard) return (await guard.confirm()) && leave()
    const choice = await showActionSheet(['保存并离开', '暂不保存'])
    if (choice === 0) return guard.save()
    if (choice === 1) return leave()
  }

  onBack(() => {
    if (!isDirty()) return false
    void ask()
    return true
  })
}

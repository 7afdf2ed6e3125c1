import { ref, watch } from 'vue'
import { usePage } from '@/runtime/page'

/**
 * For `isSent` of a leave guard without a `useForm`: nothing has been changed since the save began, and it waits for
 * nothing more.
 */
export function useSent(save: { readonly busy: boolean }, edits: () => unknown) {
  const { waits } = usePage()
  const textOf = () => JSON.stringify(edits())
  const sent = ref<string>()
  watch(
    () => save.busy,
    (busy) => (sent.value = busy ? textOf() : undefined),
    { flush: 'sync' },
  )
  return () => sent.value === textOf() && !waits.size
}

import { ref, watch } from 'vue'
import { usePage } from '@/runtime/page'

/** `isOnItsWay` for a leave guard without a `useForm`: nothing was changed since the save began, and it waits for nothing more. */
export function useOnItsWay(save: { readonly busy: boolean }, edits: () => unknown) {
  const { waits } = usePage()
  const textOf = () => JSON.stringify(edits())
  const begun = ref<string>()
  watch(
    () => save.busy,
    (busy) => (begun.value = busy ? textOf() : undefined),
    { flush: 'sync' },
  )
  return () => begun.value === textOf() && !waits.size
}

import { ref, watch } from 'vue'
import { usePage } from '@/runtime/page'

/**
 * For a page with a leave guard but without `useForm`: gives the guard's `isOnItsWay`, which says whether the running
 * save has all edits.
 */
export function useOnItsWay(save: { readonly busy: boolean }, edits: () => unknown) {
  const { cancellableSends } = usePage()
  const textOf = () => JSON.stringify(edits())
  const begun = ref<string>()
  watch(
    () => save.busy,
    (busy) => (begun.value = busy ? textOf() : undefined),
    { flush: 'sync' },
  )
  return () => begun.value === textOf() && !cancellableSends.size
}

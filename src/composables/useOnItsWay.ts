import { ref, watch } from 'vue'
import { usePage } from '@/runtime/page'

/** The `isOnItsWay` of a leave guard without a `useForm`: whether all edits are in the save that is going out. */
export function useOnItsWay(save: { readonly busy: boolean }, edits: () => unknown) {
  const { stoppableSends } = usePage()
  const textOf = () => JSON.stringify(edits())
  const begun = ref<string>()
  watch(
    () => save.busy,
    (busy) => (begun.value = busy ? textOf() : undefined),
    { flush: 'sync' },
  )
  return () => begun.value === textOf() && !stoppableSends.size
}

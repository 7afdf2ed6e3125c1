import { computed, reactive, ref, type Ref } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { useLoader, type Loadable } from '@/composables/useLoader'
import { msg } from '@/runtime/toast'
import { OUT_OF_RANGE } from './forms'

const BLINK_MS = 2000

interface Source<Form> {
  empty: Form
  /** Undefined for a failure. */
  load: () => Promise<Form | undefined>
  faultOf: (form: Form) => string | undefined
  /** Resolves with what is stored now; undefined if it was not saved. */
  send: (form: Form) => Promise<Form | undefined>
}

/** The form of one tab. It is never saved before it has loaded, and a reload leaves its edits alone. */
export function useTabForm<Form extends Loadable>({ empty, load, faultOf, send }: Source<Form>) {
  const form = ref(empty) as Ref<Form>
  const snapshot = ref(JSON.stringify(empty))
  const isEdited = computed(() => JSON.stringify(form.value) !== snapshot.value)
  const fault = computed(() => faultOf(form.value))
  const loader = useLoader(load, { immediate: false })
  const isLoaded = computed(() => loader.data !== false)
  const loading = computed(() => loader.loading || !loader.failed)
  const blinking = ref(false)
  const wait = useDelay()

  function take(stored: Form) {
    form.value = stored
    snapshot.value = JSON.stringify(stored)
  }

  /** Resolves with whether the server answered. */
  async function reload() {
    const stored = await loader.reload()
    if (stored && !isEdited.value) take(stored)
    return !!stored
  }

  async function blink() {
    if (blinking.value) return
    blinking.value = true
    await wait(BLINK_MS)
    blinking.value = false
  }

  /** Resolves with whether it was saved, and shows why not. */
  async function save() {
    if (!isLoaded.value) return false
    if (fault.value === OUT_OF_RANGE) void blink()
    else msg(fault.value)
    if (fault.value) return false
    const sent = JSON.stringify(form.value)
    const stored = await send(form.value)
    if (!stored) return false
    // What was typed during the save stays, and is still unsaved.
    if (JSON.stringify(form.value) === sent) take(stored)
    else snapshot.value = JSON.stringify(stored)
    return true
  }

  return reactive({ form, isLoaded, loading, isEdited, fault, blinking, reload, save })
}

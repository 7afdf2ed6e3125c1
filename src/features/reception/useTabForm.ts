import { computed, reactive, ref, type Ref } from 'vue'
import { copyOf } from '@/common/json'
import { merge } from '@/common/merge'
import { useDelay } from '@/composables/useDelay'
import { useLoader, type Loadable } from '@/composables/useLoader'
import { useOverlay } from '@/composables/useOverlay'
import { useUnsaved } from '@/composables/useUnsaved'
import { showFault, type Fault } from '@/runtime/fault'
import { msg } from '@/runtime/toast'
import { OUT_OF_RANGE } from './forms'

const BLINK_MS = 2000

interface Source<Form> {
  /** Under what name its edits are found again should the app end. */
  draftKey: string
  empty: Form
  /** Undefined for a failure. */
  load: () => Promise<Form | undefined>
  faultOf: (form: Form) => Fault | string | undefined
  /** Resolves with what is stored now; undefined if it was not saved. */
  send: (form: Form) => Promise<Form | undefined>
  /** What the fields are called, should somebody else have changed the same ones. */
  names: Partial<Record<string, string>>
}

/**
 * The form of one tab. It is never saved before it has loaded, a reload leaves its edits alone, and a save changes
 * nothing else.
 */
export function useTabForm<Form extends Loadable & object>({
  draftKey,
  empty,
  load,
  faultOf,
  send,
  names,
}: Source<Form>) {
  const form = ref(empty) as Ref<Form>
  const snapshot = ref(JSON.stringify(empty))
  const isEdited = computed(() => JSON.stringify(form.value) !== snapshot.value)
  const left = useUnsaved(draftKey, () =>
    isEdited.value ? { before: snapshot.value, edited: form.value } : undefined,
  )
  if (left) {
    form.value = left.edited
    snapshot.value = left.before
  }
  const fault = computed(() => faultOf(form.value))
  const loader = useLoader(load, { immediate: false })
  const isLoaded = computed(() => loader.data !== false)
  const loading = computed(() => loader.loading || !loader.failed)
  const overlay = useOverlay(names)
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

  function refuse(reason?: Fault | string) {
    if (reason === OUT_OF_RANGE) void blink()
    else if (typeof reason === 'object') showFault(reason)
    else msg(reason)
    return !!reason
  }

  /** Resolves with whether it was saved, and shows why not. */
  async function save() {
    if (!isLoaded.value || refuse(fault.value)) return false
    const edits = () => ({ before: JSON.parse(snapshot.value) as Form, edited: form.value })
    const model = await overlay(edits, load)
    if (!model || refuse(faultOf(model))) return false
    const sent = copyOf(form.value)
    const stored = await send(model)
    if (!stored) return false
    // What was typed during the save stays, and is still unsaved.
    form.value = merge(sent, form.value, stored).value
    snapshot.value = JSON.stringify(stored)
    return true
  }

  return reactive({ form, isLoaded, loading, isEdited, fault, blinking, reload, save })
}

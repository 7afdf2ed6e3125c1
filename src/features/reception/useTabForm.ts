import { computed, reactive, ref, type Ref } from 'vue'
import type { FieldWords } from '@/common/edits/fieldWords'
import type { MergeOptions } from '@/common/edits/merge'
import { useEdits } from '@/composables/form/useEdits'
import { useDelay } from '@/composables/useDelay'
import { recordOf, type Prepare } from '@/composables/useForm'
import { useLoader, type Loadable } from '@/composables/useLoader'
import { showFault, type Fault } from '@/runtime/fault'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import { OUT_OF_RANGE } from './forms'

const BLINK_MS = 2000

interface Source<Form> extends FieldWords, Pick<MergeOptions, 'mergeTogether'> {
  /** The index of the tab. */
  tab: number
  /** The key under which unsaved edits are stored, for the case that the app closes. */
  draftKey: string
  empty: Form
  /** Loads the form. Resolves with undefined if the request failed. */
  load: () => Promise<Form | undefined>
  faultOf: (form: Form, stored: Form) => Fault | string | undefined
  prepare?: Prepare<unknown>
  /** Saves the form. Resolves with the form as it is stored now, or with undefined if the save failed. */
  send: (form: Form) => Promise<Form | undefined>
}

/**
 * The form in one tab of the reception settings. It is never saved before it has loaded, a reload keeps what the doctor
 * has typed, and a save leaves the other tabs alone.
 */
export function useTabForm<Form extends Loadable & object>({
  tab,
  draftKey,
  empty,
  load,
  faultOf,
  prepare,
  send,
  names,
  texts,
  mergeTogether,
}: Source<Form>) {
  const draft = ref({ form: empty }) as Ref<{ form: Form }>
  const loader = useLoader(load, { immediate: false })
  const isLoaded = computed(() => loader.data !== false)
  const edits = useEdits(draft, draftKey, {
    record: recordOf(loader, (form) => ({ form })),
    names,
    texts,
    mergeByPart: ['form'],
    mergeTogether,
    unsentNotice: () => ({ to: linkTo('pages/user/onlineReceive', { current: tab }) }),
    isKept: () => !isLoaded.value,
  })
  const form = computed({ get: () => draft.value.form, set: (changed) => (draft.value = { form: changed }) })
  /**
   * Whether the form has unsaved edits. Edits from before a restart stay stored, but don't count until the form has
   * loaded and shows them.
   */
  const isEdited = computed(() => isLoaded.value && edits.isEdited())
  const stored = computed(() => edits.base.value.form)
  const fault = computed(() => faultOf(form.value, stored.value))
  const loading = computed(() => loader.loading || !loader.failed)
  const blinking = ref(false)
  const wait = useDelay()

  /** Resolves with whether the form has loaded. */
  const reload = async () => !!(await loader.reload())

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

  /** Resolves with whether the form was saved. If not, the doctor sees why. */
  async function save() {
    if (!isLoaded.value) return false
    let saved: Form | undefined
    await edits.submit(
      async (sent) => !!(saved = await send(sent.form)),
      (...asked) => !refuse(fault.value) && (!prepare || prepare(...asked)),
    )
    if (!saved) return false
    edits.load({ form: saved })
    return true
  }

  return reactive({ form, stored, isLoaded, loading, isEdited, fault, blinking, reload, save })
}

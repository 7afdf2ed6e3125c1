import { until } from '@vueuse/core'
import { shallowRef, unref, watch, type MaybeRef, type Ref } from 'vue'
import type { UnsentNotice } from '@/common/edits/storedForms'
import { unsentNoticeOf } from '@/common/edits/unsentForms'
import { applyAnswer, toStoredEdits, restoreEdits, markSent } from '@/common/edits/versions'
import { NetworkError } from '@/common/server/httpClient'
import { holdStill, usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import type { EditsOptions, Prepare, Send } from '../useForm'
import { useLocalDraft, type LocalDraftOptions } from '../useLocalDraft'
import { useChecks } from './useChecks'
import { useVersions } from './useVersions'

/**
 * Holds what a doctor has changed in a record, or enters into a new one: the versions of the record, the checks before
 * a save, and the draft that is stored in case the app ends. A save takes these steps:
 *
 * 1. The checks of `useChecks`. After a question or an upload all of them run again, since the record or the patient
 *    may have changed. Going back stops the save, unless the doctor then chooses to save (`runCancellable`).
 * 2. `send` writes the draft. From here on a doctor who goes back is not asked: the page closes once the server has
 *    the draft.
 * 3. If the save was refused or got no answer, the form stays, and the page reloads its data (`requestReload`). Text
 *    that has arrived after all is then part of the record, and no longer counts as an edit.
 */
export function useEdits<Draft extends object>(
  draft: MaybeRef<Draft>,
  draftKey: string,
  options: EditsOptions<Draft> & Pick<LocalDraftOptions, 'isKept'> & { popup?: Ref<boolean> },
) {
  const { record, chosenAnew = [], unsentNotice, isKept, popup } = options
  const page = usePage()
  const held = useVersions(draft, options)
  const { versions, setVersions, load, base, isEdited } = held
  const { isComplete, mayGoOut } = useChecks(held, options)

  const submitted = shallowRef<UnsentNotice>()
  /** Whether the form is on the screen. A restored draft shows together with the page and the record. */
  const isShown = () => popup?.value !== false && page.isLoaded !== false && record?.draft() !== false
  const restoredDraft = useLocalDraft(
    draftKey,
    () => (isEdited() ? toStoredEdits(versions(), submitted.value ? [] : chosenAnew, options) : undefined),
    {
      like: { edited: unref(draft), base: {} },
      submitted,
      isShown,
      isKept,
      written: ({ edited }) => edited,
      // Announces a restored draft only if it still differs: by now the record may hold all of its text, or may be
      // closed.
      async announce(text) {
        await until(isShown).toBe(true, { flush: 'post' })
        if (isEdited()) msg(text)
      },
    },
  )
  if (restoredDraft) setVersions(restoreEdits(versions(), restoredDraft))
  if (record) watch(record.draft, (stored) => stored && load(stored), { immediate: true })

  /** Whether the server has refused the last save. */
  let isRefused = false
  // A doctor who closes a popup after a refusal knows that the form was not saved: it is no unsent item.
  if (popup) watch(popup, (isOpen) => !isOpen && isRefused && (submitted.value = undefined))

  async function deliver(send: Send<Draft>) {
    const { sent: former } = versions()
    setVersions(markSent(versions()))
    isRefused = false
    try {
      const isSaved = (await send(unref(draft))) === true
      isRefused = !isSaved
      setVersions(applyAnswer(versions(), isSaved))
      if (isSaved) submitted.value = undefined
      return isSaved
    } catch (error) {
      if (error instanceof NetworkError && error.neverSent) setVersions({ ...versions(), sent: former })
      throw error
    }
  }

  /**
   * Checks the draft and sends it. Resolves with true once the server has it.
   * The doctor takes the form for saved right after the tap. If the app ends before the server has the draft, the first
   * screen lists the form as unsent, unless it was the doctor who cancelled the save. An earlier save without an answer
   * stays listed.
   */
  async function submit(send: Send<Draft>, prepare: Prepare<Draft> = () => true) {
    if (!isComplete()) return false
    const former = submitted.value
    submitted.value = unsentNoticeOf(page, unsentNotice?.())
    return holdStill(page, async () => {
      const mayGo = await mayGoOut(prepare)
      if (mayGo === undefined) submitted.value = versions().sent && former
      return !!mayGo && deliver(send)
    })
  }

  return { base, isEdited, isShown, isUnanswered: () => !!versions().sent, load, submit }
}

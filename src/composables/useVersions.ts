import { computed, isRef, shallowRef, unref, type MaybeRef } from 'vue'
import { areEqual } from '@/common/edits/merge'
import { closed, loaded, type Versions } from '@/common/edits/versions'
import { contentOf, copyOf, parseJson } from '@/common/json'
import { withServerAddresses } from '@/common/pictures/outgoingPictures'
import { msg } from '@/runtime/toast'
import { useDelay } from './useDelay'
import type { EditsOptions } from './useEdits'

/** A doctor who types again within this time is still writing. */
const PAUSE_MS = 1500

export type HeldVersions<Draft extends object> = ReturnType<typeof useVersions<Draft>>

/**
 * Holds the versions of a draft that is on the screen, and knows whether the doctor has typed. The steps from one value to
 * the next are plain functions in `common/edits/versions.ts`.
 */
export function useVersions<Draft extends object>(draft: MaybeRef<Draft>, options: EditsOptions<Draft>) {
  const { outcome, edits = (all) => all, isEditable = () => true, closing = () => '' } = options
  const wait = useDelay()
  const held = shallowRef({ base: copyOf(unref(draft)) } as Versions<Draft>)
  const versions = (): Versions<Draft> => ({ ...held.value, shown: unref(draft) })

  const base = computed(() => held.value.base)
  const textOf = (state: Draft) => contentOf(edits(state))
  const baseText = computed(() => textOf(base.value))
  const isEdited = () => isEditable() && textOf(unref(draft)) !== baseText.value

  const outcomeNow = () => outcome?.(unref(draft)) ?? ''
  /** The outcome as the doctor knows it. */
  const knownOutcome = () => held.value.meant ?? outcomeNow()

  let seen = ''
  const look = () => void (seen = contentOf(unref(draft)))
  /** Whether the doctor has changed the draft since the last `look`. What a step has changed is not typed. */
  const hasTyped = () => seen !== contentOf(unref(draft))
  /** Looks until the doctor has typed nothing for a moment. */
  async function lookOnceTyped() {
    do look()
    while ((await wait(PAUSE_MS)) && hasTyped())
  }

  function hold(next: Versions<Draft>) {
    const isAsSeen = !hasTyped()
    const names = Object.keys({ ...unref(draft), ...next.shown }) as (keyof Draft)[]
    // A field that stays the same stays the very same, since a sheet may be open for one of its rows.
    const changed = names.filter((name) => !areEqual(next.shown[name], unref(draft)[name]))
    const fields = Object.fromEntries(changed.map((name) => [name, copyOf(next.shown[name])]))
    if (!isRef(draft)) Object.assign(draft, fields)
    else if (changed.length) draft.value = { ...draft.value, ...fields }
    if (isAsSeen) look()
    held.value = next
  }

  /** The record has come, for the first time or anew. */
  function load(record: Draft) {
    const stored = copyOf(record)
    // By now a picture may have got the address that the server has for it.
    const text = withServerAddresses(JSON.stringify(versions()))
    const next = loaded(parseJson<Versions<Draft>>(text) ?? versions(), stored, options)
    if (isEditable()) {
      const meant = knownOutcome()
      const isAltered = isEdited() && meant !== (outcome?.(next.shown) ?? '')
      return hold({ ...next, meant: isAltered ? meant : undefined })
    }
    const isTyped = textOf(next.shown) !== textOf(stored) && !!closing()
    if (isTyped) msg(closing())
    hold(closed(isTyped ? next : { ...next, shown: stored }, stored, options))
  }

  return {
    versions,
    hold,
    load,
    base,
    isEdited,
    isEditable,
    outcomeNow,
    knownOutcome,
    look,
    hasTyped,
    lookOnceTyped,
  }
}

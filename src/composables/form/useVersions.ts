import { computed, isRef, shallowRef, unref, type MaybeRef } from 'vue'
import { sidesOf } from '@/common/edits/fieldWords'
import { areEqual } from '@/common/edits/merge'
import { mergeStored, unsavedFields, type Conflict, type Versions } from '@/common/edits/versions'
import { comparableJson, copyOf, parseJson } from '@/common/json'
import { oneAtATime } from '@/common/latest'
import { withServerAddresses } from '@/common/pictures/outgoingPictures'
import { copy } from '@/platform/clipboard'
import { msg } from '@/runtime/toast'
import type { EditsOptions } from '../useForm'
import { useScreen } from '../useScreen'

export type HeldVersions<Draft extends object> = ReturnType<typeof useVersions<Draft>>

/**
 * Holds the versions of the draft on the screen. The steps from one state to the next are plain functions in
 * `common/edits/versions.ts`.
 */
export function useVersions<Draft extends object>(draft: MaybeRef<Draft>, options: EditsOptions<Draft>) {
  const { edits = (all) => all, closedText } = options
  const screen = useScreen()
  const held = shallowRef({ base: copyOf(unref(draft)) } as Versions<Draft>)
  const versions = (): Versions<Draft> => ({ ...held.value, shown: unref(draft) })

  const base = computed(() => held.value.base)
  const textOf = (state: Draft) => comparableJson(edits(state))
  const baseText = computed(() => textOf(base.value))
  const isEditable = () => closedText?.() === undefined
  const isEdited = () => isEditable() && textOf(unref(draft)) !== baseText.value

  function setVersions(next: Versions<Draft>) {
    const names = Object.keys({ ...unref(draft), ...next.shown }) as (keyof Draft)[]
    // A field with the same content keeps its object, since a sheet may be open for one of its rows.
    const changed = names.filter((name) => !areEqual(next.shown[name], unref(draft)[name]))
    const fields = Object.fromEntries(changed.map((name) => [name, copyOf(next.shown[name])]))
    if (!isRef(draft)) Object.assign(draft, fields)
    else if (changed.length) draft.value = { ...draft.value, ...fields }
    held.value = next
  }

  /** Tells the doctor why nothing can be saved any more, and offers to copy what was typed. */
  const tellClosed = oneAtATime(async (unsaved: Conflict[]) => {
    const content = closedText?.()
    if (!unsaved.length || !content) return msg(content)
    const compared = sidesOf(options, unsaved)
    if (!(await screen.ask({ content, compared, confirmText: '复制我的', cancelText: '关闭' }))) return
    msg((await copy(compared.map(({ here }) => here.text).join('\n'))) ? '复制成功' : '复制失败')
  })

  /** Merges a record that has just been read into the draft. If the record is closed, the draft shows the record. */
  function load(record: Draft) {
    const stored = copyOf(record)
    // An uploaded picture has the server's address in the record, but may still have the phone's own address in the
    // draft.
    const text = withServerAddresses(JSON.stringify(versions()))
    const next = mergeStored(parseJson<Versions<Draft>>(text) ?? versions(), stored, options)
    if (isEditable()) return setVersions(next)
    setVersions({ base: stored, shown: stored, stored })
    if (textOf(next.shown) !== textOf(stored)) void tellClosed(unsavedFields(next.shown, stored))
  }

  return {
    versions,
    setVersions,
    load,
    base,
    isEdited,
    isEditable,
    tellClosed,
  }
}

import { computed, isRef, shallowRef, unref, type MaybeRef } from 'vue'
import { copyOf, isRecord, parseJson } from '@/common/json'
import { merge, type MergeOptions } from '@/common/merge'
import { withServerAddresses } from '@/common/outgoingPictures'
import { useOverwriteQuestion, type FieldNames } from './useOverlay'
import { useScreen } from './useScreen'
import { useUnsaved } from './useUnsaved'

export interface EditsOptions<Draft> extends MergeOptions {
  /**
   * Reads the record anew, as a draft. What goes out is then only what the doctor has changed, over what others have made
   * of the record meanwhile. Undefined or false if it did not come: nothing is sent.
   */
  newest?: () => Promise<Draft | false | undefined>
  names?: FieldNames
  /**
   * What follows from the fields, such as an evaluation's conclusion, in words. If somebody else's changes have altered
   * it, the doctor sees it before it goes out.
   */
  outcome?: (draft: Draft) => string | undefined
  /** What counts as edited, if not the whole draft does. It must survive `JSON.stringify`. */
  edits?: (draft: Draft) => unknown
  /** False when nothing can be saved any more: then there are no edits, and the draft shows what is stored. */
  isEditable?: () => boolean
}

/** Whether a stored value can stand in this place. An update of the app may have given it another shape. */
function fits(value: unknown, place: unknown): boolean {
  if (value === null || value === undefined || place === null || place === undefined) return true
  if (Array.isArray(value) || Array.isArray(place)) return Array.isArray(value) && Array.isArray(place)
  if (isRecord(value) && isRecord(place))
    return Object.entries(place).every(([name, part]) => fits(value[name], part))
  return typeof value === typeof place
}

/** An emptied field is stored as null: undefined would leave it out. */
const pick = (fields: object, names: string[]) =>
  Object.fromEntries(names.map((name) => [name, Reflect.get(fields, name) ?? null]))
const unpick = <Draft>(fields: object) =>
  Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [name, value ?? undefined]),
  ) as Partial<Draft>

/**
 * What a doctor has changed in a record: the draft on the screen, and the record that it was made from. Both outlive the
 * app. Whatever the server has by now goes under the edits, never over them.
 */
export function useEdits<Draft extends object>(
  draft: MaybeRef<Draft>,
  draftKey: string,
  {
    newest,
    names = {},
    outcome,
    edits = (all) => all,
    isEditable = () => true,
    ...merging
  }: EditsOptions<Draft>,
) {
  const screen = useScreen()
  const mayOverwrite = useOverwriteQuestion(names)

  /** What the edits were made to. */
  const base = shallowRef(copyOf(unref(draft)))
  const textOf = (state: Draft) => JSON.stringify(edits(state))
  const baseText = computed(() => textOf(base.value))
  const isEdited = () => isEditable() && textOf(unref(draft)) !== baseText.value

  function assign(fields: Partial<Draft>) {
    if (isRef(draft)) draft.value = { ...draft.value, ...fields }
    else Object.assign(draft, fields)
  }

  const changedFields = () =>
    Object.entries(unref(draft))
      .filter(([name, value]) => JSON.stringify(value) !== JSON.stringify(Reflect.get(base.value, name)))
      .map(([name]) => name)

  const left = useUnsaved(
    draftKey,
    () => {
      const fields = isEdited() ? changedFields() : []
      return fields.length
        ? { edited: pick(unref(draft), fields), base: pick(base.value, fields) }
        : undefined
    },
    ({ edited }) =>
      !!edited &&
      Object.entries(edited).every(([name, value]) => fits(value, Reflect.get(unref(draft), name))),
  )
  if (left) {
    assign(unpick(left.edited))
    base.value = { ...base.value, ...unpick<Draft>(left.base) }
  }

  /** Puts the stored record under the edits. Gives the fields that were changed here and elsewhere. */
  function load(stored: Draft) {
    // By now a picture may have got the address that the server has for it.
    const edited = parseJson<Draft>(withServerAddresses(JSON.stringify(unref(draft)))) ?? stored
    const { value, conflicts } = merge(isEditable() ? base.value : edited, edited, stored, merging)
    assign(value)
    // What is disputed counts as made to the former record, until the doctor has been asked.
    const disputed = new Set(conflicts.map((name) => name.split('.')[0]))
    const fields = Object.keys(unref(draft)).map((name) => [
      name,
      Reflect.get(disputed.has(name) ? base.value : stored, name),
    ])
    base.value = copyOf(Object.fromEntries(fields) as Draft)
    return conflicts
  }

  async function mayComeTo(before: string | undefined) {
    const now = outcome?.(unref(draft))
    if (now === before) return true
    const content = `这份记录刚刚在别处被改过，合并后为“${now ?? '--'}”，确定保存吗？`
    return screen.ask({ content, confirmText: '确定保存', cancelText: '暂不保存' })
  }

  /** Resolves with true once the draft stands on the newest record, and the doctor agrees to what that makes of it. */
  async function renew() {
    if (!newest) return true
    const stored = await newest()
    if (!stored) return false
    const before = outcome?.(unref(draft))
    if (!(await mayOverwrite(load(stored)))) return false
    base.value = copyOf(stored)
    return mayComeTo(before)
  }

  /** The server has this by now. */
  const keep = (saved: Draft) => (base.value = saved)

  return { isEdited, load, renew, keep }
}

import { until } from '@vueuse/core'
import { computed, getCurrentScope, isRef, shallowRef, unref, watch, type MaybeRef } from 'vue'
import { NetworkError } from '@/common/httpClient'
import { contentOf, copyOf, isRecord, parseJson } from '@/common/json'
import { merge, type MergeOptions } from '@/common/merge'
import { withServerAddresses } from '@/common/outgoingPictures'
import { showFault, type Fault } from '@/runtime/fault'
import { msg } from '@/runtime/toast'
import type { Loader } from './useLoader'
import { useOverwriteQuestion, type FieldNames } from './useOverwriteQuestion'
import { useScreen } from './useScreen'
import { useUnsaved, type UnsavedOptions } from './useUnsaved'

/** A stored record, as the draft that its form starts from. */
export interface FormRecord<Draft> {
  draft: () => Draft | false
  reload: () => Promise<Draft | false>
}

export function recordOf<Stored, Draft>(
  loader: Loader<Stored>,
  draftOf: (stored: Stored) => Draft,
): FormRecord<Draft> {
  const draft = () => loader.data !== false && draftOf(loader.data)

  async function reload(): Promise<Draft | false> {
    const hasCome = (await loader.reload()) !== false
    if (!hasCome && loader.failed) return false
    // Another call may have taken the place of this one, as when the page has returned meanwhile.
    return !hasCome && loader.loading ? reload() : draft()
  }
  return { draft, reload }
}

export interface EditsOptions<Draft> extends MergeOptions {
  /**
   * What the form edits, unless it makes something new: `recordOf(plan, draftOf)`. It fills the form, and is read anew before
   * a save: only what the doctor has changed goes out, over what others have made of it meanwhile.
   */
  record?: FormRecord<Draft>
  names?: FieldNames
  /** What is wrong with the draft. Asked before anything else, and again about what is then to go out. */
  faultOf?: (draft: Draft) => Fault | undefined
  /**
   * What follows from the fields, such as an evaluation's conclusion, in words. If somebody else's changes have altered
   * it, the doctor sees it before it goes out.
   */
  outcome?: (draft: Draft) => string | undefined
  /** What counts as edited, if not the whole draft does. It must survive `JSON.stringify`. */
  edits?: (draft: Draft) => unknown
  /** False when nothing can be saved any more: then there are no edits, and the draft shows what is stored. */
  isEditable?: () => boolean
  /** What is chosen anew after the app has ended, such as the people to whom something goes: they may have left since. */
  unstored?: (keyof Draft)[]
}

const CLOSED = '已在别处提交，不能再修改'

/** An emptied field is stored as null: undefined would leave it out. */
const pick = (fields: object, names: string[]) =>
  Object.fromEntries(names.map((name) => [name, Reflect.get(fields, name) ?? null]))
const unpick = <Draft>(fields: object) =>
  Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [name, value ?? undefined]),
  ) as Partial<Draft>

const byPart = (was: object, now: object, valueOf: (part: string) => unknown) =>
  Object.fromEntries(Object.keys({ ...was, ...now }).map((part) => [part, valueOf(part)]))

/**
 * What a doctor has changed in a record: the draft on the screen, and the record that it was made from. Both outlive the
 * app. Whatever the server has by now goes under the edits, never over them.
 */
export function useEdits<Draft extends object>(
  draft: MaybeRef<Draft>,
  draftKey: string,
  {
    record,
    names = {},
    faultOf = () => undefined,
    outcome,
    edits = (all) => all,
    isEditable = () => true,
    unstored = [],
    isKept,
    ...merging
  }: EditsOptions<Draft> & Pick<UnsavedOptions, 'isKept'>,
) {
  const screen = useScreen()
  const scope = getCurrentScope()
  const mayOverwrite = useOverwriteQuestion(names)

  /** What the edits were made to. */
  const base = shallowRef(copyOf(unref(draft)))
  const textOf = (state: Draft) => contentOf(edits(state))
  const baseText = computed(() => textOf(base.value))
  const isEdited = () => isEditable() && textOf(unref(draft)) !== baseText.value

  /** A field that stays the same stays the very same, since a sheet may be open for one of its rows. */
  function assign(fields: Partial<Draft>) {
    const isNew = ([name, value]: [string, unknown]) =>
      contentOf(value) !== contentOf(Reflect.get(unref(draft), name))
    const changed = Object.fromEntries(Object.entries(fields).filter(isNew)) as Partial<Draft>
    if (isRef(draft)) draft.value = { ...draft.value, ...changed }
    else Object.assign(draft, changed)
  }

  /** What has gone out and got no answer, so that the server may have it. */
  const unanswered = shallowRef<Draft>()

  const changedFields = (state: Draft) =>
    Object.entries(state)
      .filter(([name]) => !unstored.some((field) => field === name))
      .filter(([name, value]) => contentOf(value) !== contentOf(Reflect.get(base.value, name)))
      .map(([name]) => name)

  const left = useUnsaved(
    draftKey,
    () => {
      const fields = isEdited() ? changedFields(unref(draft)) : []
      if (!fields.length) return undefined
      const sent = unanswered.value && pick(unanswered.value, changedFields(unanswered.value))
      return { edited: pick(unref(draft), fields), base: pick(base.value, fields), ...(sent && { sent }) }
    },
    {
      like: { edited: unref(draft), base: {} },
      isKept,
      written: ({ edited }) => edited,
      // The record may hold all of it by now, or take no edits any more.
      async announce(text) {
        await until(() => !record || record.draft() !== false).toBe(true, { flush: 'post' })
        if (isEdited()) msg(text)
      },
    },
  )
  if (left) {
    assign(unpick(left.edited))
    base.value = { ...base.value, ...unpick<Draft>(left.base) }
    if (left.sent) unanswered.value = { ...base.value, ...unpick<Draft>(left.sent) }
  }

  /** By now a picture may have got the address that the server has for it. */
  const withArrived = (state: Draft) => parseJson<Draft>(withServerAddresses(JSON.stringify(state))) ?? state
  /** The draft with its fields as they are elsewhere. */
  const fieldsFrom = (valueOf: (name: string) => unknown) =>
    copyOf(Object.fromEntries(Object.keys(unref(draft)).map((name) => [name, valueOf(name)])) as Draft)

  /** What others have changed a field from. Where it holds by now what was sent from here, nobody else has changed it. */
  function formerOf(name: string, was: unknown, sent: unknown, now: unknown): unknown {
    if (contentOf(sent) === contentOf(now)) return now
    if (!merging.loose?.includes(name) || !isRecord(was) || !isRecord(sent) || !isRecord(now)) return was
    return byPart(was, now, (part) => formerOf(`${name}.${part}`, was[part], sent[part], now[part]))
  }

  /** The stored record; but what is disputed counts as made to the former one, until the doctor has been asked. */
  function baseOf(disputed: string[], name: string, was: unknown, now: unknown): unknown {
    if (disputed.includes(name)) return was
    if (!disputed.some((path) => path.startsWith(`${name}.`)) || !isRecord(was) || !isRecord(now)) return now
    return byPart(was, now, (part) => baseOf(disputed, `${name}.${part}`, was[part], now[part]))
  }

  /** Puts the stored record under the edits. Gives the fields that were changed here and elsewhere. */
  function load(stored: Draft) {
    const edited = withArrived(unref(draft))
    const sent = unanswered.value && withArrived(unanswered.value)
    const before = fieldsFrom((name) => {
      const was: unknown = Reflect.get(base.value, name)
      return sent ? formerOf(name, was, Reflect.get(sent, name), Reflect.get(stored, name)) : was
    })
    if (!isEditable() && textOf(before) !== textOf(edited)) msg(CLOSED)
    const { value, conflicts } = merge(isEditable() ? before : edited, edited, stored, merging)
    assign(value)
    base.value = fieldsFrom((name) =>
      baseOf(conflicts, name, Reflect.get(before, name), Reflect.get(stored, name)),
    )
    return conflicts
  }

  async function mayComeTo(before: string | undefined) {
    const now = outcome?.(unref(draft))
    if (now === before) return true
    const content = `这份记录刚刚在别处被改过，合并后为“${now ?? '--'}”，确定保存吗？`
    return screen.ask({ content, confirmText: '确定保存', cancelText: '暂不保存' })
  }

  /** Shows what is wrong, if anything is. */
  function isRight() {
    const fault = faultOf(unref(draft))
    if (fault) showFault(fault)
    return !fault
  }

  /** Lays the draft over the newest record. Resolves with whether the doctor agrees to what that makes of it. */
  async function rebase({ reload }: FormRecord<Draft>) {
    // What has come goes into the draft at once.
    const before = outcome?.(unref(draft))
    const stored = await reload()
    if (!stored || !scope?.active) return false
    const conflicts = load(stored)
    if (!isEditable()) {
      msg(CLOSED)
      return false
    }
    if (!(await mayOverwrite(conflicts))) return false
    base.value = copyOf(stored)
    return mayComeTo(before)
  }

  /**
   * To be awaited right before `put`: resolves with true once the draft may go out, over the newest record. Whoever has
   * closed the page or the popup by then has ended the save.
   */
  const renew = async () => (!record || (await rebase(record))) && !!scope?.active && isRight()

  if (record) watch(record.draft, (stored) => stored && load(stored), { immediate: true })

  /** Sends the draft as it is now. What is typed meanwhile stays an edit. Resolves with whether the server has it. */
  async function put(send: (draft: Draft, unanswered?: Draft) => unknown) {
    const former = unanswered.value
    const going = (unanswered.value = copyOf(unref(draft)))
    let hasArrived: boolean
    try {
      hasArrived = (await send(unref(draft), former)) === true
    } catch (error) {
      if (error instanceof NetworkError && error.neverSent) unanswered.value = former
      throw error
    }
    unanswered.value = undefined
    if (hasArrived) base.value = going
    return hasArrived
  }

  return { base, isEdited, isUnanswered: () => !!unanswered.value, load, isRight, renew, put }
}

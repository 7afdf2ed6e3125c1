import { until } from '@vueuse/core'
import { computed, getCurrentScope, isRef, shallowRef, unref, watch, type MaybeRef } from 'vue'
import { sidesOf, type FieldWords } from '@/common/fieldWords'
import { NetworkError } from '@/common/httpClient'
import { contentOf, copyOf, parseJson } from '@/common/json'
import { areEqual, type MergeOptions } from '@/common/merge'
import { readyToSend, withServerAddresses } from '@/common/outgoingPictures'
import {
  answered,
  closed,
  keep,
  loaded,
  restored,
  putAway,
  putBeside,
  sending,
  settled,
  undecided,
  type Versions,
} from '@/common/versions'
import { showFault, type Fault } from '@/runtime/fault'
import { usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { layBeside } from './besideForm'
import type { Loader } from './useLoader'
import { useOverwriteQuestion } from './useOverwriteQuestion'
import { useScreen } from './useScreen'
import { matterOf, useUnsaved, type Submitted, type UnsavedOptions } from './useUnsaved'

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

export interface EditsOptions<Draft> extends MergeOptions, FieldWords {
  /**
   * What the form edits, unless it makes something new: `recordOf(plan, draftOf)`. It fills the form, and is read anew before
   * a save: only what the doctor has changed goes out, over what others have made of it meanwhile.
   */
  record?: FormRecord<Draft>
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
  /** What has happened then, for whoever has typed something that can't be saved: it lies beside the form from there on. */
  closing?: () => string
  /**
   * What is chosen anew for another visit, such as the people to whom something goes: they may have left since. What was
   * submitted keeps them.
   */
  unstored?: (keyof Draft)[]
  /** What the first screen says otherwise of a form that its doctor took for saved: the page's title, patient and address. */
  matter?: () => Partial<Submitted>
}

/**
 * What a doctor has changed in a record. The draft is the version on the screen; the others, and the steps from one to the
 * next, are those of `common/versions.ts`. Here they are held, kept over an ended app, and the doctor is asked.
 */
export function useEdits<Draft extends object>(
  draft: MaybeRef<Draft>,
  draftKey: string,
  {
    record,
    names,
    texts,
    faultOf = () => undefined,
    outcome,
    edits = (all) => all,
    isEditable = () => true,
    closing = () => '',
    unstored = [],
    matter,
    isKept,
    ...merging
  }: EditsOptions<Draft> & Pick<UnsavedOptions, 'isKept'>,
) {
  const screen = useScreen()
  const scope = getCurrentScope()
  const words = { names, texts }
  const mayOverwrite = useOverwriteQuestion(words)

  const held = shallowRef({ base: copyOf(unref(draft)) } as Versions<Draft>)
  const versions = (): Versions<Draft> => ({ ...held.value, shown: unref(draft) })
  const base = computed(() => held.value.base)
  const textOf = (state: Draft) => contentOf(edits(state))
  const baseText = computed(() => textOf(base.value))
  const outcomeOf = (state: Draft) => outcome?.(state) ?? ''
  const isEdited = () => isEditable() && textOf(unref(draft)) !== baseText.value

  function hold(next: Versions<Draft>) {
    const names = Object.keys({ ...unref(draft), ...next.shown }) as (keyof Draft)[]
    // A field that stays the same stays the very same, since a sheet may be open for one of its rows.
    const changed = names.filter((name) => !areEqual(next.shown[name], unref(draft)[name]))
    const fields = Object.fromEntries(changed.map((name) => [name, copyOf(next.shown[name])]))
    if (!isRef(draft)) Object.assign(draft, fields)
    else if (changed.length) draft.value = { ...draft.value, ...fields }
    held.value = next
  }

  layBeside(() =>
    [false, true].flatMap((isUnsent) => {
      const texts = held.value.beside?.filter((text) => !!text.isUnsent === isUnsent) ?? []
      return sidesOf(words, texts).map(({ name, fields, there, here }) => ({
        title: `${name} · ${isUnsent ? '未发送' : '别处的内容'}`,
        ...(isUnsent ? here : there),
        drop: () => hold(putAway(versions(), fields)),
      }))
    }),
  )

  const page = usePage()
  const submitted = shallowRef<Submitted>()
  /** What an ended app has left shows together with the page and the record. */
  const isShown = () => page.isLoaded !== false && record?.draft() !== false
  const left = useUnsaved(
    draftKey,
    () =>
      isEdited() || held.value.beside
        ? keep(
            { ...versions(), meant: held.value.meant ?? outcomeOf(unref(draft)) },
            submitted.value ? [] : unstored,
          )
        : undefined,
    {
      like: { edited: unref(draft), base: {} },
      submitted,
      isShown,
      // What can't be saved any more is never lost by leaving.
      isKept: () => !!isKept?.() || !!held.value.beside?.some(({ isUnsent }) => isUnsent),
      written: ({ edited }) => edited,
      // The record may hold all of it by now, or take no edits any more.
      async announce(text) {
        await until(isShown).toBe(true, { flush: 'post' })
        if (isEdited()) msg(text)
      },
    },
  )
  if (left) hold(restored(versions(), left))

  function load(record: Draft) {
    const stored = copyOf(record)
    // By now a picture may have got the address that the server has for it.
    const text = withServerAddresses(JSON.stringify(versions()))
    const next = loaded(parseJson<Versions<Draft>>(text) ?? versions(), stored, merging)
    if (isEditable()) {
      const meant = held.value.meant ?? outcomeOf(unref(draft))
      const isAltered = isEdited() && meant !== outcomeOf(next.shown)
      return hold({ ...next, meant: isAltered ? meant : undefined })
    }
    const isTyped = textOf(next.shown) !== textOf(stored) && !!closing()
    if (isTyped) msg(closing())
    hold(closed(isTyped ? next : { ...next, shown: stored }, stored, merging))
  }

  /** Whoever has not seen what others have made of his edits is asked, until he says yes. */
  async function mayComeTo() {
    const { meant } = held.value
    if (meant === undefined) return true
    const now = outcome?.(unref(draft))
    const content = `这份记录刚刚在别处被改过，合并后为“${now || '--'}”，确定保存吗？`
    const isAgreed = await screen.ask({ content, confirmText: '确定保存', cancelText: '暂不保存' })
    if (isAgreed) hold({ ...versions(), meant: undefined })
    return isAgreed
  }

  /** Shows what is wrong, if anything is. */
  function isRight() {
    const fault = faultOf(unref(draft))
    if (fault) showFault(fault)
    return !fault
  }

  /**
   * To be awaited at the tap: resolves with true once all is right, `prepare` has said yes and the pictures have arrived.
   * The doctor takes it for saved from the tap on, whatever `prepare` has to ask the server first, so the first screen names
   * it should the app end. Only his own no, or the server's, calls it back.
   */
  const submit = (prepare: () => unknown = () => true) =>
    readyToSend(
      () => unref(draft),
      async () => {
        if (!isRight()) return false
        submitted.value = matterOf(page, matter?.())
        const isReady = (await prepare()) === true
        if (!isReady) submitted.value = undefined
        return isReady
      },
    )

  /** Lays the draft over the newest record. Resolves with whether the doctor agrees to what that makes of it. */
  async function rebase({ reload }: FormRecord<Draft>) {
    // What has come goes into the draft at once.
    const seen = held.value.meant ?? outcomeOf(unref(draft))
    const stored = await reload()
    if (!scope?.active) return false
    if (!stored) {
      // Should the server have said why, that follows and takes the place of this.
      msg('未能保存，这份记录暂时无法读取或已被删除')
      return false
    }
    load(stored)
    if (outcome && seen !== outcomeOf(unref(draft))) hold({ ...versions(), meant: seen })
    if (!isEditable()) {
      msg(closing())
      return false
    }
    const asked = undecided(versions(), merging)
    if (!(await mayOverwrite(asked))) {
      // The other texts, for whoever first wants to put both together.
      hold(
        putBeside(
          versions(),
          asked.filter(({ there, here }) => !areEqual(there, here)),
        ),
      )
      return false
    }
    hold(settled(versions(), stored))
    return mayComeTo()
  }

  /**
   * To be awaited after `submit`, right before `put`: resolves with true once the draft may go out, over the newest record.
   * Whoever has closed the page or the popup by then has ended the save.
   */
  const renew = async () => (!record || (await rebase(record))) && !!scope?.active && isRight()

  if (record) watch(record.draft, (stored) => stored && load(stored), { immediate: true })

  /** Sends the draft as it is now. What is typed meanwhile stays an edit. Resolves with whether the server has it. */
  async function put(send: (draft: Draft) => unknown) {
    const { sent: former } = held.value
    hold(sending(versions()))
    try {
      const isSaved = (await send(unref(draft))) === true
      hold(answered(versions(), isSaved))
      if (isSaved) submitted.value = undefined
      return isSaved
    } catch (error) {
      if (error instanceof NetworkError && error.neverSent) hold({ ...versions(), sent: former })
      throw error
    }
  }

  /** For a draft that its feature stores by itself. */
  const beside = computed({
    get: () => held.value.beside,
    set: (texts) => hold({ ...versions(), beside: texts }),
  })

  return { base, beside, isEdited, isShown, isUnanswered: () => !!held.value.sent, load, submit, renew, put }
}

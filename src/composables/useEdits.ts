import { until } from '@vueuse/core'
import { computed, getCurrentScope, isRef, shallowRef, unref, watch, type MaybeRef } from 'vue'
import { sidesOf, type FieldWords } from '@/common/edits/fieldWords'
import { areEqual, type MergeOptions } from '@/common/edits/merge'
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
} from '@/common/edits/versions'
import { contentOf, copyOf, parseJson } from '@/common/json'
import { readyToSend, withServerAddresses } from '@/common/pictures/outgoingPictures'
import { noteForm } from '@/common/server/create'
import { NetworkError } from '@/common/server/httpClient'
import type { ModalOptions } from '@/runtime/dialog'
import { showFault, type Fault } from '@/runtime/fault'
import { usePage } from '@/runtime/page'
import { msg, toast } from '@/runtime/toast'
import { unlessStopped } from '@/runtime/waits'
import { layBeside } from './besideForm'
import { useDelay } from './useDelay'
import type { FormRecord } from './recordOf'
import { useOverwriteQuestion } from './useOverwriteQuestion'
import { useScreen } from './useScreen'
import { matterOf, useUnsaved, type Submitted, type UnsavedOptions } from './useUnsaved'

/** A little longer than a failed call takes to say why. */
const REASON_MS = 300
/** Whoever types again within this time is still writing. */
const WRITING_MS = 1500

/** Writes the draft. Only true says that the server has it. */
export type Send<Draft> = (draft: Draft) => Saved | Promise<Saved>
type Saved = boolean | void | undefined

/** Asks the doctor, by a dialog of its own if need be, unless he has said yes to the very same words in this save. */
export type Agree = (question: ModalOptions, ask?: () => Promise<boolean>) => Promise<boolean>

/**
 * What must be clear before anything is written, such as a question. True goes on. It comes again, about what is there by
 * then, after each yes, after pictures were on their way, and after others' changes have come in.
 */
export type Prepare<Draft> = (draft: Draft, agree: Agree) => unknown

/** One save, from the tap on. */
interface Saving {
  wait: AbortController
  /** What the doctor has said yes to, for what he had `entered` by then. */
  agreed: Set<string>
  /** Something was asked, or is still to be. */
  comesAgain: boolean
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
 * next, are those of `common/edits/versions.ts`. Here they are held, kept over an ended app, and the doctor is asked.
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
  const wait = useDelay()
  const words = { names, texts }
  const mayOverwrite = useOverwriteQuestion(words)

  const held = shallowRef({ base: copyOf(unref(draft)) } as Versions<Draft>)
  const versions = (): Versions<Draft> => ({ ...held.value, shown: unref(draft) })
  const base = computed(() => held.value.base)
  const textOf = (state: Draft) => contentOf(edits(state))
  const baseText = computed(() => textOf(base.value))
  const outcomeOf = (state: Draft) => outcome?.(state) ?? ''
  const isEdited = () => isEditable() && textOf(unref(draft)) !== baseText.value

  const textNow = () => contentOf(unref(draft))
  /** More had been typed by the time of the last yes. */
  let goesOn = false
  /** What stood there when it was last prepared, with what has come in from elsewhere since. */
  let entered = ''

  function hold(next: Versions<Draft>) {
    const isAsEntered = entered === textNow()
    const names = Object.keys({ ...unref(draft), ...next.shown }) as (keyof Draft)[]
    // A field that stays the same stays the very same, since a sheet may be open for one of its rows.
    const changed = names.filter((name) => !areEqual(next.shown[name], unref(draft)[name]))
    const fields = Object.fromEntries(changed.map((name) => [name, copyOf(next.shown[name])]))
    if (!isRef(draft)) Object.assign(draft, fields)
    else if (changed.length) draft.value = { ...draft.value, ...fields }
    if (isAsEntered) entered = textNow()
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

  /** Lays the draft over the newest record. Resolves with whether the doctor agrees to what that makes of it. */
  async function rebase(record: FormRecord<Draft>, saving: Saving) {
    // What has come goes into the draft at once.
    const seen = held.value.meant ?? outcomeOf(unref(draft))
    const said = toast.value
    const stored = await unlessStopped(page, record.reload, saving.wait)
    if (stored === undefined || !scope?.active) return undefined
    if (!stored) {
      // The page, the server or the line may tell the reason, if a moment late.
      void wait(REASON_MS).then((isOpen) => {
        const isTold = toast.value && toast.value !== said
        if (isOpen && !isTold) msg('未能保存，这份记录暂时无法读取或已被删除')
      })
      return false
    }
    load(stored)
    // Whoever writes on is asked nothing until he has done so: then all begins anew.
    if (entered !== textNow()) return (saving.comesAgain = true)
    if (seen !== outcomeOf(unref(draft))) hold({ ...versions(), meant: seen })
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
    saving.comesAgain ||= asked.length > 0 || held.value.meant !== undefined
    return mayComeTo()
  }

  /** Once all is right, `prepare` has said yes and the pictures have arrived. */
  function isPrepared(prepare: Prepare<Draft>, saving: Saving) {
    return readyToSend(
      () => unref(draft),
      async (mayAsk) => {
        if (!isRight()) return false
        submitted.value = matterOf(page, matter?.())
        if (entered !== textNow()) saving.agreed.clear()
        entered = textNow()
        const isAgreed = await prepare(unref(draft), async (question, ask = () => screen.ask(question)) => {
          const words = contentOf(question)
          if (saving.agreed.has(words)) return true
          saving.comesAgain = true
          if (entered !== textNow()) return true
          if (!(await mayAsk()) || !(await ask())) return false
          saving.agreed.add(words)
          return true
        })
        if (isAgreed !== true) submitted.value = undefined
        return isAgreed === true
      },
      page,
      saving.wait,
    )
  }

  /** Resolves with true once nothing has been typed for a moment. */
  async function hasWritten() {
    let text: string
    do text = textNow()
    while ((await wait(WRITING_MS)) && text !== textNow())
    return true
  }

  /**
   * To be awaited at the tap, before `put`: resolves with true once the draft is prepared and lies over the newest record.
   * Others may go on while the doctor is asked, and he himself while the server is, so all is looked at anew. Whoever has
   * gone back by then, or closed the popup, has ended the save.
   * The doctor takes it for saved from the tap on, whatever has to be asked first, so the first screen names it should the app
   * end. Only his own no, or the server's, calls it back.
   */
  async function submit(prepare: Prepare<Draft> = () => true) {
    noteForm(page, goesOn)
    const saving = { wait: new AbortController(), agreed: new Set<string>(), comesAgain: false }
    let mayGo: boolean | undefined
    do {
      saving.comesAgain = false
      mayGo = await isPrepared(prepare, saving)
      if (mayGo && record) {
        const known = contentOf(record.stored())
        mayGo = await rebase(record, saving)
        const isOther = contentOf(record.stored()) !== known
        if (mayGo && isOther && !saving.comesAgain) mayGo = await isPrepared(prepare, saving)
      }
      if (mayGo && entered !== textNow()) mayGo = await unlessStopped(page, hasWritten, saving.wait)
    } while (mayGo && (saving.comesAgain || entered !== textNow()))
    if (mayGo === undefined) submitted.value = undefined
    return !!mayGo && !!scope?.active && isRight()
  }

  if (record) watch(record.draft, (stored) => stored && load(stored), { immediate: true })

  /** Sends the draft as it is now. What is typed meanwhile stays an edit. Resolves with whether the server has it. */
  async function put(send: Send<Draft>) {
    const { sent: former } = held.value
    hold(sending(versions()))
    try {
      const isSaved = (await send(unref(draft))) === true
      hold(answered(versions(), isSaved))
      if (isSaved) {
        submitted.value = undefined
        goesOn = isEdited()
      }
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

  return { base, beside, isEdited, isShown, isUnanswered: () => !!held.value.sent, load, submit, put }
}

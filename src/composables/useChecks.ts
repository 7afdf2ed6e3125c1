import { getCurrentScope } from 'vue'
import { passesAll, type Verdict } from '@/common/edits/checks'
import { areEqual } from '@/common/edits/merge'
import { putBeside, settled, undecided } from '@/common/edits/versions'
import { contentOf } from '@/common/json'
import { missingPictures, sendMissing } from '@/common/pictures/outgoingPictures'
import { showFault } from '@/runtime/fault'
import { usePage } from '@/runtime/page'
import { pageTextsFit } from '@/runtime/textLimits'
import { msg, toast } from '@/runtime/toast'
import { unlessStopped } from '@/runtime/waits'
import type { FormRecord } from './recordOf'
import { useDelay } from './useDelay'
import type { EditsOptions, Prepare } from './useEdits'
import { useOverwriteQuestion } from './useOverwriteQuestion'
import { useScreen } from './useScreen'
import type { HeldVersions } from './useVersions'

/** A little longer than a failed call takes to say why. */
const REASON_MS = 300
/** A doctor who types again within this time is still writing. */
const PAUSE_MS = 1500

/**
 * The checks that a draft passes before it goes out, and every question that they ask. None knows another: a new rule is a
 * new function in the list. `passesAll` says what comes again after what.
 */
export function useChecks<Draft extends object>(
  {
    versions,
    hold,
    load,
    isEditable,
    outcomeNow,
    knownOutcome,
    look,
    hasTyped,
    textNow,
  }: HeldVersions<Draft>,
  options: EditsOptions<Draft>,
) {
  const { record, names, texts, faultOf, closing } = options
  const page = usePage()
  const screen = useScreen()
  const scope = getCurrentScope()
  const wait = useDelay()
  const mayOverwrite = useOverwriteQuestion({ names, texts })

  /** Every text fits its field and nothing is missing, or the page goes there. */
  function isComplete() {
    if (!pageTextsFit(page)) return false
    const fault = faultOf?.(versions().shown)
    if (fault) showFault(fault)
    return !fault
  }

  /** Lays the draft over the record as the server has it by now. */
  const newest = (record: FormRecord<Draft>, mayGoOn: () => Promise<boolean>) => {
    let known = contentOf(record.stored())
    return async function isNewest(): Promise<Verdict> {
      const meant = knownOutcome()
      const told = toast.value
      const stored = await record.reload()
      if (!(await mayGoOn())) return undefined
      if (!stored) {
        // The page, the server or the line may tell the reason, if a moment late.
        void wait(REASON_MS).then((isOpen) => {
          const isTold = toast.value && toast.value !== told
          if (isOpen && !isTold) msg('未能保存，这份记录暂时无法读取或已被删除')
        })
        return false
      }
      load(stored)
      if (!hasTyped() && meant !== outcomeNow()) hold({ ...versions(), meant })
      const isOther = known !== contentOf(record.stored())
      known = contentOf(record.stored())
      return isOther ? 'changed' : true
    }
  }

  /** Somebody else may have closed the record. */
  async function isStillOpen() {
    if (!isEditable()) msg(closing?.())
    return isEditable()
  }

  /** A field that was changed elsewhere too takes the doctor's text only with his yes. */
  async function isSettled(): Promise<Verdict> {
    // The record may come anew while he reads the question.
    const { stored } = versions()
    const asked = undecided(versions(), options)
    if (await mayOverwrite(asked)) {
      hold(settled(versions(), stored))
      return asked.length ? 'late' : true
    }
    // The other texts lie beside the form, for a doctor who first wants to put both together.
    const others = asked.filter(({ there, here }) => !areEqual(there, here))
    hold(putBeside(versions(), others))
    return undefined
  }

  /** If others' changes have made something else of the doctor's edits, he sees that first. */
  async function isMeant(): Promise<Verdict> {
    if (versions().meant === undefined) return true
    const content = `这份记录刚刚在别处被改过，合并后为“${outcomeNow() || '--'}”，确定保存吗？`
    if (!(await screen.ask({ content, confirmText: '确定保存', cancelText: '暂不保存' }))) return undefined
    hold({ ...versions(), meant: undefined })
    return 'late'
  }

  /** Resolves once nothing has been typed for a moment. */
  async function pause() {
    let text: string
    do text = textNow()
    while ((await wait(PAUSE_MS)) && text !== textNow())
  }

  /** Resolves with true once the draft may go out; undefined if the doctor has stopped it. */
  function mayGoOut(prepare: Prepare<Draft>) {
    return unlessStopped(page, (mayGoOn) => {
      /** What the doctor has said yes to, for what stood there then. */
      const agreed = new Set<string>()

      async function isAgreed(): Promise<Verdict> {
        let isAsked = false
        const isReady = await prepare(
          versions().shown,
          async (question, ask = () => screen.ask(question)) => {
            const words = contentOf(question)
            // What is still being typed is not asked about: all begins anew after it.
            if (agreed.has(words) || hasTyped()) return true
            isAsked = true
            if (!(await mayGoOn()) || !(await ask())) return false
            agreed.add(words)
            return true
          },
        )
        if (isReady !== true) return undefined
        return isAsked ? 'late' : true
      }

      async function havePicturesArrived(): Promise<Verdict> {
        const content = () => versions().shown
        if (!missingPictures(content()).length) return true
        return (await sendMissing(content, page, mayGoOn)) && 'late'
      }

      const checks: (() => Verdict | Promise<Verdict>)[] = [
        isComplete,
        isAgreed,
        havePicturesArrived,
        ...(record ? [newest(record, mayGoOn), isStillOpen, isSettled, isMeant] : []),
      ]
      look()
      return passesAll(
        checks.map((check) => async () => {
          if (!(await mayGoOn()) || !scope?.active) return undefined
          const verdict = await check()
          if (!verdict || !hasTyped()) return verdict
          // Whoever is still typing is asked nothing until he pauses, and then about what stands there.
          await pause()
          agreed.clear()
          look()
          return 'late'
        }),
      )
    })
  }

  return { isComplete, mayGoOut }
}

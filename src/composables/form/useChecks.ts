import { getCurrentScope } from 'vue'
import { keepOwnText, openConflicts } from '@/common/edits/versions'
import { comparableJson } from '@/common/json'
import { pendingPictures, uploadPendingPictures } from '@/common/pictures/outgoingPictures'
import { isSigningIn } from '@/common/server/session'
import { runCancellable } from '@/runtime/cancellableSends'
import { showFault } from '@/runtime/fault'
import { usePage } from '@/runtime/page'
import { pageTextsFit } from '@/runtime/textLimits'
import { msg, toast } from '@/runtime/toast'
import { useDelay } from '../useDelay'
import type { Agree, EditsOptions, EditedRecord, Prepare } from '../useForm'
import { useOverwriteQuestion } from '../useOverwriteQuestion'
import { useScreen } from '../useScreen'
import type { HeldVersions } from './useVersions'

/** How long to wait for the toast with which a failed call shows its reason, in ms: a little longer than it takes. */
const REASON_MS = 300

/**
 * The result of a check. False ends the save, and undefined too: then the doctor has cancelled it. After "again" all
 * checks run once more, since the check has taken as long as a doctor takes to answer.
 */
type Verdict = boolean | undefined | 'again'

/** The checks that a draft passes before it is sent, and every question that they ask. */
export function useChecks<Draft extends object>(held: HeldVersions<Draft>, options: EditsOptions<Draft>) {
  const { versions, setVersions, load, isEditable, tellClosed } = held
  const { record, names, texts, faultOf, outcome } = options
  const page = usePage()
  const screen = useScreen()
  const scope = getCurrentScope()
  const wait = useDelay()
  const mayOverwrite = useOverwriteQuestion({ names, texts })
  const outcomeNow = () => outcome?.(versions().shown) ?? ''

  /** Whether every text fits its field, and nothing is wrong or missing. If not, the page scrolls to the fault. */
  function isComplete() {
    if (!pageTextsFit(page)) return false
    const fault = faultOf?.(versions().shown)
    if (fault) showFault(fault)
    return !fault
  }

  async function uploadPictures(mayGoOn: () => Promise<boolean>): Promise<Verdict> {
    const content = () => versions().shown
    if (!pendingPictures(content()).length) return true
    return (await uploadPendingPictures(content, page, mayGoOn)) && 'again'
  }

  /**
   * Reads the record again, and merges it into the draft. If somebody else has changed the same fields, asks the doctor
   * whether the draft may replace theirs.
   */
  async function mergeNewest(record: EditedRecord<Draft>, mayGoOn: () => Promise<boolean>): Promise<Verdict> {
    const told = toast.value
    const stored = await record.reload()
    if (!(await mayGoOn())) return undefined
    if (!stored) {
      // A failed call shows its reason a moment later, and so may the page or the sign-in screen. If no toast has come
      // by then, the record may be deleted.
      void wait(REASON_MS).then((isOpen) => {
        const isTold = isSigningIn() || (toast.value && toast.value !== told)
        if (isOpen && !isTold) msg('未能保存，这份记录暂时无法读取或已被删除')
      })
      return false
    }
    load(stored)
    if (!isEditable()) {
      void tellClosed([])
      return false
    }
    // The record may be read again while the question is open, so the version that the doctor is asked about is kept
    // here.
    const asked = versions()
    const conflicts = openConflicts(asked, options)
    if (!(await mayOverwrite(conflicts))) return undefined
    setVersions(keepOwnText(versions(), asked.stored))
    return !conflicts.length || 'again'
  }

  /** Resolves with true once the draft may be sent, and with undefined if the doctor has stopped the save. */
  const mayGoOut = (prepare: Prepare<Draft>) =>
    runCancellable(page, async (mayGoOn) => {
      /** The questions that the doctor has confirmed during this save: they are not asked again. */
      const agreed = new Set<string>()
      const agree: Agree = async (question, ask = () => screen.ask(question)) => {
        const words = comparableJson(question)
        if (agreed.has(words)) return true
        if (!(await mayGoOn()) || !(await ask())) return false
        agreed.add(words)
        return true
      }
      /** The outcome of the form that the doctor saw when tapping save. */
      const seen = outcomeNow()
      async function isAgreed(): Promise<Verdict> {
        const before = agreed.size
        if ((await prepare(versions().shown, agree)) !== true) return undefined
        const content = `这份记录刚刚在别处被改过，合并后为“${outcomeNow() || '--'}”，确定保存吗？`
        const question = { content, confirmText: '确定保存', cancelText: '暂不保存' }
        if (outcomeNow() !== seen && !(await agree(question))) return undefined
        return agreed.size === before || 'again'
      }

      const isReady = async () => isComplete() && isAgreed()
      async function isNewest(): Promise<Verdict> {
        if (!record) return true
        const former = comparableJson(record.stored())
        const verdict = await mergeNewest(record, mayGoOn)
        // Doesn't read the record once more: some servers give a picture another address at each reading.
        return verdict === true && comparableJson(record.stored()) !== former ? isReady() : verdict
      }

      const checks = [isReady, () => uploadPictures(mayGoOn), isNewest]
      async function runChecks() {
        for (const check of checks) {
          const verdict = (await mayGoOn()) && scope?.active ? await check() : undefined
          if (verdict !== true) return verdict
        }
        return true
      }
      let verdict: Verdict
      do verdict = await runChecks()
      while (verdict === 'again')
      return verdict
    })

  return { isComplete, mayGoOut }
}

import { until } from '@vueuse/core'
import { onScopeDispose, shallowRef } from 'vue'
import { oneAtATime } from '@/common/latest'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import type { GuideStep } from '@/components/guide/guideStep'
import { useGuide } from '@/components/guide/useGuide'
import { useDelay } from '@/composables/useDelay'
import { useSubmit } from '@/composables/useSubmit'
import { agreementsAreLatest } from '@/features/sign-in/agreements'
import { usePage } from '@/runtime/page'
import { checkAppVersion } from '@/store/updateOffer'
import { refreshUser } from '@/store/user'
import type { Material } from '../api'
import type { GateNotice } from '../gate'

export type Popup =
  | { kind: 'gate'; notice: GateNotice }
  | { kind: 'filing'; entry: 'grwz' | 'mdt' }
  | { kind: 'agreement' }
  | { kind: 'reception' }
  | { kind: 'cover'; material: Material }
  | { kind: 'earnings'; text?: string }

const UPDATE_CHECK_MS = 510
const GUIDE_CHECK_MS = 300

const GUIDE: GuideStep[] = [
  {
    showID: 'step_1',
    showMessage: '常用功能都在这里，\n问诊、随访、病例讨论一点即达',
    popover: { isReset: true, isNext: true, btnAlign: 'center' },
  },
  {
    showID: 'step_2',
    showMessage: '问诊、日常和科研待办汇总在这里，\n点击数字即可逐条处理',
    popover: { isDone: true, doneText: '知道啦', btnAlign: 'center' },
  },
]

/** The popups of the home page. Those that open without a tap wait in a queue, so that no two overlap. */
export function useHomePopups() {
  const page = usePage()
  const delay = useDelay()
  const guide = useGuide('quick-home-guide', GUIDE, { borderRadius: 24, transparency: 0.8 })
  const popup = shallowRef<Popup>()

  let queue: Promise<unknown> = Promise.resolve()
  let isClosed = false
  onScopeDispose(() => (isClosed = true))

  /** Runs `turn` once all earlier popups in the queue are closed and nothing covers the home page. */
  function inTurn<Result>(turn: () => Promise<Result>) {
    const done = queue
      .then(() => until(() => page.visible && !popup.value).toBe(true))
      .then(() => (isClosed ? undefined : turn()))
    queue = Promise.allSettled([done])
    return done
  }

  /**
   * Wraps a check that may open a popup without a tap, so that it runs only once at a time. `useSubmit` would mark the
   * page as sending until the popup closes, and the popup would take that for its own answer being sent.
   */
  const byItself = (run: () => Promise<unknown>) => oneAtATime(() => run().catch(ignoreNetworkError))

  const showInTurn = (next: Popup) =>
    inTurn(async () => {
      popup.value = next
      await until(popup).toBeUndefined()
    })

  let finishedGuide = false

  /** Shows the guide the first time on this phone; from then on the earnings tip, if the server has one. */
  const checkGuide = byItself(async () => {
    if (!(await delay(GUIDE_CHECK_MS)) || finishedGuide) return
    const answer = await inTurn(guide.run)
    finishedGuide = answer === 'isDone'
    if (answer) return
    const tip = await request('/tradeProject/popup', {}, { showError: false })
    if (tip.success && tip.data?.popup) await showInTurn({ kind: 'earnings', text: tip.data.text })
  })

  /** Whether the server still has to be told that the invitation to set up reception was closed. */
  let receptionPending = false

  const closeReception = useSubmit(async () => {
    if (!(await write('/user/updateShowBulletBox', {})).success) return
    receptionPending = false
    if (popup.value?.kind === 'reception') popup.value = undefined
    // The cover picture is not awaited, since it stays open for as long as the doctor likes.
    void offerCover()
  })

  const offerCover = byItself(async () => {
    const reply = await request('/api/message/precisePushSetting/popup', {})
    const material = reply.success && reply.data?.materiel
    if (material) await showInTurn({ kind: 'cover', material })
  })

  const checkNotices = byItself(async () => {
    await inTurn(checkAppVersion)
    const isLatest = !isClosed && page.visible ? await agreementsAreLatest() : undefined
    if (isLatest === undefined) return
    if (!isLatest) await showInTurn({ kind: 'agreement' })

    const user = await refreshUser()
    if (!user.success || !user.data) return
    if (!user.data.userReception?.showBulletBox) return offerCover()
    if (receptionPending) return
    receptionPending = true
    await showInTurn({ kind: 'reception' })
  })

  /**
   * Opens the popups that are due when the home page starts: update, agreements, MDT reception and cover picture.
   * Beside them it opens the guide or the earnings tip.
   */
  async function runStartChain() {
    if (await delay(UPDATE_CHECK_MS)) await Promise.all([checkNotices(), checkGuide()])
  }

  return { popup, showInTurn, runStartChain, checkGuide, closeReception }
}

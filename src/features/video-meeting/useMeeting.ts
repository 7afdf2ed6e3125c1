import { onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { hospitalTime } from '@/common/dates'
import { bus } from '@/common/events'
import { latestOnly } from '@/common/latest'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { getUserId } from '@/common/server/session'
import type { MeetingNotice } from '@/common/server/webSocket'
import { write } from '@/common/server/write'
import { createTiming } from '@/common/timing'
import { usePermissions } from '@/components/permission/usePermissions'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { useDelay } from '@/composables/useDelay'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { isOver } from '@/features/meetings/meeting'
import { logger } from '@/platform/logger'
import { checkPermissionAuth, hasSystemPermissions } from '@/platform/permissions'
import { systemInfo } from '@/platform/system'
import { onPageHide, usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import type { LeaveType, MeetingToken } from './api'
import { commandFor, isOnOtherDevice } from './ticket'
import { useEngine } from './useEngine'
import { useMembers } from './useMembers'

/** The dialog that covers the screen. A new one replaces the last. */
export type MeetingDialog = { kind: 'password' | 'otherDevice' | LeaveType } | { kind: 'tip'; text?: string }

const ENDED = '该会议已被结束'
const MOVED_OUT = '您已使用其他设备加入该会议'
const LEAVE_PATIENCE_MS = 3000
const HAND_OVER_PATIENCE_MS = 5000
const QUIET = { showError: false }

/** One visit to a meeting: the way in, the commands of others, and every way out. */
export function useMeeting(id: string) {
  const { platform } = systemInfo()
  const page = usePage()
  const screen = useScreen()
  const store = useStore()
  const permissions = usePermissions()
  const delay = useDelay()
  const noticeLock = createTiming()
  /**
   * Begins to enter the meeting. Whatever ends the visit calls this, too, and so cancels an entry that is in progress.
   */
  const beginEntry = latestOnly()

  const ticket = shallowRef<MeetingToken>()
  const password = ref('')
  const box = shallowRef<MeetingDialog>()
  /** Whether this device waits until the user's other device has left the meeting. */
  const covered = ref(false)
  const failed = ref(!id)
  let commandId: number | undefined
  let closing = false

  const engine = useEngine({
    membersChanged: () => void members.getMeetingUser(),
    expelled(reason) {
      end(reason === 'replaced' ? MOVED_OUT : '无法加入会议，请重新进入')
      if (reason === 'refused') void endIfOver()
    },
  })
  const members = useMembers(id, ticket, engine)

  // Enters the meeting. On Android the app first asks for the camera and the microphone. A browser asks by itself when
  // such a device is switched on, and asking earlier would start the device.
  async function open() {
    if (platform !== 'android' || !hasSystemPermissions()) return initData()
    const hadCamera = await checkPermissionAuth('CAMERA')
    if (!hadCamera) {
      if (!(await permissions.ask('CAMERA', { back: true }))) return void (failed.value = true)
      void initData()
    }
    const hasMicrophone = await permissions.ask('RECORD_AUDIO', { back: true })
    if (hadCamera && hasMicrophone) await initData()
    else if (hadCamera) failed.value = true
  }

  async function initData() {
    if (closing) return
    const isLatest = beginEntry()
    failed.value = false
    const body = { id, password: password.value }
    const options = { showError: 'network' } as const
    const reply = await request('/discuss-meeting/getToken', body, options).catch(ignoreNetworkError)
    if (!isLatest()) return
    if (!reply?.success || !reply.data?.uid) return refused(reply?.code, reply?.message)
    ticket.value = reply.data
    if (isOnOtherDevice(reply.data, platform)) box.value = { kind: 'otherDevice' }
    else await enter()
  }

  async function refused(code?: number, message?: string) {
    failed.value = true
    if (code === -403 || code === -404) end(message)
    // The meeting needs a password. The first time, the dialog that asks for it is enough; after a wrong password, a
    // toast shows the server's message.
    else if (code === -401 && box.value?.kind !== 'password') box.value = { kind: 'password' }
    else msg(message)
    if ((code === -2 || code === -5) && (await delay(1800))) close()
  }

  async function enter() {
    const isLatest = beginEntry()
    box.value = undefined
    covered.value = false
    const loaded = await members.getMeetingUser()
    if (!isLatest()) return
    failed.value = !loaded
    if (!loaded || !ticket.value || !page.visible) return
    await engine.join(ticket.value)
    await accept()
  }

  /**
   * Accepts the invitation for a doctor who takes part without having answered it. Otherwise the files could not be
   * seen afterwards.
   */
  async function accept() {
    if (!engine.state.running || members.answer !== 'Init') return
    const answer = { id, type: 'Agree' } as const
    const reply = await write('/discuss-meeting/operate', answer, QUIET).catch(ignoreNetworkError)
    if (reply?.success) await members.getMeetingUser()
  }

  async function takeOver() {
    box.value = undefined
    covered.value = true
    commandId = hospitalTime().unix()
    const userIdList = [store.userInfo?.id ?? getUserId() ?? '']
    const body = { command: 'MoveOut', commandId, meetingId: id, userIdList, fromPlatform: 'APP' } as const
    write('/discuss-meeting/command', body, QUIET).catch(ignoreNetworkError)
    // The other device may have crashed, and then never reports that it has left. After a while this one enters all the
    // same.
    if ((await delay(HAND_OVER_PATIENCE_MS)) && covered.value && !box.value) await enter()
  }

  /** Ends the visit on this device, and tells the doctor why. */
  function end(text?: string) {
    beginEntry()
    covered.value = false
    box.value = { kind: 'tip', text }
    void engine.closeEngine()
  }

  /** Checks whether the meeting has ended. This device may have been offline when the notice came. */
  async function endIfOver() {
    const reply = await request('/discuss-meeting/detail', { id }, QUIET).catch(ignoreNetworkError)
    if (!closing && reply?.success && reply.data && isOver(reply.data)) end(ENDED)
  }

  const leave = useSubmit(async (type: LeaveType) => {
    const body = { meetingCode: ticket.value?.meetingCode ?? '', type }
    const told = write('/discuss-meeting/leave', body)
    if (type === 'Finish') return (await told).success && close()
    // Only the server can end a meeting for all. But a doctor who only leaves doesn't have to wait for a server that
    // can't be reached.
    const refusal = told.then(({ success }) => !success, ignoreNetworkError)
    if (!(await Promise.race([refusal, delay(LEAVE_PATIENCE_MS).then(() => false)]))) close()
  })

  function stopEntering() {
    closing = true
    beginEntry()
  }

  function close() {
    if (closing) return
    stopEntering()
    engine.release()
    void screen.leave()
  }

  const COMMANDS = {
    FinishMeeting: () => end(ENDED),
    MemberChange: members.getMeetingUser,
    DisableAudio: () => engine.media.microphone.set(false),
    DisableCamera: () => engine.media.camera.set(false),
    // Once the other device has left, this one enters. But a device that the other one has replaced shows a message and
    // stays out.
    MemberLeave: () => box.value?.kind === 'tip' || noticeLock.throttle(enter, 500),
    MoveOut: () => end(MOVED_OUT),
  }

  bus('DiscussMeetingNotice').on((notice: MeetingNotice) => {
    const userId = getUserId()
    logger.track('develop_discuss_meeting_notice_on', {
      ...notice,
      meeting_data: ticket.value && { ...ticket.value, token: undefined, appId: undefined },
      user_id_local: userId,
    })
    const command = ticket.value && commandFor(notice, { ticket: ticket.value, userId, platform, commandId })
    if (command && !closing) void COMMANDS[command]()
  })
  // The camera and the microphone go off while another page covers the meeting or the app is in the background, since
  // nobody thinks of them then.
  onPageHide(() => closing || engine.closeEngine({ resumable: true }))
  useAutoRefresh(
    (hasCome) => {
      if (hasCome) return ticket.value && initData()
      return ticket.value && box.value?.kind !== 'tip' && endIfOver()
    },
    { live: true },
  )
  useAutoRefresh(accept, { live: true })
  onScopeDispose(stopEntering)
  if (id) void open()

  const meeting = reactive({ ticket, password, box, covered, failed, initData, takeOver, leave, close })
  return { meeting, engine, members }
}

import { onScopeDispose, readonly, ref } from 'vue'
import { logger } from '@/platform/logger'
import { checkPermissionAuth } from '@/platform/permissions'
import { stopPlayback } from '@/platform/player'
import { startRecording, type Recording } from '@/platform/recorder'
import { onBack, onPageHide } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { reportMicrophoneOff, systemAsksItself, usePermissions } from '../permission/usePermissions'

export interface RecordedVoice {
  /** The recorded sound, as `uploadVoice` takes it. */
  file: Blob
  seconds: number
}

interface Hold {
  recording?: Recording
  timer?: ReturnType<typeof setInterval>
}

interface Outcomes {
  onRecorded(voice: RecordedVoice): void
  /** Called when the system has ended the recording, and not the finger: the doctor may not have finished. */
  onInterrupted(voice: RecordedVoice): void
}

/** Records the doctor's voice between `press` and `release`, or until `limit` seconds are counted. */
export function useHoldToTalk(limit: () => number, { onRecorded, onInterrupted }: Outcomes) {
  const permissions = usePermissions()
  /** How many whole seconds have been recorded; undefined while the recorder is not running. */
  const recordTime = ref<number>()
  let hold: Hold | undefined
  let closed = false

  function end() {
    const recording = hold?.recording
    clearInterval(hold?.timer)
    hold = undefined
    recordTime.value = undefined
    return recording
  }

  function fail() {
    if (recordTime.value) return interrupt()
    end()?.cancel()
    void reportMicrophoneOff()
  }

  function count() {
    recordTime.value = (recordTime.value ?? 0) + 1
    if (recordTime.value >= limit()) void release()
  }

  async function press() {
    if (hold) return
    stopPlayback()
    const mine: Hold = (hold = {})
    if (!systemAsksItself() && !(await checkPermissionAuth('RECORD_AUDIO'))) {
      // The doctor has to let go to answer the system's dialog, so this hold records nothing.
      end()
      return void permissions.ask('RECORD_AUDIO')
    }
    try {
      const recording = await startRecording(fail)
      if (hold !== mine) return recording.cancel()
      mine.recording = recording
      mine.timer = setInterval(count, 1000)
      recordTime.value = 0
    } catch (error) {
      logger.errLogger(error)
      if (!closed) void fail()
    }
  }

  async function finish(onFinished: Outcomes['onRecorded']) {
    const seconds = recordTime.value ?? 0
    const recording = end()
    if (!recording || seconds < 1) return recording?.cancel()
    const file = await recording.stop().catch(logger.errLogger)
    if (closed) return
    if (file) onFinished({ file, seconds })
    else msg('录音失败，请重试')
  }

  function release() {
    if (!hold) return
    if (!recordTime.value) msg('时间太短了')
    return finish(onRecorded)
  }

  const interrupt = () => finish(onInterrupted)

  onPageHide(interrupt)
  onBack(() => {
    if (!recordTime.value) return false
    void interrupt()
    return true
  })
  onScopeDispose(() => {
    closed = true
    end()?.cancel()
  })
  return { recordTime: readonly(recordTime), press, release, interrupt }
}

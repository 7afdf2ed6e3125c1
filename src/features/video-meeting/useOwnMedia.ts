import { reactive, ref, shallowRef } from 'vue'
import { latestOnly } from '@/common/latest'
import { logger } from '@/platform/logger'
import { OWN_ID, type MeetingEngine } from '@/platform/meeting/engine'
import { msg } from '@/runtime/toast'

/** The switch of the camera or the microphone. It shows whether the device is really on. */
function useDevice(apply: (on: boolean) => Promise<boolean>, failed: (error: unknown) => void) {
  const on = ref(false)
  const begin = latestOnly()
  /**
   * Whether the doctor wants the camera or microphone on. It takes a while to start, and may be paused before it is on.
   */
  let wanted = false

  async function follow(change: Promise<boolean>) {
    const isLatest = begin()
    const result = await change.catch((error) => {
      wanted = false
      failed(error)
    })
    if (isLatest()) on.value = result === true
  }

  function set(next: boolean) {
    wanted = next
    return follow(apply(next))
  }

  return reactive({
    on,
    set,
    follow,
    toggle: () => set(!on.value),
    /** Switches the device off until `resume`, unless the doctor sets it in between. */
    pause() {
      on.value = false
      void follow(apply(false))
    },
    resume: () => wanted && set(true),
  })
}

/** The doctor's microphone, camera, speaker and picture effects. */
export function useOwnMedia(engine: MeetingEngine) {
  const speaker = ref(true)
  const beauty = ref(true)
  const background = ref(false)
  const stream = shallowRef<MediaStream>()

  const microphone = useDevice(
    (on) => engine.setMicrophone(on),
    (error) => {
      logger.track('develop_change_audio_error', error)
      msg('无法开启麦克风，请检查权限后重试')
    },
  )

  const camera = useDevice(
    (on) => {
      // When the doctor leaves the channel, the virtual background is lost. So every start of the camera puts it back
      // first.
      if (on && background.value) void applyBackground()
      return engine.setCamera(on).then(showOwnVideo)
    },
    (error) => {
      logger.error('meeting camera failed', error)
      msg('无法开启摄像头，请检查权限后重试')
    },
  )

  function showOwnVideo(on: boolean) {
    stream.value = engine.stream(OWN_ID)
    return on
  }

  async function applyBackground() {
    try {
      await engine.setBackground(background.value)
    } catch (error) {
      logger.error('meeting background failed', error)
      if (!background.value) return
      background.value = false
      // Without the virtual background the camera goes off, since the doctor wanted to hide the room.
      void camera.set(false)
      msg('虚拟背景开启失败，请重试')
    }
  }

  return reactive({
    microphone,
    camera,
    stream,
    speaker,
    beauty,
    background,

    flipCamera: () => camera.follow(engine.flipCamera().then(showOwnVideo)),
    toggleBeauty: () => engine.setBeauty((beauty.value = !beauty.value)),

    toggleBackground() {
      background.value = !background.value
      return applyBackground()
    },

    async toggleSpeaker() {
      if (!(await engine.setSpeaker(!speaker.value))) return msg('当前设备不支持此功能')
      speaker.value = !speaker.value
      msg(speaker.value ? '声音将从扬声器播放' : '声音将从听筒播放')
    },
  })
}

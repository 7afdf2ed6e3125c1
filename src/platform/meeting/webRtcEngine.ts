import { logger } from '../logger'
import { provider } from '../providers'
import { captureCamera, captureMicrophone, deviceSwitch } from './capture'
import { openChannel, type Channel } from './channel'
import { OWN_ID, type EngineEvents, type MeetingEngine } from './engine'
import type { Effects } from './picture'
import { loadSegmenter } from './segmenter'

const REPORT_MS = 500

/** Makes the engine of a video meeting: the shell's if it has one, else the browser's own. */
export const createMeetingEngine = (events: EngineEvents) =>
  provider('meetingEngine')?.create(events) ?? createWebRtcEngine(events)

/**
 * An engine with the browser's own connections. Every member sends to every other, which serves a handful of people and
 * no more.
 */
function createWebRtcEngine(events: EngineEvents): MeetingEngine {
  const effects: Effects = { beauty: false }
  let facing: 'user' | 'environment' = 'user'
  let channel: Channel | undefined
  let reports: ReturnType<typeof setInterval> | undefined

  const changed = () => channel?.publish()
  const microphone = deviceSwitch(captureMicrophone, { changed, failed: events.microphoneFailed })
  const camera = deviceSwitch(() => captureCamera(facing, effects), { changed, failed: events.cameraFailed })
  const tracks = () => ({ audio: microphone.running()?.track, video: camera.running()?.track })

  async function report(from: Channel) {
    const own = microphone.running()
    events.volume([...(own ? [{ uid: OWN_ID, volume: own.volume() }] : []), ...from.volumes()])
    events.network(await from.networkQuality())
  }

  function closeChannel() {
    clearInterval(reports)
    channel?.close()
    channel = undefined
  }

  async function setBackground(on: boolean) {
    if (!on) {
      effects.background?.then((segmenter) => segmenter.close()).catch(logger.errLogger)
      effects.background = undefined
      return
    }
    const loading = (effects.background ??= loadSegmenter())
    try {
      await loading
    } catch (error) {
      if (effects.background === loading) effects.background = undefined
      throw error
    }
  }

  return {
    async join(admission) {
      closeChannel()
      const opened = (channel = openChannel(admission, tracks, events))
      reports = setInterval(() => report(opened), REPORT_MS)
      await opened.firstAttempt
    },

    async leave() {
      closeChannel()
      await Promise.all([microphone.set(false), camera.set(false), setBackground(false)])
    },

    setMicrophone: microphone.set,
    setCamera: camera.set,
    setBackground,
    setBeauty: (on) => void (effects.beauty = on),
    async setSpeaker(on) {
      const route = provider('audioRoute')
      await route?.setSpeakerphone(on)
      return !!route
    },
    setQuality: (uid, quality) => channel?.askFor(uid, quality),

    async flipCamera() {
      if (!camera.running()) return false
      facing = facing === 'user' ? 'environment' : 'user'
      return camera.set(true)
    },

    stream(uid) {
      if (uid !== OWN_ID) return channel?.stream(uid)
      const { video } = tracks()
      return video && new MediaStream([video])
    },
  }
}

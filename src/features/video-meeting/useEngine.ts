import { onScopeDispose, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { latestOnly } from '@/common/latest'
import { useDelay } from '@/composables/useDelay'
import { logger } from '@/platform/logger'
import { OWN_ID, type EngineEvents } from '@/platform/meeting/engine'
import { createMeetingEngine } from '@/platform/meeting/webRtcEngine'
import type { MeetingToken } from './api'
import { NETWORK_STATES, type NetworkState } from './labels'
import type { Presence } from './members'
import { useOwnMedia } from './useOwnMedia'

const JOIN_AFTER_MS = 200
const LEAVE_AFTER_MS = 500

export type Engine = ReturnType<typeof useEngine>

/**
 * Connects the page with the video engine: joins and leaves the meeting's channel, and keeps what the engine reports
 * about members, sound and network.
 */
export function useEngine({
  expelled,
  membersChanged,
}: Pick<EngineEvents, 'expelled'> & { membersChanged(): void }) {
  const present = shallowReactive(new Map<number, Presence>())
  const volumes = shallowRef(new Map<number, number>())
  const network = shallowRef<NetworkState>(NETWORK_STATES.good)
  const isDown = ref(false)
  const running = ref(false)
  const delay = useDelay()
  /** Begins to join or leave the channel, and cancels the join or leave that is still planned. */
  const begin = latestOnly()
  let leaving: Promise<unknown> = Promise.resolve()

  function note(uid: number, change: Presence) {
    if (present.has(uid)) present.set(uid, { ...present.get(uid), ...change, stream: engine.stream(uid) })
  }

  const engine = createMeetingEngine({
    joined(uid) {
      present.set(uid, { stream: engine.stream(uid) })
      membersChanged()
    },
    offline(uid) {
      present.delete(uid)
      membersChanged()
    },
    audio: (uid, audio) => note(uid, { audio }),
    video: (uid, video) => note(uid, { video }),
    volume: (report) => (volumes.value = new Map(report.map(({ uid, volume }) => [uid, volume]))),
    network(quality) {
      isDown.value = quality === 'down'
      if (quality !== 'undetermined') network.value = NETWORK_STATES[quality]
    },
    cameraFailed: () => void media.camera.set(true),
    microphoneFailed: () => void media.microphone.set(true),
    expelled,
  })
  const media = useOwnMedia(engine)
  const devices = [media.microphone, media.camera]

  function leave() {
    running.value = false
    present.clear()
    for (const device of devices) device.pause()
    leaving = Promise.all([leaving, engine.leave().catch(logger.errLogger)])
  }

  /**
   * Joins the meeting's channel, after leaving it if need be, and switches on again what was on before, camera or
   * microphone.
   */
  async function join({ appId, meetingCode: channel, token, uid }: MeetingToken) {
    const isLatest = begin()
    leave()
    await Promise.all([leaving, delay(JOIN_AFTER_MS)])
    if (!isLatest()) return
    running.value = true
    engine.setBeauty(media.beauty)
    await engine.join({ appId, channel, token, uid }).catch(logger.errLogger)
    if (!isLatest()) return
    for (const device of devices) void device.resume()
  }

  /**
   * Leaves the channel: camera and microphone go off at once, the rest follows soon after. With `resumable`, the next
   * join switches them on again.
   */
  async function closeEngine({ resumable = false } = {}) {
    const isLatest = begin()
    for (const device of devices) void (resumable ? device.pause() : device.set(false))
    if ((await delay(LEAVE_AFTER_MS)) && isLatest()) leave()
  }

  function release() {
    begin()
    leave()
  }
  onScopeDispose(release)

  return {
    media,
    state: reactive({ network, isDown, running }),
    present,
    volumeOf: (uid = OWN_ID) => volumes.value.get(uid) ?? 0,
    setQuality: engine.setQuality.bind(engine),
    join,
    closeEngine,
    release,
  }
}

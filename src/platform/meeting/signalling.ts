import { settings } from '../settings'
import { systemInfo } from '../system'
import type { Admission, VideoQuality } from './engine'

/** Which devices a member of a meeting has switched on. */
export interface MediaState {
  audio: boolean
  video: boolean
}

/** What two members tell each other through the server to connect their devices. */
export interface Signal {
  /** The id of the connection, so that a late signal can't reach the connection that followed it. */
  call: string
  description?: RTCSessionDescriptionInit
  candidate?: RTCIceCandidateInit
}

/** What a member's device tells the server of a meeting. */
export type ToServer =
  | { type: 'join'; channel: string; token: string; uid: number; platform: string }
  | { type: 'signal'; to: number; data: Signal }
  | ({ type: 'state' } & MediaState)
  | { type: 'quality'; to: number; level: VideoQuality }
  | { type: 'leave' }

/** What the server of a meeting tells a member's device. */
export type FromServer =
  | { type: 'present'; members: ({ uid: number } & MediaState)[] }
  | { type: 'joined' | 'offline'; uid: number }
  | { type: 'signal'; from: number; data: Signal }
  | ({ type: 'state'; from: number } & MediaState)
  | { type: 'quality'; from: number; level: VideoQuality }
  | { type: 'expelled'; reason: 'refused' | 'replaced' }

const ANSWER_TIMEOUT_MS = 5000
const RECONNECT_MS = 2000

/** Connects to the server of a video meeting, and connects again after each loss until it is closed. */
export function openSignalling(
  { channel, token, uid }: Admission,
  { receive, lost }: { receive(message: FromServer): void; lost(): void },
) {
  let socket: WebSocket | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let admitted = false
  let endAttempt = () => {}
  const firstAttempt = new Promise<void>((resolve) => (endAttempt = resolve))

  function send(message: ToServer) {
    if (socket?.readyState === WebSocket.OPEN) socket.send(JSON.stringify(message))
  }

  function connect() {
    socket = new WebSocket(settings.meetingSignalUrl)
    timer = setTimeout(retry, ANSWER_TIMEOUT_MS)
    socket.onopen = () => send({ type: 'join', channel, token, uid, platform: systemInfo().platform })
    socket.onclose = retry
    socket.onmessage = ({ data }) => {
      const message: FromServer = JSON.parse(data)
      clearTimeout(timer)
      admitted ||= message.type === 'present'
      receive(message)
      endAttempt()
    }
  }

  function hangUp() {
    clearTimeout(timer)
    if (socket) socket.onopen = socket.onclose = socket.onmessage = null
    socket?.close()
    admitted = false
    endAttempt()
  }

  function retry() {
    hangUp()
    timer = setTimeout(connect, RECONNECT_MS)
    lost()
  }

  connect()
  return {
    firstAttempt,
    send,
    isAdmitted: () => admitted,
    close() {
      send({ type: 'leave' })
      hangUp()
    },
  }
}

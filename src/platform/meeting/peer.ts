import { logger } from '../logger'
import { settings } from '../settings'
import type { NetworkQuality, VideoQuality } from './engine'
import { gradeLink } from './network'
import type { Signal } from './signalling'
import { playSound, type Sound } from './sound'

/** The sound and video that this device sends to the members of a meeting. */
export type Tracks = Record<'audio' | 'video', MediaStreamTrack | undefined>

const ENCODINGS = {
  high: { scaleResolutionDownBy: 1, maxBitrate: 900_000 },
  low: { scaleResolutionDownBy: 3, maxBitrate: 150_000 },
} satisfies Record<VideoQuality, RTCRtpEncodingParameters>

interface Options {
  /**
   * Whether this device starts the connection. Only the member who joins later does, so that two offers never cross.
   */
  calls: boolean
  tracks(): Tracks
  signal(data: Signal): void
}

export type Peer = ReturnType<typeof connectPeer>

/**
 * The connection to one member of a meeting. Sound and video are negotiated once; switching a device on or off only
 * replaces a track.
 */
export function connectPeer({ calls, tracks, signal }: Options) {
  const connection = new RTCPeerConnection({ iceServers: JSON.parse(settings.meetingIceServers) })
  const stream = new MediaStream()
  let call = calls ? Math.random().toString(36).slice(2) : ''
  let quality: VideoQuality = 'low'
  let sound: Sound | undefined

  const lineOf = (kind: keyof Tracks) =>
    connection.getTransceivers().find(({ receiver }) => receiver.track.kind === kind)

  /** Logs an error of the connection. Closing the connection makes running steps fail, and these errors are ignored. */
  function report(error: unknown) {
    if (connection.signalingState !== 'closed') logger.error('meeting connection failed', error)
  }

  async function describe() {
    await connection.setLocalDescription()
    signal({ call, description: connection.localDescription?.toJSON() })
  }

  function sendTracks() {
    for (const kind of ['audio', 'video'] as const) {
      void lineOf(kind)
        ?.sender.replaceTrack(tracks()[kind] ?? null)
        .catch(report)
    }
  }

  async function scaleVideo() {
    const sender = lineOf('video')?.sender
    const parameters = sender?.getParameters()
    if (!sender || !parameters?.encodings[0]) return
    Object.assign(parameters.encodings[0], ENCODINGS[quality])
    await sender.setParameters(parameters)
  }

  async function accept({ description, candidate, call: named }: Signal) {
    if (description?.type === 'offer') call ||= named
    if (named !== call) return
    if (!description) return connection.addIceCandidate(candidate)
    await connection.setRemoteDescription(description)
    if (description.type !== 'offer') return
    for (const line of connection.getTransceivers()) line.direction = 'sendrecv'
    sendTracks()
    await describe()
  }

  connection.onicecandidate = ({ candidate }) => candidate && signal({ call, candidate: candidate.toJSON() })
  connection.ontrack = ({ track }) => {
    if (track.kind === 'video') stream.addTrack(track)
    else sound ??= playSound(track)
  }
  connection.onconnectionstatechange = () => {
    if (connection.connectionState === 'connected') scaleVideo().catch(report)
    if (connection.connectionState === 'failed' && calls) connection.restartIce()
  }
  if (calls) {
    connection.onnegotiationneeded = () => describe().catch(report)
    connection.addTransceiver('audio')
    connection.addTransceiver('video')
    sendTracks()
  }

  return {
    /** The member's video. */
    stream,
    sendTracks,
    receive: (data: Signal) => void accept(data).catch(report),
    volume: () => sound?.volume() ?? 0,

    /** Sends our video in the quality that this member wants. */
    sendIn(level: VideoQuality) {
      quality = level
      scaleVideo().catch(report)
    },

    async linkQuality(): Promise<NetworkQuality> {
      if (['disconnected', 'failed'].includes(connection.connectionState)) return 'veryBad'
      const statistics = await connection.getStats().catch(report)
      return statistics ? gradeLink([...statistics.values()]) : 'undetermined'
    },

    close() {
      sound?.stop()
      connection.close()
    },
  }
}

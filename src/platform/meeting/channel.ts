import type { Admission, EngineEvents, VideoQuality } from './engine'
import { bestOf } from './network'
import { connectPeer, type Peer, type Tracks } from './peer'
import { openSignalling, type FromServer, type MediaState } from './signalling'

export type Channel = ReturnType<typeof openChannel>

/** Joins the channel of a video meeting, and keeps a connection to each member who is there. */
export function openChannel(admission: Admission, tracks: () => Tracks, events: EngineEvents) {
  const members = new Map<number, { peer: Peer } & MediaState>()
  const signalling = openSignalling(admission, { receive, lost: () => [...members.keys()].forEach(drop) })

  function add(uid: number, calls: boolean) {
    drop(uid)
    const peer = connectPeer({
      calls,
      tracks,
      signal: (data) => signalling.send({ type: 'signal', to: uid, data }),
    })
    members.set(uid, { peer, audio: false, video: false })
    events.joined(uid)
  }

  function drop(uid: number) {
    members.get(uid)?.peer.close()
    if (members.delete(uid)) events.offline(uid)
  }

  function noteState(uid: number, state: MediaState) {
    const member = members.get(uid)
    for (const kind of ['audio', 'video'] as const) {
      if (member && member[kind] !== state[kind]) events[kind](uid, (member[kind] = state[kind]))
    }
  }

  function publish() {
    const { audio, video } = tracks()
    for (const { peer } of members.values()) peer.sendTracks()
    signalling.send({ type: 'state', audio: !!audio, video: !!video })
  }

  function receive(message: FromServer) {
    switch (message.type) {
      case 'present':
        for (const member of message.members) {
          add(member.uid, true)
          noteState(member.uid, member)
        }
        return publish()
      case 'joined':
        return add(message.uid, false)
      case 'offline':
        return drop(message.uid)
      case 'signal':
        return members.get(message.from)?.peer.receive(message.data)
      case 'state':
        return noteState(message.from, message)
      case 'quality':
        return members.get(message.from)?.peer.sendIn(message.level)
      case 'expelled':
        close()
        return events.expelled(message.reason)
    }
  }

  function close() {
    signalling.close()
    for (const { peer } of members.values()) peer.close()
    members.clear()
  }

  return {
    firstAttempt: signalling.firstAttempt,
    /** Sends this device's sound and video tracks to the members as they are now. */
    publish,
    close,
    stream: (uid: number) => members.get(uid)?.peer.stream,
    askFor: (uid: number, level: VideoQuality) => signalling.send({ type: 'quality', to: uid, level }),
    volumes: () =>
      [...members].flatMap(([uid, { audio, peer }]) => (audio ? { uid, volume: peer.volume() } : [])),

    async networkQuality() {
      if (!signalling.isAdmitted() || !navigator.onLine) return 'down'
      return bestOf(await Promise.all([...members.values()].map(({ peer }) => peer.linkQuality())))
    },
  }
}

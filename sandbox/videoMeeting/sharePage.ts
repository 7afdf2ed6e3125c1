import { escapeHtml, htmlPage } from '../engine/html'
import { MEETING, meetingFor } from '../seed/meetings'
import { userOf } from '../seed/users'
import type { World } from '../world'
import { issueChannelToken, SHARE_FACTOR, uidOf } from './channels'

const SCRIPT = `
  const slide = document.querySelector('canvas')
  const pen = slide.getContext('2d')
  const [track] = slide.captureStream().getTracks()
  const peers = new Map()
  let socket

  setInterval(() => {
    pen.fillStyle = '#f5f6fa'
    pen.fillRect(0, 0, 960, 540)
    pen.fillStyle = '#386ef5'
    pen.font = '52px sans-serif'
    pen.fillText(slide.dataset.topic, 60, 240, 840)
    pen.fillText(new Date().toLocaleTimeString('zh-CN'), 60, 340)
  }, 200)

  const send = (message) => socket.send(JSON.stringify(message))

  function connect(to, call) {
    const peer = Object.assign(new RTCPeerConnection(), { call })
    peer.addTrack(track)
    peer.onicecandidate = ({ candidate }) => candidate && send({ type: 'signal', to, data: { call, candidate } })
    peers.get(to)?.close()
    return peers.set(to, peer).get(to)
  }

  async function describe(to, peer) {
    await peer.setLocalDescription()
    send({ type: 'signal', to, data: { call: peer.call, description: peer.localDescription } })
  }

  async function receive({ type, members, uid, from, data }) {
    if (type === 'offline') peers.get(uid)?.close()
    if (type === 'present') {
      for (const { uid } of members) describe(uid, connect(uid, crypto.randomUUID()))
      send({ type: 'state', audio: false, video: true })
    }
    if (type !== 'signal') return
    const isOffer = data.description?.type === 'offer'
    const peer = isOffer && peers.get(from)?.call !== data.call ? connect(from, data.call) : peers.get(from)
    await (data.description ? peer.setRemoteDescription(data.description) : peer.addIceCandidate(data.candidate))
    if (isOffer) await describe(from, peer)
  }

  document.querySelector('button').onclick = ({ target }) => {
    if (socket) return location.reload()
    target.textContent = '停止共享'
    socket = new WebSocket(location.origin.replace('http', 'ws') + '/meeting-socket')
    socket.onopen = () => socket.send(slide.dataset.join)
    socket.onmessage = ({ data }) => receive(JSON.parse(data))
  }`

/** A page that plays a meeting member's computer and shares a slide, which the app itself never does. */
export function sharePage(
  { meetingId = MEETING.running, user = 'colleague-1' }: Record<string, string>,
  world: World,
) {
  const userId = userOf(world, user).id
  const { meeting } = meetingFor(world, meetingId, userId)
  const join = {
    type: 'join',
    channel: meeting.meetingCode,
    token: issueChannelToken(world, { meeting, userId }),
    uid: uidOf(world, userId) * SHARE_FACTOR,
    platform: 'web',
  }
  return htmlPage(
    '共享屏幕',
    `<h1>共享屏幕</h1>
    <canvas width="960" height="540" style="width: 100%" data-topic="${escapeHtml(meeting.meetingTopic)}"
      data-join="${escapeHtml(JSON.stringify(join))}"></canvas>
    <button>开始共享</button><script>${SCRIPT}</script>`,
  )
}

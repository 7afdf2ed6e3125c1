import { retouch, type Effects } from './picture'
import { meterSound } from './sound'

interface Capture {
  /** The track that the microphone or camera gives. */
  source: MediaStreamTrack
  /** The track that the other members of the meeting get. */
  track: MediaStreamTrack
  stop(): void
}

async function deviceTrack(constraints: MediaStreamConstraints) {
  const [track] = (await navigator.mediaDevices.getUserMedia(constraints)).getTracks()
  if (!track) throw new Error('the device gave no track')
  return track
}

export async function captureMicrophone() {
  const source = await deviceTrack({ audio: { echoCancellation: true, noiseSuppression: true } })
  return { source, track: source, ...meterSound(source) }
}

export async function captureCamera(facingMode: 'user' | 'environment', effects: Effects) {
  const source = await deviceTrack({ video: { facingMode, width: 640, height: 480 } })
  return { source, ...retouch(source, effects) }
}

/**
 * The switch for this device's camera or microphone. The last call wins, also over a start that still waits for
 * permission.
 */
export function deviceSwitch<Running extends Capture>(
  start: () => Promise<Running>,
  { changed, failed }: { changed(): void; failed(): void },
) {
  let running: Running | undefined
  let turn = 0

  function stop(capture?: Running) {
    capture?.source.stop()
    capture?.stop()
  }

  async function set(on: boolean) {
    const mine = ++turn
    // A phone opens one camera at a time, so the old capture ends first.
    stop(running)
    running = undefined
    try {
      const started = on ? await start() : undefined
      if (mine === turn) running = started
      else stop(started)
      started?.source.addEventListener('ended', () => set(false).then(failed))
    } finally {
      changed()
    }
    return running !== undefined
  }

  return { set, running: () => running }
}

import { logger } from '../logger'

/** A sound of a meeting, whose volume is measured. */
export interface Sound {
  /** How loud the sound was in the last moments, at its peak, from 0 to 255. */
  volume(): number
  stop(): void
}

/**
 * The last moments of a sound, to measure its volume. They last longer than the half second between two readings, so
 * that no short word falls between them.
 */
const samples = new Float32Array(32_768)

let context: AudioContext | undefined
let meters = 0

/** Measures the volume of a sound track. */
export function meterSound(track: MediaStreamTrack): Sound {
  const shared = (context ??= new AudioContext())
  const source = shared.createMediaStreamSource(new MediaStream([track]))
  const analyser = source.connect(new AnalyserNode(shared, { fftSize: samples.length })) as AnalyserNode
  meters += 1

  return {
    volume() {
      if (shared.state === 'suspended') shared.resume().catch(logger.errLogger)
      analyser.getFloatTimeDomainData(samples)
      const peak = samples.reduce((highest, sample) => Math.max(highest, Math.abs(sample)), 0)
      return Math.round(Math.min(peak, 1) * 255)
    },
    stop() {
      source.disconnect()
      if (--meters > 0) return
      context = undefined
      void shared.close()
    },
  }
}

/** Plays a member's sound, whether or not the member is on screen. */
export function playSound(track: MediaStreamTrack): Sound {
  const player = new Audio()
  player.srcObject = new MediaStream([track])
  const meter = meterSound(track)
  const stopped = new AbortController()

  // Starts the sound. A browser may hold it back until the page has been touched.
  function play() {
    player.play().catch(() => addEventListener('click', play, { once: true, signal: stopped.signal }))
  }
  play()

  return {
    volume: meter.volume,
    stop() {
      stopped.abort()
      player.srcObject = null
      meter.stop()
    },
  }
}

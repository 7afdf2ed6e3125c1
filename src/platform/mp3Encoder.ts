// Turns a voice recording into an mp3. Runs as a worker: in older browsers the page's policy lets no page compile
// WebAssembly.
import { createEncoder } from 'wasm-media-encoders'
import encoderUrl from 'wasm-media-encoders/wasm/mp3?url'

async function encode(sampleRate: 16_000, samples: Float32Array) {
  const encoder = await createEncoder('audio/mpeg', encoderUrl)
  encoder.configure({ sampleRate, outputSampleRate: sampleRate, channels: 1, bitrate: 48 })
  // The encoder reuses its buffer, so each piece is copied before the next call.
  return [encoder.encode([samples]).slice(), encoder.finalize().slice()]
}

onmessage = ({ data: [sampleRate, samples] }: MessageEvent<[16_000, Float32Array]>) =>
  encode(sampleRate, samples).then(
    (pieces) => postMessage({ pieces }),
    (error) => postMessage({ error: String(error) }),
  )

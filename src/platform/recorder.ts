const SAMPLE_RATE = 16_000

/** A recording of the microphone that is running. */
export interface Recording {
  /** Ends the recording and gives it in the browser's own format: see `toMp3`. */
  stop(): Promise<Blob>
  /** Ends the recording and drops it. */
  cancel(): void
}

function encode(sound: AudioBuffer): Promise<BlobPart[]> {
  const worker = new Worker(new URL('./mp3Encoder.ts', import.meta.url), { type: 'module' })
  return new Promise<BlobPart[]>((resolve, reject) => {
    worker.onerror = reject
    worker.onmessage = ({ data: { pieces, error } }) => (pieces ? resolve(pieces) : reject(new Error(error)))
    worker.postMessage([SAMPLE_RATE, sound.getChannelData(0)])
  }).finally(() => worker.terminate())
}

/** Turns a recording into a mono mp3 at 16 kHz. Rejects without a network if the encoder was never loaded. */
export async function toMp3(recorded: Blob): Promise<File> {
  const sound = await new OfflineAudioContext(1, 1, SAMPLE_RATE).decodeAudioData(await recorded.arrayBuffer())
  return new File(await encode(sound), 'voice.mp3', { type: 'audio/mpeg' })
}

/** Starts to record the microphone. Rejects when it can't be used; `onError` reports losing it later. */
export async function startRecording(onError: () => void): Promise<Recording> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } })
  const release = () => stream.getTracks().forEach((track) => track.stop())
  try {
    const recorder = new MediaRecorder(stream)
    // Without a time slice, the whole recording arrives as one piece when it stops.
    const recorded = new Promise<Blob>((resolve) => (recorder.ondataavailable = ({ data }) => resolve(data)))
    const end = () => {
      recorder.onstop = null
      // The recorder has stopped already if the microphone was taken away.
      if (recorder.state !== 'inactive') recorder.stop()
      release()
    }
    recorder.onstop = onError
    recorder.start()
    return {
      stop() {
        end()
        return recorded
      },
      cancel: end,
    }
  } catch (error) {
    release()
    throw error
  }
}

/** The long buzz that tells the doctor to speak, on phones that can. */
export const vibrateLong = () => void navigator.vibrate?.(400)

const SAMPLE_RATE = 16_000

export interface Recording {
  /** Ends the recording and gives it as a mono mp3 at 16 kHz. */
  stop(): Promise<File>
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

// Browsers record in a format of their own, so the sound is decoded and encoded anew.
async function toMp3(recorded: Blob): Promise<File> {
  const sound = await new OfflineAudioContext(1, 1, SAMPLE_RATE).decodeAudioData(await recorded.arrayBuffer())
  return new File(await encode(sound), 'voice.mp3', { type: 'audio/mpeg' })
}

/** Starts recording. Rejects when the microphone cannot be used; `onError` reports losing it later. */
export async function startRecording(onError: () => void): Promise<Recording> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } })
  const release = () => stream.getTracks().forEach((track) => track.stop())
  try {
    const recorder = new MediaRecorder(stream)
    // Without a time slice, the whole recording arrives as one piece when it stops.
    const recorded = new Promise<Blob>((resolve) => (recorder.ondataavailable = ({ data }) => resolve(data)))
    const end = () => {
      recorder.onstop = null
      recorder.stop()
      release()
    }
    recorder.onstop = onError
    recorder.start()
    return {
      async stop() {
        end()
        return toMp3(await recorded)
      },
      cancel: end,
    }
  } catch (error) {
    release()
    throw error
  }
}

/** The long buzz that tells the doctor she may speak, on phones that can. */
export const vibrateLong = () => void navigator.vibrate?.(400)

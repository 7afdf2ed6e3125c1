import { loadScript } from './loadScript'

const loadReader = async () => (await loadScript(() => import('qr-scanner'))).default

/** The text of the QR code in a picture; undefined when none can be read. */
export async function readQrCode(picture: Blob): Promise<string | undefined> {
  const reader = await loadReader()
  return reader.scanImage(picture, { returnDetailedScanResult: true }).then(
    ({ data }) => data,
    () => undefined,
  )
}

/**
 * Shows the back camera in `video` and reports each code it sees, until `signal` aborts.
 * Rejects when there is no camera to use. Screens use `useQrScan`, which draws the viewfinder.
 */
export async function watchForQrCodes(
  video: HTMLVideoElement,
  onCode: (text: string) => void,
  signal: AbortSignal,
): Promise<void> {
  const Reader = await loadReader()
  // Asks for the back camera only. By itself the reader asks for one kind of camera after another, also when the doctor
  // has refused.
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1024 } },
  })
  if (signal.aborted) return stream.getTracks().forEach((track) => track.stop())
  video.srcObject = stream
  const reader = new Reader(video, ({ data }) => onCode(data), {
    maxScansPerSecond: 10,
  })
  signal.addEventListener('abort', () => reader.destroy())
  await reader.start()
}

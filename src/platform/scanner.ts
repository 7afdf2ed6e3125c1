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
  if (signal.aborted) return
  const reader = new Reader(video, ({ data }) => onCode(data), {
    preferredCamera: 'environment',
    maxScansPerSecond: 10,
  })
  signal.addEventListener('abort', () => reader.destroy())
  await reader.start()
}

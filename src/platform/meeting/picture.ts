import { logger } from '../logger'
import type { Segmenter } from './segmenter'

/** The effects on the camera's picture. They are read for every frame, so a change shows at once. */
export interface Effects {
  beauty: boolean
  /** Finds the person in the picture. Set while the room behind is to be hidden. */
  background?: Promise<Segmenter>
}

const FRAME_MS = 50
const BACKGROUND_COLOUR = '#ff66ff'

const newCanvas = () => document.createElement('canvas').getContext('2d') as CanvasRenderingContext2D

function resize({ canvas }: CanvasRenderingContext2D, width: number, height: number) {
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height })
}

function layer(
  target: CanvasRenderingContext2D,
  paint: CanvasImageSource | string,
  mode: GlobalCompositeOperation = 'copy',
  alpha = 1,
) {
  const { width, height } = target.canvas
  Object.assign(target, { globalCompositeOperation: mode, globalAlpha: alpha })
  if (typeof paint !== 'string') return target.drawImage(paint, 0, 0, width, height)
  target.fillStyle = paint
  target.fillRect(0, 0, width, height)
}

/** Makes a face look better: smooths, lightens and warms. Blend modes do it, because Safari's canvas has no filters. */
function beautify(frame: CanvasRenderingContext2D, blurred: CanvasRenderingContext2D) {
  resize(blurred, Math.ceil(frame.canvas.width / 3), Math.ceil(frame.canvas.height / 3))
  layer(blurred, frame.canvas)
  layer(frame, blurred.canvas, 'source-over', 0.35)
  layer(frame, '#ffd2cc', 'soft-light', 0.3)
}

/** Puts the effects on the camera's picture. Only finished frames are sent, so that a hidden room never shows. */
export function retouch(source: MediaStreamTrack, effects: Effects) {
  const camera = document.createElement('video')
  Object.assign(camera, { muted: true, playsInline: true, srcObject: new MediaStream([source]) })
  const [frame, blurred, output] = [newCanvas(), newCanvas(), newCanvas()]
  const track = output.canvas.captureStream().getTracks()[0] as MediaStreamTrack
  let timer: ReturnType<typeof setTimeout> | undefined

  async function draw() {
    const { videoWidth, videoHeight } = camera
    if (!videoWidth) return
    const { background } = effects
    resize(frame, videoWidth, videoHeight)
    layer(frame, camera)
    if (effects.beauty) beautify(frame, blurred)
    if (background) {
      layer(frame, await (await background).findPerson(frame.canvas), 'destination-in')
      layer(frame, BACKGROUND_COLOUR, 'destination-over')
    }
    resize(output, videoWidth, videoHeight)
    layer(output, frame.canvas)
  }

  async function run() {
    const due = performance.now() + FRAME_MS
    await draw().catch((error) => logger.error('meeting picture failed', error))
    if (track.readyState === 'live') timer = setTimeout(run, Math.max(10, due - performance.now()))
  }

  camera.play().then(run, logger.errLogger)
  return {
    track,
    stop() {
      clearTimeout(timer)
      track.stop()
      camera.srcObject = null
    },
  }
}

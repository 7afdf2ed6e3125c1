import type { SelfieSegmentation } from '@mediapipe/selfie_segmentation'

const FILES = new URL(
  import.meta.env.DEV ? '/node_modules/@mediapipe/selfie_segmentation/' : 'segmentation/',
  document.baseURI,
).href

/** The window, on which the library's script leaves its class, since the library is no module. */
const library = globalThis as { SelfieSegmentation?: typeof SelfieSegmentation }

async function loadLibrary() {
  if (!library.SelfieSegmentation) {
    const script = Object.assign(document.createElement('script'), { src: `${FILES}selfie_segmentation.js` })
    await new Promise((onload, onerror) => document.head.append(Object.assign(script, { onload, onerror })))
  }
  if (!library.SelfieSegmentation) throw new Error('the segmentation library did not load')
  return library.SelfieSegmentation
}

export type Segmenter = Awaited<ReturnType<typeof loadSegmenter>>

/**
 * Loads the model that separates the person in a picture from the room behind, on this device. The model has several
 * megabytes, so it is loaded only when needed.
 */
export async function loadSegmenter() {
  const Segmentation = await loadLibrary()
  const model = new Segmentation({ locateFile: (name) => FILES + name })
  let mask: CanvasImageSource | undefined
  model.setOptions({ modelSelection: 0 })
  model.onResults(({ segmentationMask }) => void (mask = segmentationMask))
  await model.initialize()

  // The model takes one frame at a time, and must not be closed in the middle of one.
  let queue: Promise<unknown> = Promise.resolve()
  function inTurn<Result>(work: () => Promise<Result>) {
    const done = queue.then(work)
    queue = Promise.allSettled([done])
    return done
  }

  return {
    /** Gives a picture that is opaque only where the person is. */
    findPerson: (image: HTMLCanvasElement) =>
      inTurn(async () => {
        await model.send({ image })
        if (!mask) throw new Error('the model gave no mask')
        return mask
      }),
    close: () => inTurn(() => model.close()),
  }
}

/** An off-screen canvas that is drawn on in `width` × `height` units and holds `scale` pixels per unit. */
export function createCanvas(width: number, height: number, scale = 1): CanvasRenderingContext2D {
  const canvas = Object.assign(document.createElement('canvas'), {
    width: width * scale,
    height: height * scale,
  })
  const ctx = canvas.getContext('2d')
  if (!ctx) throw new Error('2D drawing is not available')
  ctx.scale(scale, scale)
  return ctx
}

/** Loads a picture for drawing. Its host must allow cross-origin use, or the canvas could not be exported. */
export async function loadPicture(address: string): Promise<HTMLImageElement> {
  const picture = Object.assign(new Image(), { crossOrigin: 'anonymous', src: address })
  await picture.decode()
  return picture
}

/** The canvas as a PNG file. */
export function exportCanvas({ canvas }: CanvasRenderingContext2D, name: string): Promise<File> {
  return new Promise((resolve, reject) =>
    canvas.toBlob((blob) => {
      if (blob) resolve(new File([blob], name, { type: blob.type }))
      else reject(new Error('The canvas could not be exported'))
    }),
  )
}

import { imageSize } from 'image-size'
import type { StoredFile } from './files'

interface Picture {
  width: number
  height: number
  shapes: string
}

/**
 * The arguments of one step of a picture query: `resize,w_300,m_fill` gives `{ w: '300', m: 'fill' }`, `rotate,90`
 * gives `{ 90: '' }`.
 */
type Step = (picture: Picture, args: Record<string, string>) => Picture

const STEPS: Record<string, Step> = {
  resize({ width, height, shapes }, { w, h, m, limit }) {
    const ratios = [Number(w) / width, Number(h) / height].filter((ratio) => ratio > 0)
    const scale = m === 'fill' || m === 'mfit' ? Math.max(...ratios) : Math.min(...ratios)
    if (!ratios.length || (scale > 1 && limit !== '0')) return { width, height, shapes }
    const scaled = {
      width: Math.round(width * scale),
      height: Math.round(height * scale),
      shapes: `<g transform="scale(${scale})">${shapes}</g>`,
    }
    return m === 'fill' && ratios.length === 2 ? cropped(scaled, Number(w), Number(h)) : scaled
  },
  rotate({ width, height, shapes }, args) {
    const angle = Number(Object.keys(args)[0]) || 0
    const turned = {
      width,
      height,
      shapes: `<g transform="rotate(${angle} ${width / 2} ${height / 2})">${shapes}</g>`,
    }
    return angle % 180 ? cropped(turned, height, width) : turned
  },
  circle(picture, { r }) {
    const side = Math.min(Number(r) * 2 || Infinity, picture.width, picture.height)
    const circle = `<clipPath id="round"><circle cx="${side / 2}" cy="${side / 2}" r="${side / 2}"/></clipPath>`
    const { shapes } = cropped(picture, side, side)
    return { width: side, height: side, shapes: `${circle}<g clip-path="url(#round)">${shapes}</g>` }
  },
}

/** The picture that is served for any frame of any video, since nothing here can decode one. */
const VIDEO_FRAME: Picture = {
  width: 640,
  height: 360,
  shapes: '<rect width="640" height="360" fill="#2f4f86"/><circle cx="320" cy="150" r="70" fill="#5b8def"/>',
}

function cropped(picture: Picture, width: number, height: number): Picture {
  const shift = `translate(${(width - picture.width) / 2} ${(height - picture.height) / 2})`
  return { width, height, shapes: `<g transform="${shift}">${picture.shapes}</g>` }
}

function opened(file: StoredFile): Picture | undefined {
  try {
    const size = imageSize(file.bytes)
    // EXIF orientations above 4 are photos taken sideways. A browser turns them upright, so width and height change
    // places.
    const [width, height] =
      (size.orientation ?? 1) > 4 ? [size.height, size.width] : [size.width, size.height]
    const source = `data:${size.type === 'svg' ? 'image/svg+xml' : 'image/png'};base64,${file.bytes.toString('base64')}`
    return { width, height, shapes: `<image width="${width}" height="${height}" href="${source}"/>` }
  } catch {
    return undefined
  }
}

/**
 * Applies a query such as `image/resize,w_1000/rotate,90`. The result is an SVG around the original,
 * which needs no picture library. Unknown steps, and files that are no picture, are left alone.
 */
export function processed(file: StoredFile, query: string): StoredFile {
  let picture = query.startsWith('video/snapshot') ? VIDEO_FRAME : opened(file)
  if (!picture) return file
  for (const [name = '', ...args] of query.split('/').map((step) => step.split(','))) {
    if (Object.hasOwn(STEPS, name)) {
      picture = STEPS[name]?.(picture, Object.fromEntries(args.map((arg) => `${arg}_`.split('_')))) ?? picture
    }
  }
  const { width, height, shapes } = picture
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${shapes}</svg>`
  return { type: 'image/svg+xml', bytes: Buffer.from(svg) }
}

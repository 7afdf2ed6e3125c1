import { settings } from '@/platform/settings'
import defaultFace from '@/static/default-face.svg'
import defaultPicture from '@/static/default-picture.svg'
import { isInObjectStore } from '../webAddress'

type Address = string | null | undefined

/** A picture's address with a query by which the object store resizes or turns the picture. `steps` says how. */
function processed(address: string, steps: string): string {
  // The address of a picture on the phone stays as it is: no server would read the query, and the address would break.
  if (/^(data|blob):/.test(address)) return address
  return `${address}${address.includes('?') ? '&' : '?'}x-oss-process=image/${steps}`
}

/**
 * The address of a person's portrait, upright and cropped to the size (300 × 300 when none is given); without one, the
 * default portrait.
 */
export function formatHeadImg(address: Address, width?: number, height?: number): string {
  if (!address) return settings.defaultFace || defaultFace
  const [w, h] = width ? [width, height] : [300, 300]
  return processed(address, `auto-orient,1/quality,q_50${h ? `/resize,m_fill,w_${w},h_${h},limit_0` : ''}`)
}

/** The address of a picture, resized to the width; empty without an address. */
export function formatImg(address: Address, width: number): string {
  return address ? processed(address, `resize,w_${width},limit_0`) : ''
}

/**
 * The address of a picture: resized if our object store holds it, else as it is. Without an address, the default
 * picture.
 */
export function filterOss(address: Address, width = 300, height?: number, mode?: 'round'): string {
  if (!address || [' ', 'undefined', 'null'].includes(address))
    return settings.defaultPicture || defaultPicture
  if (!isInObjectStore(address)) return address
  if (mode === 'round') return processed(address, `resize,w_${width},limit_0,m_mfit/circle,r_${width / 2}`)
  return height ? processed(address, `resize,w_${width},h_${height},limit_0`) : formatImg(address, width)
}

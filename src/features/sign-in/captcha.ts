import { ecb } from '@noble/ciphers/aes'
import type { CaptchaPuzzle } from './api'

/** A tap on the captcha's picture, as shares (0 to 1) of its width and height. */
export interface Tap {
  left: number
  top: number
}

/** The size of the captcha's picture in which the server counts, whatever size the picture is shown in. */
const PICTURE = { width: 310, height: 155 }

/**
 * Enciphers the tapped points as the server wants them: with AES in ECB mode, as Base64. It only keeps simple robots
 * out.
 */
function encipher(text: string, key?: string): string {
  if (!key) return text
  const encoder = new TextEncoder()
  return btoa(String.fromCharCode(...ecb(encoder.encode(key)).encrypt(encoder.encode(text))))
}

/**
 * The doctor's answer to the captcha: the tapped points, which the server checks, and the proof to send with the
 * request for a code once they are right.
 */
export function answerTo({ token, secretKey }: Pick<CaptchaPuzzle, 'token' | 'secretKey'>, taps: Tap[]) {
  const points = JSON.stringify(
    taps.map(({ left, top }) => ({
      x: Math.round(left * PICTURE.width),
      y: Math.round(top * PICTURE.height),
    })),
  )
  return {
    pointJson: encipher(points, secretKey),
    captchaVerification: encipher(`${token}---${points}`, secretKey),
  }
}

/**
 * The address of the captcha's picture for an `img`. Browsers recognise any bitmap format by its content; only an SVG
 * must be named.
 */
export const pictureSource = (base64: string) =>
  `data:image/${base64.startsWith(btoa('<sv')) ? 'svg+xml' : 'png'};base64,${base64}`

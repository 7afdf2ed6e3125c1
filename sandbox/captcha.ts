import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { parseJson } from './engine/json'
import { setMetaData } from './metaData'
import { seededRandom } from './seed/random'
import { control, refuse, serve } from './serve'
import { table, type World } from './world'

interface Point {
  x: number
  y: number
}

/** How far a tap may land from the middle of a word in the captcha, whose picture is 310 × 155. */
const REACH = 22
const WORDS = [...'春夏秋冬山水花木风云日月星河平安康宁']
const INKS = ['#1d3f94', '#8a2b3d', '#14614b', '#5b3596']

const captchaIn = table(() => ({
  isOn: false,
  random: seededRandom('captcha'),
  puzzles: new Map<string, { secretKey: string; answer: Point[] }>(),
  verifications: new Set<string>(),
}))

function encipher(text: string, key: string): string {
  const cipher = createCipheriv('aes-128-ecb', key, null)
  return cipher.update(text, 'utf8', 'base64') + cipher.final('base64')
}

function decipher(text: string, key: string): string {
  const cipher = createDecipheriv('aes-128-ecb', key, null)
  try {
    return cipher.update(text, 'base64', 'utf8') + cipher.final('utf8')
  } catch {
    return ''
  }
}

function newPuzzle(world: World) {
  const { random, puzzles } = captchaIn(world)
  const columns = random.some([0, 1, 2, 3], 4)
  const words = random.some(WORDS, 4).map((word, index) => ({
    word,
    x: 45 + (columns[index] ?? 0) * 73 + random.int(-8, 8),
    y: random.int(32, 123),
  }))
  const drawn = words.map(
    ({ word, x, y }) =>
      `<text x="${x}" y="${y + 10}" fill="${random.pick(INKS)}" transform="rotate(${random.int(-30, 30)} ${x} ${y})">${word}</text>`,
  )
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="310" height="155" viewBox="0 0 310 155">
    <rect width="310" height="155" fill="#dcecff"/><circle cx="${random.int(40, 270)}" cy="36" r="20" fill="#ffe9b8"/>
    <path d="M0 110 70 50l60 50 60-36 120 60v31H0z" fill="#bcd6f5"/><path d="M0 130q80-40 160-6t150-10v41H0z" fill="#b5e2cf"/>
    <g font-family="sans-serif" font-size="28" font-weight="bold" text-anchor="middle">${drawn.join('')}</g></svg>`

  const asked = words.slice(0, 3)
  const [token, secretKey] = [randomBytes(16).toString('hex'), randomBytes(8).toString('hex')]
  puzzles.set(token, { secretKey, answer: asked.map(({ x, y }) => ({ x, y })) })
  const originalImageBase64 = Buffer.from(picture).toString('base64')
  return { token, secretKey, originalImageBase64, wordList: asked.map(({ word }) => word) }
}

/** Whether the doctor has tapped the right words. Each puzzle allows one attempt. */
function solves(world: World, token: string, pointJson: string): boolean {
  const { puzzles, verifications } = captchaIn(world)
  const puzzle = puzzles.get(token)
  if (!puzzle) return false
  puzzles.delete(token)
  const text = decipher(pointJson, puzzle.secretKey)
  const taps = parseJson<Point[]>(text) ?? []
  const isRight = puzzle.answer.every((word, index) => {
    const tap = taps[index]
    return tap && Math.hypot(tap.x - word.x, tap.y - word.y) <= REACH
  })
  if (isRight) verifications.add(encipher(`${token}---${text}`, puzzle.secretKey))
  return isRight
}

/** Uses up a solved puzzle. While the captcha is on, each SMS code needs one. */
export function spendVerification(world: World, verification: string) {
  const { isOn, verifications } = captchaIn(world)
  if (isOn && !verifications.delete(verification)) refuse(-2, '请先完成安全验证')
}

export const captcha = serve(
  {
    '/captcha/custom/get': (_, { world }) => ({ data: { repCode: '0000', repData: newPuzzle(world) } }),
    '/captcha/custom/check': ({ token, pointJson }, { world }) => ({
      data: solves(world, token, pointJson) ? { repCode: '0000' } : { repCode: '6111', repMsg: '验证失败' },
    }),
  },
  {
    title: '图形验证',
    open: ['/captcha/custom/get', '/captcha/custom/check'],
    metaData: () => ({ captchaSetting: { captchaTurnOn: false } }),
    controls: {
      switchCaptcha: control('开关图形验证', { on: true }, ({ on }, world) => {
        captchaIn(world).isOn = on
        setMetaData(world, 'captchaSetting', { captchaTurnOn: on })
      }),
      captchaAnswer: control(
        '查看最新一张图的答案',
        {},
        (_, world) => [...captchaIn(world).puzzles.values()].at(-1)?.answer ?? [],
      ),
    },
  },
)

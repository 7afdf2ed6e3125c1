import { createHash } from 'node:crypto'
import { encode } from 'uqr'
import { storeFile } from '../engine/files'
import { escapeHtml } from '../engine/html'
import type { World } from '../world'
import { linesOf } from './documents'
import { seededRandom } from './random'

// Each function here draws a picture, puts it into the object store and returns its address.

/** Any drawing, given as the inside of an SVG of that size. */
export function drawing(
  world: World,
  width: number,
  height: number,
  shapes: string,
  codes?: string[],
): string {
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" ` +
    `viewBox="0 0 ${width} ${height}" font-family="sans-serif">${shapes}</svg>`
  const name = createHash('sha1').update(svg).digest('hex').slice(0, 12)
  return storeFile(world, `drawn/${name}.svg`, { type: 'image/svg+xml', bytes: Buffer.from(svg), codes })
}

const text = (x: number, y: number, size: number, content: string | number, attributes = 'fill="#2b3140"') =>
  `<text x="${x}" y="${y}" font-size="${size}" ${attributes}>${escapeHtml(content)}</text>`

const GROUNDS = ['#dce7ff', '#d9f2ea', '#ffe9d6', '#ebe3ff', '#ffe1e6', '#d8f0fb']
const CLOTHES = ['#5b8def', '#3fb597', '#f2a154', '#8f7be0', '#e5788c', '#5a7391']
const SKINS = ['#f8d9c0', '#f3cbab', '#eabd98']

/** A portrait that is always the same for a name. */
export function face(
  world: World,
  name: string,
  look: { coat?: boolean; female?: boolean; aged?: boolean } = {},
) {
  const random = seededRandom(name)
  const [ground, clothes, skin] = [random.pick(GROUNDS), random.pick(CLOTHES), random.pick(SKINS)]
  const hair = look.aged ? '#aeb3bd' : random.pick(['#2d2f3a', '#43342e', '#39404f'])
  const longHair = `<path d="M64 104c0-78 112-78 112 0l4 62H60z" fill="${hair}"/>`
  const coat = `<path d="M30 240c2-44 30-60 66-68l24 56 24-56c36 8 64 24 66 68z" fill="#fff"/>`
  const glasses = `<g fill="none" stroke="#4a5060" stroke-width="3"><circle cx="102" cy="112" r="13"/>
    <circle cx="138" cy="112" r="13"/><path d="M115 111h10"/></g>`
  return drawing(
    world,
    240,
    240,
    `<rect width="240" height="240" fill="${ground}"/>${look.female ? longHair : ''}
    <path d="M30 240c2-50 40-68 90-68s88 18 90 68z" fill="${clothes}"/>${look.coat ? coat : ''}
    <rect x="105" y="140" width="30" height="46" rx="15" fill="${skin}"/>
    <ellipse cx="120" cy="110" rx="44" ry="50" fill="${skin}"/>
    <path d="M74 110c-10-80 102-80 92 0-4-16-10-26-20-32-18 12-44 14-62 12-5 5-8 11-10 20z" fill="${hair}"/>
    <g fill="#2d2f3a"><circle cx="102" cy="112" r="4"/><circle cx="138" cy="112" r="4"/></g>
    <path d="M108 136q12 10 24 0" fill="none" stroke="#b5654f" stroke-width="3" stroke-linecap="round"/>
    ${random.chance(0.35) ? glasses : ''}`,
  )
}

function encodeDots(content: string) {
  // A fixed mask for the QR code. Without it, the encoder would draw and rate all eight masks for each of the many
  // codes.
  const { data, size } = encode(content, { ecc: 'M', border: 3, maskPattern: 2 })
  const dots = data.flatMap((row, top) => row.map((dark, left) => (dark ? `M${left} ${top}h1v1h-1z` : '')))
  return { size, path: dots.join('') }
}

/** A cache of QR codes by content. The next sandbox at the same address needs the same codes. */
const encoded = new Map<string, ReturnType<typeof encodeDots>>()

function qrShapes(content: string, x: number, y: number, side: number): string {
  const { size, path } = encoded.get(content) ?? encodeDots(content)
  encoded.set(content, { size, path })
  return `<g transform="translate(${x} ${y}) scale(${side / size})" shape-rendering="crispEdges">
    <rect width="${size}" height="${size}" fill="#fff"/><path d="${path}"/></g>`
}

/** A QR code that really scans. */
export const qrCode = (world: World, content: string) =>
  drawing(world, 430, 430, qrShapes(content, 0, 0, 430), [content])

/** A sheet of paper, such as a lab report or a certificate. A row is a line of text or a list of cells. */
export function reportSheet(
  world: World,
  title: string,
  rows: readonly (string | readonly (string | number)[])[] = [],
  codes: string[] = [],
): string {
  const lines = rows.flatMap((row) =>
    typeof row === 'string' ? linesOf(row, 25).map((line) => [line]) : [row],
  )
  const cells = lines.flatMap((line, row) =>
    line.map((cell, column) => text(60 + (column * 640) / line.length, 220 + row * 48, 24, cell)),
  )
  const height = Math.max(1000, 520 + lines.length * 48)
  return drawing(
    world,
    750,
    height,
    `<rect width="750" height="${height}" fill="#fdfcf8"/>
    ${text(375, 70, 22, '示例医院 · 虚构资料', 'text-anchor="middle" fill="#8a90a0"')}
    ${text(375, 130, 38, title, 'text-anchor="middle" font-weight="bold" fill="#2b3140"')}
    <path d="M50 164h650M50 ${height - 60}h650" stroke="#2b3140" stroke-width="2"/>${cells.join('')}
    ${codes.map((code, index) => qrShapes(code, 50 + index * 230, height - 290, 210)).join('')}
    <circle cx="620" cy="${height - 170}" r="64" fill="none" stroke="#e0626a" stroke-width="4"/>
    ${text(620, height - 161, 24, '仅供演示', 'text-anchor="middle" fill="#e0626a"')}`,
    codes,
  )
}

/** A coloured cover for an article, a banner or a product, with a few words on it. */
export function cover(world: World, title: string, width = 690, height = 388): string {
  const size = Math.min(height / 5, (width * 0.8) / Math.max(title.length, 1))
  return drawing(
    world,
    width,
    height,
    `<rect width="${width}" height="${height}" fill="${seededRandom(title).pick(CLOTHES)}"/>
    <g fill="#fff" opacity=".14"><circle cx="${width * 0.9}" cy="${height * 0.1}" r="${height * 0.55}"/>
    <circle cx="${width * 0.08}" cy="${height}" r="${height * 0.4}"/></g>
    ${text(width / 2, height / 2 + size / 3, size, title, 'text-anchor="middle" font-weight="bold" fill="#fff"')}`,
  )
}

/** An identity card or a page of a certificate, lying on its side as it would be photographed. */
export const certificate = (world: World, title: string, lines: readonly string[]) =>
  drawing(
    world,
    640,
    400,
    `<rect width="640" height="400" fill="#e9f1fb"/>
    <rect x="16" y="16" width="608" height="368" rx="18" fill="none" stroke="#b7cdea" stroke-width="4"/>
    ${text(320, 92, 36, title, 'text-anchor="middle" font-weight="bold" fill="#2f4f86"')}
    ${lines.map((line, row) => text(140, 180 + row * 56, 30, line)).join('')}
    <circle cx="460" cy="300" r="56" fill="none" stroke="#e0626a" stroke-width="4"/>
    ${text(460, 308, 22, '仅供演示', 'text-anchor="middle" fill="#e0626a"')}`,
  )

/** The invitation to a meeting, with a code that leads to `link`. */
export function meetingPoster(world: World, topic: string, lines: readonly string[], link: string): string {
  const centred = (color: string) => `text-anchor="middle" fill="${color}"`
  const topicLines = linesOf(topic, 13)
  return drawing(
    world,
    750,
    1200,
    `<rect width="750" height="1200" fill="#386ef5"/>
    <g fill="#fff" opacity=".12"><circle cx="690" cy="60" r="230"/><circle cx="30" cy="1170" r="200"/></g>
    ${text(375, 170, 60, '病例讨论邀请函', `font-weight="bold" ${centred('#fff')}`)}
    <rect x="50" y="250" width="650" height="860" rx="32" fill="#fff"/>
    ${topicLines.map((line, row) => text(375, 360 + row * 62, 42, line, `font-weight="bold" ${centred('#1f2533')}`)).join('')}
    ${lines.map((line, row) => text(375, 580 + row * 56, 30, line, centred('#596174'))).join('')}
    ${qrShapes(link, 225, 710, 300)}${text(375, 1050, 26, '扫码查看邀请', centred('#7d8597'))}`,
    [link],
  )
}

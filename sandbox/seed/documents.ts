import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { storeFile } from '../engine/files'
import type { World } from '../world'

const SAMPLE_RATE = 8000

/** Half a second of a soft chime. */
const CHIME = Uint8Array.from({ length: SAMPLE_RATE / 2 }, (_, index) => {
  const time = index / SAMPLE_RATE
  return 128 + 24 * Math.sin(2 * Math.PI * 440 * time) * Math.exp(-8 * time)
})

/** A recording that really plays: the chime, over and over. */
export function recording(world: World, seconds: number): string {
  const samples = Buffer.alloc(seconds * SAMPLE_RATE, CHIME)
  const head = Buffer.from('RIFF....WAVEfmt \x10\0\0\0\x01\0\x01\0........\x01\0\x08\0data....', 'latin1')
  head.writeUInt32LE(36 + samples.length, 4)
  head.writeUInt32LE(SAMPLE_RATE, 24)
  head.writeUInt32LE(SAMPLE_RATE, 28)
  head.writeUInt32LE(samples.length, 40)
  return storeFile(world, `voices/${seconds}s.wav`, {
    type: 'audio/wav',
    bytes: Buffer.concat([head, samples]),
  })
}

/** The lines of a text on paper, each of about that many characters. A number with its unit stays in one line. */
export const linesOf = (text: string, length: number): string[] =>
  text.match(new RegExp(`.{1,${length}}(?!(?<=[!-~])[!-~])[，。；、]?|.{1,${length}}`, 'gu')) ?? []

const hex = (text: string) => `<${Buffer.from(text, 'utf16le').swap16().toString('hex')}>`

const LINES_PER_PAGE = 22
/** The first page's object in the PDF. The catalogue, the page tree and three for the font come before it. */
const FIRST_PAGE_OBJECT = 6

/** A PDF in a Chinese font that every reader brings along. */
export function pdfDocument(world: World, title: string, lines: readonly string[]): string {
  const pages = Array.from({ length: Math.ceil(lines.length / LINES_PER_PAGE) || 1 }, (_, index) => {
    const body = lines
      .slice(index * LINES_PER_PAGE, (index + 1) * LINES_PER_PAGE)
      .map((line) => `${hex(line)} '`)
    const text = `BT /F 22 Tf 60 760 Td ${hex(title)} Tj /F 14 Tf 30 TL 0 -20 Td\n${body.join('\n')}\nET`
    return { id: FIRST_PAGE_OBJECT + 2 * index, text }
  })
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Kids [${pages.map(({ id }) => `${id} 0 R`).join(' ')}] /Count ${pages.length} >>`,
    '<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UCS2-H /DescendantFonts [4 0 R] >>',
    '<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /FontDescriptor 5 0 R /W [1 95 500] ' +
      '/CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 2 >> >>',
    '<< /Type /FontDescriptor /FontName /STSong-Light /Flags 6 /FontBBox [-25 -254 1000 880] ' +
      '/ItalicAngle 0 /Ascent 880 /Descent -120 /CapHeight 880 /StemV 93 >>',
    ...pages.flatMap(({ id, text }) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents ${id + 1} 0 R /Resources << /Font << /F 3 0 R >> >> >>`,
      `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    ]),
  ]
  let file = '%PDF-1.4\n'
  const entries = objects.map((object, index) => {
    const entry = `${String(file.length).padStart(10, '0')} 00000 n \n`
    file += `${index + 1} 0 obj\n${object}\nendobj\n`
    return entry
  })
  const size = objects.length + 1
  file +=
    `xref\n0 ${size}\n0000000000 65535 f \n${entries.join('')}` +
    `trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`
  const name = createHash('sha1').update(file).digest('hex').slice(0, 12)
  return storeFile(world, `documents/${name}.pdf`, {
    type: 'application/pdf',
    bytes: Buffer.from(file),
    text: { title, lines },
  })
}

/** A short silent video that really plays. */
export const videoClip = (world: World) =>
  storeFile(world, 'videos/breathing.mp4', {
    type: 'video/mp4',
    bytes: readFileSync(new URL('breathing.mp4', import.meta.url)),
  })

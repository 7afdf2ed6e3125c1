const LARGER_UNITS = ['KB', 'MB', 'G', 'T']

/** The size of a file as text: "1.50KB" for 1536 bytes, empty without a size. */
export function getfilesize(bytes?: number | null): string {
  if (!bytes) return ''
  const power = LARGER_UNITS.filter((_, index) => bytes >= 1024 ** (index + 1)).length
  return power ? `${(bytes / 1024 ** power).toFixed(2)}${LARGER_UNITS[power - 1]}` : `${bytes}B`
}

/** The ending of a file name, behind the last dot; empty if there is none. */
export function extensionOf(name: string): string {
  return name.includes('.') ? name.slice(name.lastIndexOf('.') + 1) : ''
}

/** A file name without invisible characters, which could reverse its ending. */
export const plainFileName = (name = '') => name.replace(/[\p{Cc}\p{Cf}]/gu, '')

/** The width of a text in half characters: a Chinese character counts 2. */
const widthUnits = (text: string) => text.length + (text.match(/[\u0100-\uffff]/g)?.length ?? 0)

let ruler: CanvasRenderingContext2D | null | undefined

function widthInPixels(text: string): number {
  ruler ??= document.createElement('canvas').getContext('2d')
  if (!ruler) return widthUnits(text) * 8
  ruler.font = 'normal 16px Microsoft YaHei'
  return ruler.measureText(text).width
}

/** A file name shortened in the middle to about `maxWidth` pixels of 16 px text. */
export function handleSubstring(fullName: string, maxWidth: number): string {
  const name = plainFileName(fullName)
  if (widthInPixels(name) < maxWidth) return name
  const kept = 5 + extensionOf(name).length
  const tail = `...${name.slice(-kept)}`
  const room = maxWidth - widthInPixels(tail)
  for (let length = 0; length < name.length - kept; length++) {
    const head = name.slice(0, length)
    if (widthInPixels(head) > room) return head + tail
  }
  return name
}

/** A file name cut to its first `width` half characters, "..." and its end. */
export function ellipsisMiddle(fullName: string, width: number): string {
  const name = plainFileName(fullName)
  const endFrom = widthUnits(name) - 4 - extensionOf(name).length
  let head = ''
  let tail = ''
  let used = 0
  for (const character of name) {
    used += widthUnits(character)
    if (used <= width) head += character
    else if (used >= endFrom) tail += character
  }
  return head + tail === name ? name : `${head}...${tail}`
}

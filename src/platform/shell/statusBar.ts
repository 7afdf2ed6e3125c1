const LOOK_MS = 300
const COLOR = /rgba?\((\d+), (\d+), (\d+)(?:, ([\d.]+))?\)/
/** The brightness of a colour, from 0 to 255, below which white icons are easier to read on it. */
const DARK = 160

/** The colour at the top edge of the screen, as it shines through the shade of a popup. */
function colorAtTop() {
  const mix = [0, 0, 0]
  let shineThrough = 1
  for (const box of document.elementsFromPoint(innerWidth / 2, 0)) {
    const { backgroundImage, backgroundColor } = getComputedStyle(box)
    const [, red, green, blue, opacity = '1'] = COLOR.exec(backgroundImage + backgroundColor) ?? []
    if (!red) continue
    const share = shineThrough * Number(opacity)
    ;[red, green, blue].forEach((part, index) => (mix[index] = (mix[index] ?? 0) + share * Number(part)))
    shineThrough -= share
    if (shineThrough < 0.01) break
  }
  return mix.map((part) => Math.round(part + 255 * shineThrough))
}

/**
 * Keeps the status bar in the colour of the page below it. That colour also changes when data load, when the page
 * scrolls, and under popups and pictures, so this looks at regular intervals.
 */
export function matchStatusBar(paint: (color: string, isDark: boolean) => Promise<void>) {
  let shown = ''
  setInterval(() => {
    if (document.hidden) return
    const [red = 0, green = 0, blue = 0] = colorAtTop()
    const color = `#${[red, green, blue].map((part) => part.toString(16).padStart(2, '0')).join('')}`
    if (color === shown) return
    shown = color
    void paint(color, 0.3 * red + 0.59 * green + 0.11 * blue < DARK)
  }, LOOK_MS)
}

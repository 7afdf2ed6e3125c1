export interface Size {
  width: number
  height: number
}

export interface Rectangle extends Size {
  x: number
  y: number
}

/** A picture that has finished loading. */
export type LoadedPicture = CanvasImageSource & Size

export interface TextStyle {
  bold?: 'bold' | 'normal'
  size?: number
  color?: string
}

const AVATAR_RADIUS = 30
const AVATAR_ZOOM = 0.26
const LINE_HEIGHT = 20
/** Punctuation with which no line of text may begin: it takes the character before it along to the new line. */
const CLOSING = /[、，。；：！？”’）》】]/
const LAST_WITH_CLOSING = new RegExp(`.${CLOSING.source}*$`)

/**
 * Composes a poster on a canvas. It takes loaded pictures, not addresses, so that every step lands at once
 * and a slow picture can never cover what was drawn after it.
 */
export class Paint {
  constructor(
    readonly ctx: CanvasRenderingContext2D,
    area?: Size,
  ) {
    this.init(area)
  }

  private init(area?: Size) {
    this.ctx.fillStyle = 'white'
    if (area) this.ctx.fillRect(0, 20, area.width, area.height)
  }

  drawImage(picture: LoadedPicture, x = 0, y = 0, width = 100, height = 100) {
    this.ctx.drawImage(picture, x, y, width, height)
  }

  /** Draws the picture as a square around the centre (x, y), clipped to a circle. */
  drawAvatar(picture: LoadedPicture, x = 0, y = 0, referenceSize = 50) {
    const { ctx } = this
    const shrink = Math.min(1, referenceSize / Math.max(picture.width, picture.height))
    const side = AVATAR_ZOOM * shrink * Math.min(picture.width, picture.height)
    ctx.save()
    ctx.beginPath()
    ctx.arc(x, y, AVATAR_RADIUS, 0, 2 * Math.PI)
    ctx.clip()
    ctx.drawImage(picture, x - side / 2, y - side / 2, side, side)
    ctx.restore()
  }

  /** Draws one line of text, on a label of the colour `bg` if one is given, and returns the text's width. */
  drawText(text: string, x = 0, y = 0, style: TextStyle & { bg?: string | false } = {}): number {
    this.useStyle(style)
    const { width } = this.ctx.measureText(text)
    if (style.bg) {
      this.drawRoundedRect(this.rect(x - 7, y - 15, width + 30, 20), 4, style.bg)
      this.useStyle(style)
    }
    this.ctx.fillText(text, x, y)
    return width
  }

  /** Draws a text, wrapped to the width. The character that starts a later line does not count towards it. */
  drawTextEslipse(text: string, x = 0, y = 0, width = 50, style: TextStyle = {}) {
    this.useStyle(style)
    let line = ''
    let used = 0
    for (const character of text) {
      used += this.ctx.measureText(character).width
      if (used > width) {
        const end = CLOSING.test(character) ? line.search(LAST_WITH_CLOSING) : line.length
        this.ctx.fillText(line.slice(0, end), x, y)
        y += LINE_HEIGHT
        line = line.slice(end)
        used = this.ctx.measureText(line).width
      }
      line += character
    }
    if (line) this.ctx.fillText(line, x, y)
  }

  /** The factor by which the texts on one line must shrink to fit into `width`; 1 if they fit as they are. */
  scaleFor(width: number, ...texts: [text: string, style: TextStyle][]) {
    let used = 0
    for (const [text, style] of texts) {
      this.useStyle(style)
      used += this.ctx.measureText(text).width
    }
    return Math.min(1, width / used)
  }

  /** Draws one line of text, and shrinks it if it is wider than `width`. */
  drawFitted(text: string, x: number, y: number, width: number, style: TextStyle & { size: number }) {
    this.drawText(text, x, y, { ...style, size: style.size * this.scaleFor(width, [text, style]) })
  }

  drawRoundedRect({ x, y, width, height }: Rectangle, radius: number, fill = 'rgba(255,255,255,.29)') {
    const { ctx } = this
    const [right, bottom] = [x + width, y + height]
    ctx.fillStyle = fill
    ctx.beginPath()
    ctx.moveTo(x + radius, y)
    ctx.arcTo(right, y, right, bottom, radius)
    ctx.arcTo(right, bottom, x, bottom, radius)
    ctx.arcTo(x, bottom, x, y, radius)
    ctx.arcTo(x, y, x + radius, y, radius)
    ctx.fill()
  }

  rect(x: number, y: number, width: number, height: number): Rectangle {
    return { x, y, width, height }
  }

  private useStyle({ bold = 'normal', size = 18, color = '#000000' }: TextStyle) {
    this.ctx.font = `${bold} ${size}px Arial`
    this.ctx.fillStyle = color
  }
}

import type { LoadedPicture } from '../pictures/paint'

/** Shows one picture on a canvas, and redraws it through a watcher when a field of its record changes. */
export class Preview<Data extends Record<string, unknown>> {
  data?: Data
  private watchMap: { [Field in keyof Data]?: (value: Data[Field]) => void } = {}

  constructor(readonly ctx: CanvasRenderingContext2D) {}

  /**
   * Draws a picture in place of what the canvas shows. Only the picture's longer side is held to its greatest length.
   */
  drawImage(picture: LoadedPicture, x: number, y: number, maxWidth: number, maxHeight: number) {
    const { ctx } = this
    const { width, height } = picture
    const fits = width <= maxWidth && height <= maxHeight
    const factor = fits ? 1 : width > height ? maxWidth / width : maxHeight / height
    ctx.save()
    ctx.resetTransform()
    ctx.clearRect(0, 0, ctx.canvas.width, ctx.canvas.height)
    ctx.restore()
    ctx.drawImage(picture, x, y, factor * width, factor * height)
  }

  /** Zooms the next drawing around the middle of a screen 375 wide. */
  scale(factor: number, y: number) {
    this.ctx.setTransform(factor, 0, 0, factor, 187.5 * (1 - factor), y - 300 * factor - 150)
  }

  /** Takes the record that belongs to the picture. Gives a view of it whose writes reach the watcher. */
  $data(record: Data): Data {
    this.data = new Proxy(record, {
      set: (target, field: string, value) => {
        Reflect.set(target, field, value)
        const watcher = this.watchMap[field]
        if (watcher) this.$watch(field, watcher)
        return true
      },
    })
    return this.data
  }

  /**
   * Calls `watcher` with the value of one field, now and on each write, but never with a falsy value. It replaces any
   * earlier watcher.
   */
  $watch<Field extends keyof Data>(field: Field, watcher: (value: Data[Field]) => void) {
    const value = this.data?.[field]
    if (value) watcher(value)
    this.watchMap = {}
    this.watchMap[field] = watcher
  }
}

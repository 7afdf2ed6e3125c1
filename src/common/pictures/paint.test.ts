import { describe, expect, it, vi } from 'vitest'
import { Preview } from '../unused/canvasPreview'
import { Paint, type LoadedPicture } from './paint'

/** A context on which every character is 15 wide. */
function fakeContext() {
  const calls = { fillText: vi.fn(), drawImage: vi.fn() }
  const known = { ...calls, canvas: {}, measureText: (text: string) => ({ width: text.length * 15 }) }
  const ctx = new Proxy(known, { get: (target, name) => Reflect.get(target, name) ?? vi.fn() })
  return { ctx: ctx as unknown as CanvasRenderingContext2D, ...calls }
}

const picture = (width: number, height: number) => ({ width, height }) as LoadedPicture

describe('Paint', () => {
  it.each([
    [0, []],
    [18, [18]],
    [19, [18, 1]],
    [40, [18, 19, 3]],
  ])('wraps %i characters into lines of %j, 20 apart', (length, lines) => {
    const { ctx, fillText } = fakeContext()
    new Paint(ctx).drawTextEslipse('字'.repeat(length), 20, 100, 271)
    expect(fillText.mock.calls).toEqual(lines.map((count, row) => ['字'.repeat(count), 20, 100 + 20 * row]))
  })

  it('begins no line with a comma, nor with the quotation mark before it', () => {
    const { ctx, fillText } = fakeContext()
    new Paint(ctx).drawTextEslipse(`${'字'.repeat(17)}”、${'字'.repeat(18)}`, 20, 100, 271)
    expect(fillText.mock.calls.map(([line]) => line)).toEqual([
      '字'.repeat(16),
      `字”、${'字'.repeat(16)}`,
      '字字',
    ])
  })

  it.each([
    [300, 300, 78],
    [600, 400, 52],
    [100, 100, 26],
  ])('centres a %i × %i avatar as a square of %i', (width, height, side) => {
    const { ctx, drawImage } = fakeContext()
    new Paint(ctx).drawAvatar(picture(width, height), 40, 88, 300)
    expect(drawImage.mock.lastCall?.slice(1)).toEqual([40 - side / 2, 88 - side / 2, side, side])
  })
})

describe('Preview', () => {
  it.each([
    [800, 600, [375, 281.25]],
    [300, 400, [150, 200]],
    [100, 50, [100, 50]],
  ])('fits %i × %i into 375 × 200 as %j', (width, height, size) => {
    const { ctx, drawImage } = fakeContext()
    new Preview(ctx).drawImage(picture(width, height), 0, 0, 375, 200)
    expect(drawImage.mock.lastCall?.slice(3)).toEqual(size)
  })

  it('keeps one watcher and skips falsy values', () => {
    const preview = new Preview<{ scale: number; turn: number }>(fakeContext().ctx)
    const data = preview.$data({ scale: 0, turn: 0 })
    const watcher = vi.fn()
    preview.$watch('scale', watcher)
    data.scale = 2
    data.scale = 0
    preview.$watch('turn', vi.fn())
    data.scale = 3
    expect(watcher.mock.calls).toEqual([[2]])
  })
})

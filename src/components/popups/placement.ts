export type Side = 'top' | 'bottom' | 'left' | 'right'

export interface Size {
  width: number
  height: number
}

export interface Box extends Size {
  x: number
  y: number
}

/**
 * The place of a panel beside its anchor, in px from the top left corner of the page. `arrow` runs along the edge that
 * faces the anchor.
 */
export interface Placement {
  side: Side
  left: number
  top: number
  arrow: number
}

const GAP = 10
const MARGIN = 8
const ARROW_INSET = 14

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most))

/**
 * Puts a box beside its anchor, centred on it as far as the page allows, with the arrow on its centre. A box above or
 * below stays on the page, even if its anchor is further down.
 */
export function placeBeside(anchor: Box, box: Size, page: Size, wanted: Side): Placement {
  const starts = {
    top: anchor.y - box.height - GAP,
    bottom: anchor.y + anchor.height + GAP,
    left: anchor.x - box.width - GAP,
    right: anchor.x + anchor.width + GAP,
  }
  const fits = {
    top: starts.top >= 0,
    bottom: starts.bottom + box.height <= page.height,
    left: starts.left >= 0,
    right: starts.right + box.width <= page.width,
  }
  const opposite = ({ top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const)[wanted]
  const side = !fits[wanted] && fits[opposite] ? opposite : wanted

  if (side === 'top' || side === 'bottom') {
    const { start, arrow } = centreOn(anchor.x + anchor.width / 2, box.width, page.width)
    return { side, left: start, top: clamp(starts[side], 0, page.height - box.height), arrow }
  }
  const { start, arrow } = centreOn(anchor.y + anchor.height / 2, box.height, page.height)
  return { side, left: starts[side], top: start, arrow }
}

function centreOn(centre: number, length: number, room: number) {
  const start = clamp(centre - length / 2, MARGIN, room - length - MARGIN)
  return { start, arrow: clamp(centre - start, ARROW_INSET, length - ARROW_INSET) }
}

const LONG_SIDE = 2500
/** Keeps the text of a long screenshot or a panorama legible. */
const SHORT_SIDE = 1250

/** By how much a picture of this size is made smaller: 1 leaves it as it is. */
export const shrinkScale = (width: number, height: number) =>
  Math.min(1, Math.max(LONG_SIDE / Math.max(width, height), SHORT_SIDE / Math.min(width, height)))

const TILE_SIDE = 400

/** The scale of a thumbnail, which crops a picture to its short side. */
export const tileScale = (width: number, height: number) => Math.min(1, TILE_SIDE / Math.min(width, height))

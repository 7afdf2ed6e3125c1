const LONG_SIDE = 2500
/** The short side of a picture is not made smaller than this, in px, to keep the text of a long screenshot legible. */
const SHORT_SIDE = 1250

/** The factor by which a picture of this size is made smaller: 1 leaves it as it is. */
export const shrinkScale = (width: number, height: number) =>
  Math.min(1, Math.max(LONG_SIDE / Math.max(width, height), SHORT_SIDE / Math.min(width, height)))

const TILE_SIDE = 400

/** The factor by which a picture is made smaller for its thumbnail, which crops it to its short side. */
export const tileScale = (width: number, height: number) => Math.min(1, TILE_SIDE / Math.min(width, height))

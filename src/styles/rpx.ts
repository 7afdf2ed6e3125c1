/** A length in rpx (1/750 of the app's width) for an inline style, which the build does not convert. */
export const rpx = (length: number) => `${length / 100}rem`

/** The same length in pixels as the app is drawn now, for canvases and measuring. */
export const rpxToPx = (length: number) => (length * document.body.clientWidth) / 750

const nextFrame = () => new Promise(requestAnimationFrame)

/** Resolves once what is in the document now has been put on screen. */
export const painted = () => nextFrame().then(nextFrame)

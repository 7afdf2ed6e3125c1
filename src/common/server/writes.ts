let failedWrites = 0

/** How many writes were refused or got no answer, for whoever compares two moments. */
export const failedWritesSoFar = () => failedWrites

export const countFailedWrite = () => void (failedWrites += 1)

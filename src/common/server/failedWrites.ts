let failedWrites = 0

/**
 * How many writes have failed so far: refused, without an answer, or not sent because their record had changed. Compare
 * two counts to see whether a write has failed in between.
 */
export const failedWritesSoFar = () => failedWrites

export const countFailedWrite = () => void (failedWrites += 1)

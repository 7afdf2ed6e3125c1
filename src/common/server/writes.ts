let failedWrites = 0

/**
 * How many writes were refused, got no answer, or stayed here since what they were about had changed. Two counts tell
 * whether one has failed in between.
 */
export const failedWritesSoFar = () => failedWrites

export const countFailedWrite = () => void (failedWrites += 1)

let failedWrites = 0

/** How many writes were refused or got no answer. Two counts tell whether one has failed in between. */
export const failedWritesSoFar = () => failedWrites

export const countFailedWrite = () => void (failedWrites += 1)

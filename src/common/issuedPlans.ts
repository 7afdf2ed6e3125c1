/** Whether a patient's plan goes on: also one that is paused, has not begun or has no baseline. */
export const isUnfinished = ({ status }: { status?: string }) => status !== 'Stopped' && status !== 'Finished'

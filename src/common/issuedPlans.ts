/**
 * Whether a patient's plan has not ended yet. A plan that is paused, has not begun or has no baseline has not ended.
 */
export const isUnfinished = ({ status }: { status?: string }) => status !== 'Stopped' && status !== 'Finished'

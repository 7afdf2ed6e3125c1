/** Whether this copy of the app is a web page inside the app's own web page screen, not the app itself. */
export const isEmbedded = window.parent !== window

/**
 * Sends a command to the app around this embedded copy. Anyone may embed a page, so a command holds nothing private.
 */
export const tellHost = (data: Record<string, string>) => window.parent.postMessage({ data }, '*')

/** Opens an address in this window, in place of the app. */
export const leaveFor = (address: string) => location.assign(address)

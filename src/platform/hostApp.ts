/** This copy of the app is a web page inside the app's own web page screen, not the app itself. */
export const isEmbedded = window.parent !== window

/** Gives the embedding app a command. Anyone may embed a page, so a command holds nothing private. */
export const tellHost = (data: Record<string, string>) => window.parent.postMessage({ data }, '*')

/** Sends this window to an address. */
export const leaveFor = (address: string) => location.assign(address)

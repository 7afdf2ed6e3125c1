export const nextFrame = () => new Promise(requestAnimationFrame)

/** Resolves once what is in the document now has been put on screen. */
export const nextPaint = () => nextFrame().then(nextFrame)

/**
 * Lets the app's frames show pages of these hosts only, also when a framed page redirects or follows a link. In a shell
 * any page in a frame can reach the app's bridge, and through it the token.
 */
export function confineIframes(hosts: string[]) {
  const policy = document.createElement('meta')
  policy.httpEquiv = 'Content-Security-Policy'
  policy.content = `frame-src ${hosts.map((host) => `http://${host} https://${host}`).join(' ')}`
  document.head.append(policy)
}

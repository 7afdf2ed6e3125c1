export const nextFrame = () => new Promise(requestAnimationFrame)

/** Resolves once what is in the document now has been put on screen. */
export const painted = () => nextFrame().then(nextFrame)

/**
 * Has the browser keep the app's frames to these hosts, also when a framed page redirects or follows a link.
 * In a shell any page in a frame can reach the app's bridge, and through it the token.
 */
export function confineIframes(hosts: string[]) {
  const policy = document.createElement('meta')
  policy.httpEquiv = 'Content-Security-Policy'
  policy.content = `frame-src ${hosts.map((host) => `http://${host} https://${host}`).join(' ')}`
  document.head.append(policy)
}

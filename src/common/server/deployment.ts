/** Whether the server has another build of the app than the one that runs here. */
export async function isReplaced() {
  const running = document.querySelector('script[type=module][src]')?.getAttribute('src')
  try {
    const reply = await fetch(location.pathname, { cache: 'no-store' })
    return !!running && reply.ok && !(await reply.text()).includes(running)
  } catch {
    // The connection may also break off in the middle of the reply.
    return false
  }
}

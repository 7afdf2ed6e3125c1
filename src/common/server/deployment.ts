/** Whether the server has another build of the app than the one that runs here. */
export async function isReplaced() {
  const running = document.querySelector('script[type=module][src]')?.getAttribute('src')
  try {
    const reply = await fetch(location.pathname, { cache: 'no-store' })
    return !!running && reply.ok && !(await reply.text()).includes(running)
  } catch {
    // Without a whole reply, as when the connection breaks off, the app counts as up to date.
    return false
  }
}

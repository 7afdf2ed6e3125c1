/** Whether the server has another build of the app than the one that runs; undefined if it gives no whole answer. */
export async function isReplaced() {
  const running = document.querySelector('script[type=module][src]')?.getAttribute('src')
  try {
    const reply = await fetch(location.pathname, { cache: 'no-store' })
    return reply.ok ? !!running && !(await reply.text()).includes(running) : undefined
  } catch {
    return undefined
  }
}

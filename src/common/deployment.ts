/** Whether the server has another build of the app than the one that runs here. */
export async function isReplaced() {
  const running = document.querySelector('script[type=module][src]')?.getAttribute('src')
  const reply = await fetch(location.pathname, { cache: 'no-store' }).catch(() => undefined)
  return !!running && !!reply?.ok && !(await reply.text()).includes(running)
}

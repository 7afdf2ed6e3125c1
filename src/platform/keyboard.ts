const RESIZES = ', interactive-widget=resizes-content'

/** Whether the on-screen keyboard shrinks the page instead of pushing it up. iOS always pushes. */
export function setKeyboardResizes(resizes = false) {
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
  if (!viewport || viewport.content.includes(RESIZES) === resizes) return
  viewport.content = resizes ? viewport.content + RESIZES : viewport.content.replace(RESIZES, '')
}

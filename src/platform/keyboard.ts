const RESIZES = ', interactive-widget=resizes-content'

/** Sets whether the on-screen keyboard shrinks the page instead of pushing it up. iOS always pushes. */
export function setKeyboardResizes(resizes = false) {
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
  if (!viewport || viewport.content.includes(RESIZES) === resizes) return
  viewport.content = resizes ? viewport.content + RESIZES : viewport.content.replace(RESIZES, '')
}

/**
 * Updates a field's model with each letter. By default the model waits until the keyboard has finished a word, so that
 * less would be saved than the doctor reads. The article editor still gets the event, since it needs to know that a
 * word is being composed.
 */
export function takeWordsAsTyped() {
  const keep = (event: Event) =>
    (event.target as Element).matches('input, textarea') && event.stopPropagation()
  addEventListener('compositionstart', keep, { capture: true })
}

const GROWING_LINE = '[data-line], [data-line] textarea'
const inOneLine = (text: string) => text.replace(/\s*\n\s*/g, ' ')

/**
 * Replaces the line breaks of a pasted text by blanks before the text gets into a growing field of one line. Otherwise
 * the field would grow and shrink again, and the page would move under the next tap.
 */
export function pasteInOneLine() {
  const insert = (event: InputEvent) => {
    const { target, data } = event
    if (!data?.trim() || !data.includes('\n') || !(target as Element).matches(GROWING_LINE)) return
    event.preventDefault()
    // Inserts the text in the browser's own way, which keeps the cursor and lets the doctor undo it.
    document.execCommand('insertText', false, inOneLine(data))
  }
  addEventListener('beforeinput', insert, { capture: true })
}

/**
 * Trims names, labels and other texts of one line when the doctor leaves their field. That is before a tap saves them,
 * so the field shows what is sent. `data-line` marks a growing field that holds one line.
 */
export function trimLines() {
  const trim = ({ target }: Event) => {
    const field = target as HTMLInputElement
    if (!field.matches(`input:read-write:not([type=search]), ${GROWING_LINE}`)) return
    const text = inOneLine(field.value.trim())
    if (text === field.value) return
    field.value = text
    field.dispatchEvent(new InputEvent('input', { bubbles: true }))
  }
  addEventListener('change', trim, { capture: true })
}

/**
 * Keeps iOS from magnifying the page around a field with small text, which it never undoes. Fingers can still zoom.
 */
export function keepSizeWhileTyping() {
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
  // Only iOS has this property. Other systems would take the zoom from the fingers, too.
  if (viewport && CSS.supports('-webkit-touch-callout', 'none')) viewport.content += ', maximum-scale=1'
}

import { addressOf } from '../../sandbox/engine/addresses'
import { declaredCalls } from '../../scripts/calls'

/** The paths of all calls that change something on the server. */
export const WRITES = Object.entries(declaredCalls()).flatMap(([path, kind]) =>
  kind === 'Write' || kind === 'Create' ? path : [],
)
export const WRITE_ADDRESSES = WRITES.map(addressOf)

/**
 * Throws when a toast reports success although the call is still on its way, or was refused. Runs in the browser before
 * the app. The document's `data-toasts` holds all toasts since the last tap, also those that are gone.
 */
export function watchForEarlySuccess(writes: string[]) {
  /**
   * The first call since the last tap that changes something and has no reply yet. Once any such call has ended, a
   * toast may be about that one, so this stays empty.
   */
  let unanswered = ''
  let hasEnded = false
  /** The last call since the last tap that should change something, if the server refused it. */
  let refused = ''
  let shown = ''
  const noteTap = () => {
    unanswered = ''
    hasEnded = false
    refused = ''
    document.documentElement.dataset.toasts = shown
  }
  addEventListener('pointerdown', noteTap, true)
  addEventListener('keydown', noteTap, true)

  const send = window.fetch
  window.fetch = async (target, init) => {
    const { pathname } = new URL(target instanceof Request ? target.url : target, location.href)
    const changes = writes.includes(pathname)
    if (!changes) return send(target, init)
    if (!hasEnded) unanswered ||= pathname
    try {
      const response = await send(target, init)
      const reply = await response
        .clone()
        .json()
        .catch(() => undefined)
      refused = reply?.success === false ? pathname : ''
      return response
    } finally {
      unanswered = ''
      hasEnded = true
    }
  }

  new MutationObserver(() => {
    const text = document.querySelector('[data-toast]')?.textContent.replace(/\s+/g, ' ') ?? ''
    const isNew = text !== shown
    shown = text
    const { dataset } = document.documentElement
    if (isNew && text) dataset.toasts = [dataset.toasts, text].filter(Boolean).join('\n')
    if (!isNew || !text.includes('成功') || text.includes('可能')) return
    if (unanswered)
      throw new Error(
        `"${text}" was shown before ${unanswered} was answered: test the reply's \`success\` first`,
      )
    if (refused)
      throw new Error(`"${text}" was shown after ${refused} was refused: test the reply's \`success\``)
  }).observe(document, { childList: true, subtree: true, characterData: true })
}
